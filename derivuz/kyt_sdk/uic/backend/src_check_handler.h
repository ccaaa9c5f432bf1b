// SrcCheckHandler asks the backend about a text that a player wrote, and takes its replies.
//
// Any thread may call. A request that fails is no loss: the pending input is answered
// locally when its time is over.
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/uic/callback_executor.h"
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/input_info.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info_mgr.h"

namespace kyt_sdk_impl {

// The services behind all checks of texts.
inline constexpr ServicesId kCheckService(2014, 0);
inline constexpr ServicesId kBusinessProxy(20040, 0);

namespace SrcCheckHandler {

inline constexpr uint32_t kRequestCommand = 25000013;
inline constexpr uint32_t kReplyCommand = 25000014;

// 0, 1 when the account is too long, 3 when the text can't be converted to UTF-8, 5 when it
// can't be sent.
int32_t handle_chat_user_input_src(const KytSdkUicInputInfo& input, const UicInputTicket& ticket);

// 0 when the game got its verdict, 2 when nobody waits for one (any more), 5 for a reply that
// can't be read.
int32_t handle_chat_user_input_src_rsp(const Comm_App_Frame& frame, const UicEngineMgr& engine,
                                       const UicCallbackExecutor& executor,
                                       UicUserInputInfoMgr* pending);

}  // namespace SrcCheckHandler
}  // namespace kyt_sdk_impl
