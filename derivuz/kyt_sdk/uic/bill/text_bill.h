// The bills of names and single texts: what went to the backend, and what became of each.
#pragma once

#include <cstdint>
#include <string>

#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/uic/bill/bill_line.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"
#include "derivuz/kyt_sdk/uic/request/src_pkg_callback.h"

namespace kyt_sdk_impl {

// What became of a text, or of a reply about one. A pointer is null if that part isn't known.
struct TextOutcome {
  enum Result : int32_t {
    kBackendDirty = 0,
    kBackendClean = 1,
    kNobodyWaits = 2,  // no input waits for this reply
    kTimeout = 3,
    kUnreadable = 5,  // the reply can't be read
  };

  int32_t result;
  const char* status;
  const UicUserInputInfo* input = nullptr;
  const KytSdkUicResultInfo* info = nullptr;
  const UicCheckBatchRsp* reply = nullptr;
  const SrcPkgCallback* package = nullptr;
  const TextInWork* checked_locally = nullptr;  // what the local engine made of the text
  StepTimes steps = {};
};

void uic_bill_send_src(const UicCheckReq& request, const KytSdkUicInputInfo& input, uint32_t seq,
                       int32_t send_result, const AccountRecord& player);

// Despite its name, this is called when the game's callback has returned: the bill tells how long
// the callback took. Bills of replies for which no callback is called are written here, too.
void uic_bill_before_callback(const TextOutcome& outcome);

// `checked` is the name that the engine got, and `masked` what the engine made of it, both in
// UTF-8. `start` is on the wall clock.
void uic_bill_name_check(const KytSdkUicNameCheckInfo& name, int32_t result,
                         const std::string& checked, const std::string& masked,
                         QOL_Time_Value start);

}  // namespace kyt_sdk_impl
