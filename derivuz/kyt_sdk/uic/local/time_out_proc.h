// UicTimeOutProc answers a pending input by the local engine, because the backend was
// silent, or wasn't asked.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/callback_executor.h"
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

namespace kyt_sdk_impl {

// The labels of local verdicts.
inline constexpr uint32_t kLabelClean = 100;
inline constexpr uint32_t kLabelDirty = 100007;

class UicTimeOutProc {
 public:
  UicTimeOutProc(const UicEngineMgr& engine, const UicCallbackExecutor& executor)
      : engine_(engine), executor_(executor) {}

  // Masks the input's texts where they are dirty, and calls the game.
  void operator()(UicUserInputInfo* input) const;

 private:
  void answer_text(UicUserInputInfo* input) const;
  void answer_multi_text(UicUserInputInfo* input) const;
  void answer_isolated(const UicUserInputInfo& input) const;
  bool check_multi_text(UicBatchTextItem* text, KytSdkUicMultiTextResultItem* item) const;

  const UicEngineMgr& engine_;
  const UicCallbackExecutor& executor_;
};

}  // namespace kyt_sdk_impl
