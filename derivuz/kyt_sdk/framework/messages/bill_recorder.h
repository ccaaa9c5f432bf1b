// KytSdkBillRecorder: the bills of the library and of its modules. They go to a file beside the
// log and to the backend's log service, as bill_output_ of the configuration says.
//
//   KytSdkBillRecorder::record().set_log_type(7).set_account_record(account).flush();
#pragma once

#include "commlib/comm/bill/bill_output.h"
#include "commlib/comm/bill/bill_record.h"

namespace kyt_sdk_impl {

class KytSdkBillRecorder : public CommBillOutput {
 public:
  static KytSdkBillRecorder& instance();

  // The calling thread's, for a new bill with the id of the SDK.
  static CommBillRecord& record();

 protected:
  int32_t send_to_logsvr(std::string_view line, const BillNumbers&) override;
};

namespace KytSdkFramework {

// Opens the bills as the configuration says, at start and with each reload. 0, or why that failed.
int32_t init_bill();

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
