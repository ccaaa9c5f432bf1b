// The exports that check a text topic by topic: version 5 ex (include/kyt_sdk/text_check_topics.h)
// and version 4 (text_check_versions.h). Both do this in the same way, with different records.
#include "derivuz/kyt_sdk/interface/text_check/from_game/topics_input.h"
#include "derivuz/kyt_sdk/interface/text_check/getter.h"
#include "derivuz/kyt_sdk/interface/text_check/to_game/records.h"

using namespace kyt_sdk_impl;

namespace {

template <class Text>
struct TopicCheck {
  int32_t (*adapt)(const Text& from, KytSdkUicInputInfo* input, const char** error);
  UicMsgType later;  // for a verdict that comes to the game's callback
  UicMsgType now;    // for one that is there when the call returns
};
constexpr TopicCheck<KytSdkUicTextInputInfoV4> kV4 = {
    KytSdkUicParamAdapterV5::adapter_input_text_v4, UicMsgType::kIsolatedV4,
    UicMsgType::kIsolatedV4Local};
constexpr TopicCheck<KytSdkUicTextInputInfoV5Ex> kV5Ex = {
    KytSdkUicParamAdapterV5::adapter_input_text_v5_ex, UicMsgType::kIsolatedV5Ex,
    UicMsgType::kIsolatedV5ExLocal};

// Copies the verdict into the game's record, before the game's call returns.
template <class Verdict>
class ResultHandler final : public SyncCheckResultHandler {
 public:
  explicit ResultHandler(Verdict* result) : result_(result) {}

  int32_t handler(const KytSdkUicCallbackInfo& verdict) override {
    if (!verdict.isolate_result) {
      SDK_LOG(kLogError, "v5_text_result_ is null");
      return kInvalidCall;
    }
    fill(verdict, result_);
    return 0;
  }

 private:
  Verdict* const result_;
};

// If `handler` is null, the verdict comes to the game's callback later.
template <class Text>
int32_t judge(const TopicCheck<Text>& version, const Text* text, SyncCheckResultHandler* handler,
              const char* function = calling_function()) {
  if (!text) {
    SDK_LOG_AS_LIMITED(kLogError, function, "invalid args,input info is null. input_info=(nil)");
    return kInvalidCall;
  }
  KytSdkUicInputInfo input;
  const char* error = "";
  if (const int32_t result = version.adapt(*text, &input, &error); result != 0) {
    SDK_LOG_AS_LIMITED(kLogError, function, "invalid args,ret:%d |%s", result, error);
    return kInvalidCall;
  }
  input.result_handler_ = handler;
  return kyt_sdk_uic_check_input(&input, handler ? version.now : version.later);
}

template <class Text, class Verdict>
int32_t judge_now(const TopicCheck<Text>& version, const Text* text, Verdict* verdict,
                  const char* function = calling_function()) {
  if (!verdict) {
    SDK_LOG_AS_LIMITED(kLogError, function, "invalid args, no place for the verdict");
    return kInvalidCall;
  }
  ResultHandler handler(verdict);
  return judge(version, text, &handler, function);
}

int32_t unsupported(const void*) {
  SDK_LOG_LIMITED(kLogError, "[UicError] unsupport method");
  return kTextRefused;
}

// Version 5 ex
// ------------

int32_t judge_user_input_text_v5_ex_asyn(const KytSdkUicTextInputInfoV5Ex* text) {
  return at_edge([&] { return judge(kV5Ex, text, nullptr); });
}

int32_t judge_user_input_text_v5_ex_syn_local(const KytSdkUicTextInputInfoV5Ex* text,
                                              KytSdkUicTextJudgeResultInfoV5Ex* verdict) {
  return at_edge([&] { return judge_now(kV5Ex, text, verdict); });
}

int32_t unsupported_v5_ex(const void* input) { return input ? unsupported(input) : kInvalidCall; }

// Version 4
// ---------

constexpr uint32_t kCheckNow = 4;  // a `check_type`

int32_t judge_user_input_text_v4(const KytSdkUicTextInputInfoV4* text,
                                 KytSdkUicTextJudgeResultInfoV4* verdict) {
  return at_edge([&]() -> int32_t {
    if (text && text->check_type == kCheckNow) return judge_now(kV4, text, verdict);
    if (!game_callback::text_v4.function) {
      SDK_LOG_LIMITED(kLogError,
                      "invalid args, g_uic_text_on_judge_v4/on_text_judge_result_=(nil)");
      return kInvalidCall;
    }
    return judge(kV4, text, nullptr);
  });
}

int32_t kyt_sdk_uic_judge_input_chat_v4(const KytSdkFormbgameUicInputInfo* text) {
  const auto callback = game_callback::chat_v4.function.load();
  if (!text || !text->msg || !callback) {
    SDK_LOG_LIMITED(
        kLogError, "invalid args, input_info=%p, on_chat_judge_result_v4_/on_chat_judge_result_=%p",
        static_cast<const void*>(text), reinterpret_cast<void*>(callback));
    return kInvalidCall;
  }
  return kyt_sdk_formbgame_uic_check_input_v2(text);
}

}  // namespace

const KytSdkUicInterfV5Ex* kyt_sdk_get_uic_interf_v5_ex(const KytSdkUicInitInfoV5Ex* callbacks) {
  static constexpr KytSdkUicInterfV5Ex table = {judge_user_input_text_v5_ex_asyn, unsupported_v5_ex,
                                                unsupported_v5_ex, unsupported_v5_ex,
                                                judge_user_input_text_v5_ex_syn_local};
  if (!callbacks || !callbacks->on_text_judge_result || !callbacks->unused_1 ||
      !callbacks->unused_2) {
    return lacks_callback(callbacks);
  }
  game_callback::text_v5_ex.function = callbacks->on_text_judge_result;
  return get_uic_interf(table, uic_plugin_callback_v5_ex);
}

const KytSdkUicInterfV4* kyt_sdk_get_uic_interf_v4(const KytSdkUicInitInfoV4* callbacks) {
  static constexpr KytSdkUicInterfV4 table = {kyt_sdk_uic_judge_input_chat_v4,
                                              kyt_sdk_uic_judge_input_name_v4,
                                              judge_user_input_text_v4,
                                              unsupported,
                                              unsupported,
                                              unsupported};
  if (!callbacks) return lacks_callback(callbacks);
  // Either callback may be null: a game needs only those for the functions that it uses.
  game_callback::chat_v4.function = callbacks->on_chat_judge_result_v4_;
  game_callback::text_v4.function = callbacks->on_text_judge_result_;
  return get_uic_interf(table, uic_plugin_callback_v4);
}
