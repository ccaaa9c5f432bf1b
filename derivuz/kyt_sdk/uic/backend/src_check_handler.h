// SrcCheckHandler asks the backend about a text that a player wrote, and takes its replies. `src`
// is the backend's service that judges texts.
//
// Any thread may ask. If a request fails, an input that waits for the verdict is checked locally
// when its time is over.
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info_mgr.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl::SrcCheckHandler {

// Why the backend isn't asked.
enum NotAsked : int32_t {
  kAccountTooLong = 1,
  kTextNotConverted = 3,  // to UTF-8
  kNotSent = 5,
};

// Returns 0 or a NotAsked.
int32_t handle_chat_user_input_src(const KytSdkUicInputInfo& input, uint32_t seq);

// Returns 0 if the game got its verdict, else the TextOutcome::Result that the bill has.
int32_t handle_chat_user_input_src_rsp(const Comm_App_Frame& frame, const BackendVerdicts& verdicts,
                                       UicUserInputInfoMgr* pending);

}  // namespace kyt_sdk_impl::SrcCheckHandler
