/*
 * Delivers verdicts to the game's callback, and holds the helpers that mark a verdict as failed
 * locally and count those that aren't clean.
 */
#include "derivuz/kyt_sdk/uic/pending/callback_executor.h"

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

namespace kyt_sdk_impl {

int32_t UicCallbackExecutor::do_callback(UicUserInputInfo* input,
                                         KytSdkUicCallbackInfo* verdict) const {
  // Set before the call, so the input counts as settled even if there is no callback or it fails.
  input->settled_ = true;
  verdict->callback_type = input->uic_callback_type_;
  // The atomic is read once, so the pointer tested is the one called, even if set_callback() runs
  // in between.
  const IKytSdkPlugin::Callback callback = callback_;
  if (!callback) {
    SDK_LOG_LIMITED(kLogError, "callback on_server_msg is null");
    return -1;
  }
  const int32_t result = callback(verdict);
  if (result != 0) SDK_LOG_LIMITED(kLogError, "callback on_server_msg failed, ret: %d", result);
  return result;
}

void report_local_failure(KytSdkUicCallbackInfo* verdict) {
  verdict->result_code = 2;
  QOL_LIB::bounded_strcpy(verdict->result_msg, "backend timeout and local check error");
}

void report_uic_verdict_stat(uint32_t result_flag, uint32_t label) {
  if (result_flag == KYT_SDK_UIC_CLEAN) return;
  count(result_flag == KYT_SDK_UIC_EVIL    ? KytSdkStatId::kVerdictsEvil
        : result_flag == KYT_SDK_UIC_DIRTY ? KytSdkStatId::kVerdictsDirty
                                           : KytSdkStatId::kVerdictsOther,
        label);
}

}  // namespace kyt_sdk_impl
