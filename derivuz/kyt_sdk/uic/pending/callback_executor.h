// UicCallbackExecutor hands the verdicts of the text check to the callback that the
// check was started with.
//
// The callback runs on the caller's thread, and may check further texts. So the caller must hold no
// lock.
#pragma once

#include <atomic>
#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/plugin.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

namespace kyt_sdk_impl {

class UicCallbackExecutor {
 public:
  void set_callback(IKytSdkPlugin::Callback callback) { callback_ = callback; }

  // Marks the input as settled, and calls the callback. Returns what the callback returns, or -1
  // if there is none.
  int32_t do_callback(UicUserInputInfo* input, KytSdkUicCallbackInfo* verdict) const;

 private:
  std::atomic<IKytSdkPlugin::Callback> callback_{nullptr};
};

// Makes a verdict say that a local check failed.
void report_local_failure(KytSdkUicCallbackInfo* verdict);

// Counts a verdict that isn't clean.
void report_uic_verdict_stat(uint32_t result_flag, uint32_t label);

}  // namespace kyt_sdk_impl
