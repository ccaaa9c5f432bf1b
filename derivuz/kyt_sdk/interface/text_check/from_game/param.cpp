#include "derivuz/kyt_sdk/interface/text_check/from_game/param.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/uic/engine/characters/text_encoding.h"

namespace kyt_sdk_impl {
namespace {

// The backend may know more languages than KytSdkUicLanguage names. A number above this one is
// taken for a mistake.
constexpr uint32_t kLastLanguage = 100;

}  // namespace

int32_t check_param(KytSdkUicInputInfo* input) {
  if (!input) {
    SDK_LOG_LIMITED(kLogError, "invalid input_info");
    return -1;
  }
  if (input->msg_len_ >= sizeof(input->msg_) ||
      input->callback_data_len_ > sizeof(input->callback_data_) ||
      input->reserve_buf_len_ >= sizeof(input->reserve_buf_)) {
    SDK_LOG_LIMITED(kLogError, "msg or data error");
    return -1;
  }
  const uint8_t ip_type = KytSdkFramework::get_uic_client_ip_type();
  if (ip_type != 1 && ip_type != 2) {
    SDK_LOG_LIMITED(kLogError, "ip type error: %d", ip_type);
    return -3;
  }
  // This setting is only for a module that checks texts in the library's place:
  // module_text_check.h. The text itself is in the encoding of the setting user_input_code_.
  const uint8_t code = KytSdkFramework::get_uic_per_user_input_code();
  if (!is_known(TextEncoding{code})) {
    SDK_LOG_LIMITED(kLogError, "code error %d", code);
    return -4;
  }
  input->client_ip_type_ = ip_type;
  input->code_ = code;
  if (input->language_ > kLastLanguage) {
    SDK_LOG_LIMITED(kLogInfo, "error language %d, it will be change to NON(0)", input->language_);
    input->language_ = 0;
  }
  return 0;
}

int32_t check_multi_text_param(KytSdkUicInputInfo* input) {
  if (!input || !input->multi_text_array_) {
    SDK_LOG_LIMITED(kLogError, "invalid input_info or multi_text_array_, null ptr");
    return -7;
  }
  if (input->multi_text_cnt_ == 0 || input->multi_text_cnt_ > kMostTexts) {
    SDK_LOG_LIMITED(kLogError, "invalid multi_text_cnt_:%u", input->multi_text_cnt_);
    return -8;
  }
  const uint8_t code = KytSdkFramework::get_uic_user_input_code();
  if (TextEncoding{code} != TextEncoding::kUtf8) {
    SDK_LOG_LIMITED(kLogError, "code_:%d error， must be utft8", code);
    return -4;
  }
  input->code_ = code;
  return 0;
}

}  // namespace kyt_sdk_impl
