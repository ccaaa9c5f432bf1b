// The records for the check topic by topic.
#include <algorithm>
#include <cstring>
#include <iterator>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/interface/text_check/from_game/game_text.h"
#include "derivuz/kyt_sdk/interface/text_check/to_game/records.h"

namespace kyt_sdk_impl {
namespace {

using QOL_LIB::bounded_strcpy;

// The members of versions 4 and 5 ex have the same names.
template <class Result>
void copy_entry(const UicIpIsolateEntryResult& entry, Result* result) {
  result->check_result = entry.result_flag;
  result->value = entry.value;
  result->level = entry.level;
  bounded_strcpy(result->check_desc, entry.check_desc);
  copy_game_field(entry.text, result->filtered_text);
}

template <class Record>
void copy_head(const UicIpIsolateResult& from, Record* record) {
  record->account_type = from.account_type;
  bounded_strcpy(record->account, from.account);
  record->err_code = from.error_code;
  bounded_strcpy(record->err_msg, from.error_msg);
  bounded_strcpy(record->request_id, from.request_id);
  memset(record->callback_data, 0, sizeof(record->callback_data));
  memcpy(record->callback_data, from.callback_data,
         std::min<size_t>(from.callback_data_len, sizeof(record->callback_data)));
}

KytSdkUicTextResultRefV5Ex refer_to(const UicIpIsolateEntryResult& entry) {
  return {.check_result = entry.result_flag,
          .value = entry.value,
          .level = entry.level,
          .check_desc = entry.check_desc,
          .filtered_text = entry.text};
}

}  // namespace

void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultInfoV4* record) {
  const UicIpIsolateResult& from = *verdict.isolate_result;
  copy_head(from, record);
  copy_entry(from.default_result, &record->results[0]);
  const auto topics = std::min<uint32_t>(from.topic_count, std::size(record->results) - 1);
  record->result_cnt = 1 + topics;
  for (uint32_t i = 0; i < topics; ++i) copy_entry(from.topics[i], &record->results[i + 1]);
}

void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultInfoV5Ex* record) {
  const UicIpIsolateResult& from = *verdict.isolate_result;
  copy_head(from, record);
  record->callback_data_len =
      std::min<uint32_t>(from.callback_data_len, sizeof(record->callback_data));
  copy_entry(from.default_result, &record->default_result);
  record->topic_cnt = std::min<uint32_t>(from.topic_count, std::size(record->topics));
  for (uint32_t i = 0; i < record->topic_cnt; ++i) {
    bounded_strcpy(record->topics[i].topic, from.topics[i].name);
    copy_entry(from.topics[i], &record->topics[i].result);
  }
}

void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultRefV5Ex* record) {
  const UicIpIsolateResult& from = *verdict.isolate_result;
  *record = {.account_type = from.account_type,
             .account = from.account,
             .err_code = from.error_code,
             .err_msg = from.error_msg,
             .request_id = from.request_id,
             .default_result = refer_to(from.default_result),
             .topic_cnt = std::min<uint32_t>(from.topic_count, std::size(record->topics)),
             .topics = {},
             .callback_data = from.callback_data,
             .callback_data_len = from.callback_data_len};
  for (uint32_t i = 0; i < record->topic_cnt; ++i)
    record->topics[i] = {from.topics[i].name, refer_to(from.topics[i])};
}

}  // namespace kyt_sdk_impl
