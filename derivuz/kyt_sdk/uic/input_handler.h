// UicInputHandler takes the texts that the game wants checked. They wait for the backend or,
// when it isn't asked or silent, for expire_user_input().
//
//                          ┌──▶ backend ──▶ its verdict
//   game ──▶ pending texts ┤
//                          └──▶ deadline ──▶ the local engine's verdict
//
// Any thread may call, and several at once. The game hears of no verdict inside the call that
// brought a text: that could be anywhere in its code. Nor is a lock held while it does.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

#include "derivuz/kyt_sdk/uic/local/time_out_proc.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info_mgr.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl {

class UicInputHandler {
 public:
  UicInputHandler(const UicEngineMgr& engine, UicTimeOutProc* answer_locally,
                  UicUserInputInfoMgr* pending)
      : engine_(engine), answer_locally_(*answer_locally), pending_(*pending) {}

  // 0 when the text is taken: it has its request id, and its verdict goes to the callback. Else a
  // negative number for the log. A text for which one of these throws isn't taken either.
  int32_t handle_user_input_info(KytSdkUicInputInfo* input);
  int32_t handle_chat_user_category(KytSdkUicInputInfo* input);
  int32_t handle_user_multi_text_info(KytSdkUicInputInfo* input);
  int32_t handle_user_input_info_ip_isolate(KytSdkUicInputInfo* input);

  // Checked at once: the verdict goes to the input's result handler. 0 when the text could be
  // judged, and the handler has taken the verdict.
  int32_t handle_local_check_ip_isolate(KytSdkUicInputInfo* input);

  // Answers all texts whose deadline has come. When too many wait, also those that come next.
  void expire_user_input();

 private:
  bool has_its_end(const KytSdkUicInputInfo& input) const;
  int32_t add(KytSdkUicInputInfo* input, UicCallbackType type, std::chrono::milliseconds timeout);
  int32_t add_and_ask_backend(KytSdkUicInputInfo* input, UicCallbackType type);
  void force_expire_when_full();

  const UicEngineMgr& engine_;
  UicTimeOutProc& answer_locally_;
  UicUserInputInfoMgr& pending_;
  std::atomic<uint32_t> isolated_checks_{0};
};

}  // namespace kyt_sdk_impl
