// The exports of include/kyt_sdk/text_check.h.
#include "derivuz/kyt_sdk/interface/text_check/from_game/input.h"
#include "derivuz/kyt_sdk/interface/text_check/getter.h"

using namespace kyt_sdk_impl;

namespace {

int32_t kyt_sdk_uic_check_input_text(const KytSdkUicTextUserInputInfo* text) {
  return at_edge([&]() -> int32_t {
    if (!text) return kInvalidCall;
    KytSdkUicInputInfo input = KytSdkUicParamAdapter::adapt_uic_input_text_info(*text);
    return kyt_sdk_uic_check_input(&input, UicMsgType::kChat);
  });
}

}  // namespace

const KytSdkUicTextInterf* kyt_sdk_get_uic_interf_text(const KytSdkUicTextInitInfo* callbacks) {
  static constexpr KytSdkUicTextInterf table = {kyt_sdk_uic_judge_input_name,
                                                kyt_sdk_uic_check_input_text};
  if (!callbacks || !callbacks->on_text_judge_result) return lacks_callback(callbacks);
  game_callback::text.function = callbacks->on_text_judge_result;
  return get_uic_interf(table, derivuz_uic_common_callback);
}

const KytSdkUicMultiTextInterf* kyt_sdk_get_uic_interf_multi_text(
    const KytSdkUicMultiTextInitInfo* callbacks) {
  return get_uic_multi_text_interf(derivuz_uic_common_callback, callbacks);
}
