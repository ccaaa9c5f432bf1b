// SrcCheckHandler asks the backend about a text that a player wrote, and takes its replies.
//
// Any thread may ask. A request that fails is no loss: the pending input is answered
// locally when its time is over.
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info_mgr.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl::SrcCheckHandler {

// 0, 1 when the account is too long, 3 when the text can't be converted to UTF-8, 5 when it
// can't be sent.
int32_t handle_chat_user_input_src(const KytSdkUicInputInfo& input, uint32_t seq);

// 0 when the game got its verdict, 2 when nobody waits for one (any more), 5 for a reply that
// can't be read.
int32_t handle_chat_user_input_src_rsp(const Comm_App_Frame& frame, const BackendVerdicts& verdicts,
                                       UicUserInputInfoMgr* pending);

}  // namespace kyt_sdk_impl::SrcCheckHandler
