// UicInputHandler takes the texts that the game wants checked. They wait for the backend's verdict.
// If the backend isn't asked, or stays silent, expire_user_input() has them checked locally.
//
//                          ┌──▶ backend ──▶ its verdict
//   game ──▶ pending texts ┤
//                          └──▶ deadline ──▶ the local engine's verdict
//
// Any thread may bring texts, and several at once. Only the thread that drives proc may call
// expire_user_input(). The game's callback is never called inside the call that brings a text,
// since that call may stand anywhere in the game's code. No lock is held during the callback.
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

  // Each of these returns 0 if it has taken the text: the input then has its request id, and the
  // verdict will go to the callback, unless the text has gone to the backend only as a report
  // (kReportOnlyDoorLevel). A negative number, or an exception, means that the text wasn't taken.
  // An isolated text is checked for each topic (local/ip_isolate.h).
  int32_t handle_user_input_info(KytSdkUicInputInfo* input);
  int32_t handle_chat_user_category(KytSdkUicInputInfo* input);
  int32_t handle_user_multi_text_info(KytSdkUicInputInfo* input);
  int32_t handle_user_input_info_ip_isolate(KytSdkUicInputInfo* input);

  // Checks the text at once, and gives the verdict to the input's result handler before it returns.
  // Returns 0 if the text could be judged and the handler returned 0, else a negative number.
  int32_t handle_local_check_ip_isolate(KytSdkUicInputInfo* input);

  // Answers all texts whose deadline has come. If too many texts wait, answers more of them.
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
