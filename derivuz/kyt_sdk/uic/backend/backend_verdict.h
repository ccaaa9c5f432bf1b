// BackendVerdicts makes a verdict of what the backend found in a pending input, and gives it to the
// game. The local engine judges what the backend didn't: a text for which the reply has no result,
// and the rest of a text that was too long for a request.
#pragma once

#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/local/time_out_proc.h"
#include "derivuz/kyt_sdk/uic/pending/callback_executor.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"
#include "derivuz/kyt_sdk/uic/request/src_pkg_callback.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"

namespace kyt_sdk_impl {

class BackendVerdicts {
 public:
  BackendVerdicts(const UicEngineMgr& engine, const UicCallbackExecutor& executor,
                  UicTimeOutProc* answer_locally)
      : engine_(engine), executor_(executor), answer_locally_(*answer_locally) {}

  void on_recv_check_src_result(const UicCheckBatchRsp& reply, const SrcPkgCallback& package,
                                UicUserInputInfo* input) const;

  // For several texts. The reply must not have more than ten results. The name has "test" in place
  // of "text", because log lines have it so.
  void on_recv_check_src_multi_test_result(
      const sec_pb_proto::SdkUicBatchMultiTextResponseV5& reply, const SrcPkgCallback& package,
      UicUserInputInfo* input) const;

 private:
  const UicEngineMgr& engine_;
  const UicCallbackExecutor& executor_;
  UicTimeOutProc& answer_locally_;
};

}  // namespace kyt_sdk_impl
