#include "derivuz/kyt_sdk/interface/text_check/from_game/topics_input.h"

#include <cstddef>
#include <cstring>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/interface/text_check/from_game/game_text.h"

namespace kyt_sdk_impl::KytSdkUicParamAdapterV5 {
namespace {

// The records of both versions have members with the same names, but in different places.
template <class Account, class Text>
void set_text(const Account& account, const Text& text, KytSdkUicInputInfo* input) {
  constexpr uint32_t kNoChannel = 0, kNoRole = 0;
  const AccountRecord player = KytSdkAccountAdapter::set_account_from_buffer(
      account.account, strnlen(account.account, sizeof(account.account)), account.account_type,
      KytSdkFramework::get_game_id(), account.plat_id, account.world_id, kNoChannel, kNoRole);
  set_account(player, input);
  QOL_LIB::bounded_strcpy(input->client_ip_, account.client_ip);
  input->area_id_ = account.area_id;
  input->role_level_ = account.role_level;
  input->role_name_len_ = copy_game_field(account.role_name, input->role_name_);
  copy_game_field(text.text, input->msg_);  // msg_len_ stays 0: the plugin goes by the NUL
  input->door_level_ = text.door_level;
  input->msg_scene_ = text.scene_id;
  input->language_ = text.language;
  input->reserve_buf_len_ = copy_game_field(text.extra_data, input->reserve_buf_);
}

int32_t set_callback_data(const char* data, size_t length, size_t most, KytSdkUicInputInfo* input,
                          const char** error) {
  if (length > most) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account_of(*input), "callback data too long:%zu", length);
    *error = "callback data too long";
    return -1;
  }
  memcpy(input->callback_data_, data, length);
  if (length < sizeof(input->callback_data_)) input->callback_data_[length] = '\0';
  input->callback_data_len_ = static_cast<uint32_t>(length);
  return 0;
}

}  // namespace

int32_t adapter_input_text_v4(const KytSdkUicTextInputInfoV4& from, KytSdkUicInputInfo* input,
                              const char** error) {
  constexpr size_t kMostWithNul = 1023;
  if (!from.account) {
    *error = "no account";
    return -1;
  }
  set_text(*from.account, from, input);

  // This text is read up to its NUL, also beyond the end of its member. The member has 512 bytes,
  // but games have always been allowed 1022 characters, which run on into the next member.
  const char* const data =
      reinterpret_cast<const char*>(&from) + offsetof(KytSdkUicTextInputInfoV4, callback_data);
  return set_callback_data(data, strnlen(data, kMostWithNul) + 1, kMostWithNul, input, error);
}

int32_t adapter_input_text_v5_ex(const KytSdkUicTextInputInfoV5Ex& from, KytSdkUicInputInfo* input,
                                 const char** error) {
  set_text(from.account, from, input);
  return set_callback_data(from.callback_data, from.callback_data_len, sizeof(from.callback_data),
                           input, error);
}

}  // namespace kyt_sdk_impl::KytSdkUicParamAdapterV5
