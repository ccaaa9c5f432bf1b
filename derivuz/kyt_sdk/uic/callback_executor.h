// UicCallbackExecutor hands the verdicts of the text check to the callback that the
// check was started with.
//
// The callback runs on the caller's thread, and may check further texts: call it with no
// lock held.
#pragma once

#include <atomic>
#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/plugin.h"
#include "derivuz/kyt_sdk/uic/callback_info.h"

namespace kyt_sdk_impl {

class UicCallbackExecutor {
 public:
  void set_callback(IKytSdkPlugin::Callback callback) { callback_ = callback; }

  // The callback's answer; -1 without one.
  int32_t do_callback(KytSdkUicCallbackInfo* verdict) const;

 private:
  std::atomic<IKytSdkPlugin::Callback> callback_{nullptr};
};

// Counts a verdict that isn't clean.
void report_uic_verdict_stat(uint32_t result_flag, uint32_t label);

}  // namespace kyt_sdk_impl
