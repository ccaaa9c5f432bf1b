// SrcMultiTextHandler asks the backend about several texts of one player at once, and takes
// its replies. Everything else is as in SrcCheckHandler.
#pragma once

#include <cstdint>

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info_mgr.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl::SrcMultiTextHandler {

// Why the backend isn't asked.
enum NotAsked : int32_t {
  kNoTexts = -1,
  kNotSent = -6,  // for example because the request would have more than 64 KiB
};

// Returns 0 or a NotAsked.
int32_t handle_multi_text_input_src(const KytSdkUicInputInfo& input, uint32_t seq);

// Returns 0 if the game got its verdict, else the MultiTextOutcome::Result that the bill has.
int32_t handle_multi_text_input_src_rsp(const Comm_App_Frame& frame,
                                        const BackendVerdicts& verdicts,
                                        UicUserInputInfoMgr* pending);

}  // namespace kyt_sdk_impl::SrcMultiTextHandler
