#include "derivuz/kyt_sdk/interface/text_check/from_game/input.h"

#include <algorithm>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/text_check/from_game/game_text.h"

namespace kyt_sdk_impl::KytSdkUicParamAdapter {
namespace {

constexpr uint32_t kMostCallbackData = 1023;

// Returns the player. If the operator asks for it, the library's own game id and the operator's
// world id take the place of those that the game has given.
AccountRecord player_of(const KytSdkAccount& given) {
  AccountRecord account = KytSdkAccountAdapter::from_public(given);
  KytSdkAccountAdapter::repair_uic_game_id_if_need(&account);
  KytSdkAccountAdapter::repair_world_id_if_need(&account);
  return account;
}

void set_callback_data(const char* data, uint32_t length, KytSdkUicInputInfo* input) {
  input->callback_data_len_ = data ? std::min(length, kMostCallbackData) : 0;
  if (data) memcpy(input->callback_data_, data, input->callback_data_len_);
  input->callback_data_[input->callback_data_len_] = '\0';
}

// Copies the members that a record for one text and a record for several texts have in common.
template <class Record>
KytSdkUicInputInfo input_without_text(const Record& from) {
  KytSdkUicInputInfo input;
  set_account(player_of(from.account), &input);
  input.area_id_ = from.account.channel_id_;  // the record has no area: the channel stands for it
  input.role_level_ = from.role_level;
  input.role_name_len_ = copy_game_text(from.role_name, input.role_name_);
  if (from.head_pic_url) QOL_LIB::bounded_strcpy(input.head_pic_url_, from.head_pic_url);
  input.door_level_ = 1;  // the record can't name a level. With 1, words of level 0 don't count.
  set_callback_data(from.callback_data, from.callback_data_len, &input);
  return input;
}

void log_received(const KytSdkUicInputInfo& input) {
  SDK_LOG_PLAYER(kLogInfo, account_of(input),
                 "recv msg_len: %u, callback_data_len: %u, role_name_len: %u, "
                 "reserve_buf_len: %u, game_data_:%s, door_level: %u, language:%u",
                 input.msg_len_, input.callback_data_len_, input.role_name_len_,
                 input.reserve_buf_len_, input.reserve_buf_, input.door_level_, input.language_);
}

}  // namespace

int32_t adapt_formbgame_uic_input_info(const KytSdkFormbgameUicInputInfo& from,
                                       KytSdkUicChatUserInputInfo* chat) {
  AccountRecord account;
  const int32_t result =
      KytSdkAccountAdapter::set_account(from.openid, KytSdkFramework::get_game_id(), from.plat_id,
                                        from.world_id, from.role_id, &account);
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "fail to fill account, ret: %d", result);
    return kInvalidCall;
  }
  *chat = {
      .account = KytSdkAccountAdapter::to_public(account),
      .msg_category = from.msg_category,
      .channel_id = from.channel_id,
      .client_ip = from.client_ip,
      .role_id = from.role_id,
      .role_level = from.role_level,
      .role_name_len = from.role_name_len,
      .role_name = from.role_name,
      .msg_len = from.msg_len,
      .msg = from.msg,
      .door_level = from.door_level,
      .callback_data_len = from.callback_data_len,
      .callback_data = from.callback_data,
      .game_data_len = from.game_data_len,
      .game_data = from.game_data,
      .language = from.language,
  };
  return 0;
}

KytSdkUicInputInfo adapt_uic_input_info(const KytSdkUicChatUserInputInfo& from) {
  KytSdkUicInputInfo input;
  set_account(player_of(from.account), &input);
  input.channel_id_ = from.channel_id;
  input.role_id_ = from.role_id;
  input.area_id_ = from.channel_id;  // the record has no area: the channel stands for it
  input.role_level_ = from.role_level;
  input.role_name_len_ = copy_game_text(from.role_name, input.role_name_, from.role_name_len);
  input.msg_len_ = copy_game_text(from.msg, input.msg_, from.msg_len);
  input.msg_scene_ = from.msg_category;
  input.language_ = from.language;
  set_callback_data(from.callback_data, from.callback_data_len, &input);
  input.reserve_buf_len_ = copy_game_text(from.game_data, input.reserve_buf_, from.game_data_len);

  input.door_level_ = from.door_level;
  if (input.door_level_ > kHighestDoorLevel && input.door_level_ != kReportOnlyDoorLevel) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account_of(input),
                           "msg_len: %u, callback_data_len: %u, role_name_len: %u, "
                           "reserve_buf_len: %u, door_level is illegal: %u",
                           input.msg_len_, input.callback_data_len_, input.role_name_len_,
                           input.reserve_buf_len_, input.door_level_);
    input.door_level_ = 0;
  }
  log_received(input);
  return input;
}

KytSdkUicInputInfo adapt_uic_input_text_info(const KytSdkUicTextUserInputInfo& from) {
  KytSdkUicInputInfo input = input_without_text(from);
  input.msg_len_ = copy_game_text(from.text, input.msg_);
  input.msg_scene_ = from.scene_id;
  input.language_ = from.language;
  input.reserve_buf_len_ = copy_game_text(from.extra_data, input.reserve_buf_);
  log_received(input);
  return input;
}

KytSdkUicInputInfo adapt_uic_input_multi_text_info(const KytSdkUicMultiTextUserInputInfo& from) {
  KytSdkUicInputInfo input = input_without_text(from);
  input.multi_text_cnt_ = from.multi_text_cnt;
  input.multi_text_array_ = from.multi_text_array;
  SDK_LOG_PLAYER(kLogDebug, account_of(input),
                 "multi_text_cnt:%u, multi_text_array:%p, callback_data_len: %u, role_name_len: %u",
                 input.multi_text_cnt_, static_cast<const void*>(input.multi_text_array_),
                 input.callback_data_len_, input.role_name_len_);
  return input;
}

KytSdkUicNameCheckInfo adapt_uic_input_name_info(const KytSdkUicNameUserInputInfo& from) {
  return {
      .if_replace_ = from.if_replace,
      .msg_len_ = from.msg_len,
      .msg_ = from.msg,
      .door_level_ = from.door_level,
      .dirty_level_ = from.dirty_level,
  };
}

}  // namespace kyt_sdk_impl::KytSdkUicParamAdapter
