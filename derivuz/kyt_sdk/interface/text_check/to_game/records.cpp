/*
 * Turns one verdict into the record that a version of the interface hands to the game. The
 * overloads of fill() differ mainly in who owns the texts: most records point into the verdict,
 * while the one for the server API holds copies. Three older records share fill_older(), which
 * finds out at compile time which members a record has. Counts and lengths are limited before they
 * steer a copy into an array.
 */
#include "derivuz/kyt_sdk/interface/text_check/to_game/records.h"

#include <algorithm>
#include <cstring>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"

namespace kyt_sdk_impl {
namespace {

// Points to the account's own characters, so the account must outlive the result. It must also end
// with a NUL.
KytSdkOpenid openid_of(const KytSdkAccount& account) {
  return {account.account_, static_cast<uint8_t>(strlen(account.account_))};
}

// Fills in a record of text_check_versions.h. It names the player, and then either the result of
// the check or the category of the text.
template <class Record>
void fill_older(const KytSdkUicCallbackInfo& verdict, Record* record) {
  const KytSdkUicResultInfo& info = *verdict.result_info;
  // The condition depends on the record's type, so the branch that doesn't apply is never compiled
  // for it. That lets one function serve records that lack the members named in the other branch.
  if constexpr (requires { record->openid; }) {
    record->openid = openid_of(info.account);
    record->plat_id = static_cast<uint8_t>(info.account.plat_id_);
    record->world_id = info.account.world_id_;
    record->role_id = info.account.role_id_;
  } else {
    record->account = info.account;
  }
  // A record with a category gets the evidence for it, and one without gets the flag, the level
  // and the filtered text. No record gets both.
  if constexpr (requires { record->msg_judge_category; }) {
    record->msg_judge_category = verdict.msg_judge_category;
    record->evidence_len = verdict.evil_len;
    record->evidence = verdict.evil;
  } else {
    record->msg_result_flag = info.msg_result_flag;
    record->dirty_level = info.dirty_level;
    record->msg_len = info.msg_len;
    record->msg = info.msg;
    record->label = verdict.label;
    record->check_desc = verdict.check_desc;
  }
  record->callback_data_len = info.callback_data_len;
  record->callback_data = info.callback_data;
}

// Returns how many items the verdict has. A module may have given the verdict, and a wrong number.
uint32_t item_count(const KytSdkUicCallbackInfo& verdict) {
  // Compares as signed numbers, so that -1 becomes 0 instead of a huge count. Anything above
  // kMostTexts becomes kMostTexts, which keeps the copies within both arrays.
  return std::clamp<int32_t>(verdict.item_count, 0, kMostTexts);
}

// The size comes from the type of the array, so a caller can't pass a wrong one. Null gives an
// empty text.
template <size_t size>
void copy_text(const char* text, char (&place)[size]) {
  QOL_LIB::bounded_strcpy(place, text ? text : "");
}

}  // namespace

void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultInfo* record) {
  const auto& info = *verdict.result_info;
  *record = {.err_code = verdict.result_code,
             .err_msg = verdict.result_msg,
             .account = info.account,
             .check_result = info.msg_result_flag,
             .lable = verdict.label,
             .check_desc = verdict.check_desc,
             .filtered_text = info.msg,
             .callback_data = info.callback_data,
             .callback_data_len = info.callback_data_len};
}

void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicMultiTextJudgeResultInfo* record) {
  const auto& info = *verdict.result_info;
  *record = {.result_code = verdict.result_code,
             .result_msg = verdict.result_msg,
             .account = info.account,
             .multi_text_cnt = item_count(verdict),
             .multi_text_array = {},
             .callback_data = info.callback_data,
             .callback_data_len = info.callback_data_len};
  // Items after the count stay zero from the assignment above. The copied items still point to the
  // verdict's texts.
  std::copy_n(verdict.items, item_count(verdict), record->multi_text_array);
}

void fill(const KytSdkUicCallbackInfo& verdict, KytSdkFormbgameUicJudgeResultInfo* record) {
  fill_older(verdict, record);
}

void fill(const KytSdkUicCallbackInfo& verdict, KytSdkFormbgameUicCategoryResultInfo* record) {
  fill_older(verdict, record);
}

void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicResultInfo* record) {
  *record = *verdict.result_info;
}

void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicChatJudgeCategoryInfo* record) {
  fill_older(verdict, record);
}

// Copies the texts into arrays of the record and cuts those that are too long, so they stay
// readable after the verdict is gone.
void fill(const KytSdkUicCallbackInfo& verdict, YufSdkUicJudgeResultInfoBatchMultiText* record) {
  const auto& info = *verdict.result_info;
  record->account =
      KytSdkAccountAdapter::set_account_u32_types(KytSdkAccountAdapter::from_public(info.account));
  record->result_code = verdict.result_code;
  copy_text(verdict.result_msg, record->result_msg);
  record->multi_text_cnt = item_count(verdict);
  // Items from the count on aren't touched and keep what the record held before, so a reader must
  // go by multi_text_cnt.
  for (uint32_t i = 0; i < item_count(verdict); ++i) {
    const KytSdkUicMultiTextResultItem& from = verdict.items[i];
    YufSdkUicBatchMultiTextResult& to = record->multi_text_array[i];
    to.scene_id = from.scene_id;
    to.check_ret = from.check_ret;
    to.evil_type = from.evil_type;
    copy_text(from.evil_desc, to.evil_desc);
    copy_text(from.result_text, to.result_text);
  }
  // Leaves one byte for the NUL: 1024 bytes of data for a member of 1024 bytes are cut to 1023,
  // and callback_data_len says 1023 too.
  const size_t length = std::min<size_t>(info.callback_data_len, sizeof(record->callback_data) - 1);
  // With a length of 0 the pointer may be null, which memcpy() must not be given.
  if (length > 0) memcpy(record->callback_data, info.callback_data, length);
  record->callback_data[length] = '\0';
  record->callback_data_len = static_cast<uint32_t>(length);
}

}  // namespace kyt_sdk_impl
