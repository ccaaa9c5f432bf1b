// What the backend found about a pending input becomes a verdict, and the game hears of it.
#pragma once

#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/uic/backend/src_pkg_callback.h"
#include "derivuz/kyt_sdk/uic/callback_executor.h"
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"

namespace kyt_sdk_impl {

// A reply without a result found nothing.
void on_recv_check_src_result(const UicCheckBatchRsp& reply, const SrcPkgCallback& package,
                              const UicEngineMgr& engine, const UicCallbackExecutor& executor,
                              UicUserInputInfo* input);

// The reply holds ten results at most.
void on_recv_check_src_multi_test_result(const sec_pb_proto::SdkUicBatchMultiTextResponseV5& reply,
                                         const SrcPkgCallback& package,
                                         const UicCallbackExecutor& executor,
                                         const UicUserInputInfo& input);

}  // namespace kyt_sdk_impl
