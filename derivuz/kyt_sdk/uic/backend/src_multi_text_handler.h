// SrcMultiTextHandler asks the backend about several texts of one player at once, and takes
// its replies. Everything else is as in SrcCheckHandler.
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info_mgr.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl::SrcMultiTextHandler {

// 0, -1 without texts, -6 when they can't be sent: all together take up to 64 KiB.
int32_t handle_multi_text_input_src(const KytSdkUicInputInfo& input, uint32_t seq);

// 0 when the game got its verdict, 2 when nobody waits for one (any more), 5 for a reply that
// can't be read, 6 for an error that the game doesn't want to hear of, 7 for too many results.
int32_t handle_multi_text_input_src_rsp(const Comm_App_Frame& frame,
                                        const BackendVerdicts& verdicts,
                                        UicUserInputInfoMgr* pending);

}  // namespace kyt_sdk_impl::SrcMultiTextHandler
