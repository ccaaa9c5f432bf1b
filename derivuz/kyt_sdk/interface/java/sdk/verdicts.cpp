// The native methods that initialise the checks of texts and pictures, and the callbacks for the
// verdicts. The classes of the verdicts belong to the package kytsdk.jni, also for YufSdk.
#include "derivuz/kyt_sdk/interface/java/sdk/family.h"
#include "derivuz/kyt_sdk/interface/text_check/from_game/game_text.h"
#include "include/kyt_sdk/picture_check.h"
#include "include/kyt_sdk/text_check_versions.h"

namespace kyt_sdk_impl::java {
namespace {

using KytSdkAccountAdapter::from_public;

constexpr Callback kOnChat = {"UicOnChatJudgeResult", 1};
constexpr Callback kOnPicture = {"UicOnPictureJudgeResult", 2};
constexpr Callback kOnText = {"UicOnTextJudgeResult", 3};

int32_t on_chat(Family& family, const KytSdkUicResultInfo& verdict) {
  SDK_LOG_PLAYER(kLogInfo, from_public(verdict.account),
                 "msg_:%s, msg_result_flag_:%d, dirty_level:%d", verdict.msg,
                 verdict.msg_result_flag, verdict.dirty_level);
  return tell_game(family, kOnChat, verdict.account, [&](FieldWriter& fields) {
    fields.number("msg_result_flag", verdict.msg_result_flag)
        .number("dirty_level", verdict.dirty_level)
        .text("msg", verdict.msg, game_encoding())
        .bytes("callback_data", verdict.callback_data, verdict.callback_data_len);
  });
}

int32_t on_picture(Family& family, const KytSdkPictureCheckResult& verdict) {
  return tell_game(family, kOnPicture, verdict.account, [&](FieldWriter& fields) {
    fields.number("error_code", verdict.error_code)
        .number("lable", verdict.label)
        .text("error_msg", verdict.error_msg)
        .text("check_desc", verdict.check_desc)
        .bytes("callback_data", verdict.callback_data, verdict.callback_data_len);
  });
}

int32_t on_text(Family& family, const KytSdkUicTextJudgeResultInfo& verdict) {
  SDK_LOG_PLAYER(kLogDebug, from_public(verdict.account),
                 "recv_resut err_code_: %d, err_msg: %s, check_result: %d, lable: %d, "
                 "check_desc: %s, filtered_text_: %s",
                 verdict.err_code, verdict.err_msg, verdict.check_result, verdict.lable,
                 verdict.check_desc, verdict.filtered_text);
  return tell_game(family, kOnText, verdict.account, [&](FieldWriter& fields) {
    fields.number("err_code", verdict.err_code)
        .number("lable", verdict.lable)
        .number("check_result", verdict.check_result)
        .text("err_msg", verdict.err_msg)
        .text("check_desc", verdict.check_desc)
        .text("filtered_text", verdict.filtered_text, game_encoding())
        .bytes("callback_data", verdict.callback_data, verdict.callback_data_len);
  });
}

int32_t init_chat(const SdkCall& call) {
  call.prepare(kOnChat, "kytsdk/jni/KytSdkUicChatJudgeResultInfo", kKytPackage);
  const KytSdkUicInitInfo callbacks = {call.callback<on_chat, KytSdkUicResultInfo>()};
  return call.family.chat.keep(kyt_sdk_uic_interf_init(&callbacks), call.name);
}

int32_t init_pictures(const SdkCall& call) {
  call.prepare(kOnPicture, "kytsdk/jni/KytSdkUicPictureJudgeResultInfo", kKytPackage);
  const KytSdkPictureCheckInitInfo callbacks = {
      call.callback<on_picture, KytSdkPictureCheckResult>()};
  return call.family.pictures.keep(kyt_sdk_get_picture_check_interf(&callbacks), call.name);
}

int32_t init_texts(const SdkCall& call) {
  call.prepare(kOnText, "kytsdk/jni/KytSdkUicTextJudgeResultInfo", kKytPackage);
  const KytSdkUicTextInitInfo callbacks = {call.callback<on_text, KytSdkUicTextJudgeResultInfo>()};
  return call.family.texts.keep(kyt_sdk_get_uic_interf_text(&callbacks), call.name);
}

}  // namespace

SDK_NATIVE(UicInterfInit, init_chat)
SDK_NATIVE(UicPicInterfInit, init_pictures)
SDK_NATIVE(UicTextInterfInit, init_texts)

}  // namespace kyt_sdk_impl::java
