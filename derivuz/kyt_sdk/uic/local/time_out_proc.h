// UicTimeOutProc has the local engine judge a pending input, because the backend was silent, gave
// no result or wasn't asked. Only the thread that drives proc uses it.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/pending/callback_executor.h"
#include "derivuz/kyt_sdk/uic/pending/input_counters.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

namespace kyt_sdk_impl {

class UicTimeOutProc {
 public:
  UicTimeOutProc(const UicEngineMgr& engine, const UicCallbackExecutor& executor,
                 InputCounters* counters)
      : engine_(engine), executor_(executor), counters_(*counters) {}

  // Calls the game's callback with the verdict, and with the input's texts, masked where they are
  // dirty.
  void operator()(UicUserInputInfo* input);

 private:
  void answer_text(UicUserInputInfo* input) const;
  void answer_multi_text(UicUserInputInfo* input) const;
  void answer_isolated(UicUserInputInfo* input);
  // Returns 0, or the engine's code if a part of the text could not be judged.
  int32_t check_multi_text(UicBatchTextItem* text, KytSdkUicMultiTextResultItem* item) const;

  const UicEngineMgr& engine_;
  const UicCallbackExecutor& executor_;
  InputCounters& counters_;
  UicIpIsolateResult isolate_result_;
};

}  // namespace kyt_sdk_impl
