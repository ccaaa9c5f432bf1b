// The bills of several texts at once: what went to the backend, and what became of them.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/bill/bill_line.h"
#include "derivuz/kyt_sdk/uic/request/src_pkg_callback.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"
#include "include/kyt_sdk/module_text_check.h"

namespace kyt_sdk_impl {

// What became of the texts, or of a reply about some. A pointer is null if that part isn't known.
struct MultiTextOutcome {
  enum Result : int32_t {
    kBackend = 0,
    kNobodyWaits = 2,  // no input waits for this reply
    kTimeout = 3,
    kUnreadable = 5,     // the reply can't be read
    kErrorKeptBack = 6,  // the backend failed, and the game doesn't want to be told
    kTooManyResults = 7,
  };

  int32_t result;
  const char* status;
  const UicUserInputInfo* input = nullptr;
  const KytSdkUicCallbackInfo* verdict = nullptr;
  const sec_pb_proto::SdkUicBatchMultiTextResponseV5* reply = nullptr;
  const SrcPkgCallback* package = nullptr;
  StepTimes steps = {};
};

void uic_bill_send_multi_text(const sec_pb_proto::SdkUicBatchMultiTextReqV5& request, uint32_t seq,
                              int32_t send_result, const AccountRecord& player);

// Called after the callback, like uic_bill_before_callback() in text_bill.h.
void uic_bill_multi_text_before_callback(const MultiTextOutcome& outcome);

}  // namespace kyt_sdk_impl
