// KytSdkBillRecorder writes the bills of the library and of its modules. The setting bill_output_
// says where they go: nowhere, which is the default, to a file beside the log, to the backend's log
// service, or to both.
//
//   KytSdkBillRecorder::record().set_log_type(7).set_account_record(account).flush();
#pragma once

#include "commlib/comm/bill/bill_output.h"
#include "commlib/comm/bill/bill_record.h"

namespace kyt_sdk_impl {

class KytSdkBillRecorder : public CommBillOutput {
 public:
  static KytSdkBillRecorder& instance();

  // An empty bill with the id of the library's bills. Each thread has a record of its own, which
  // the next call on this thread clears.
  static CommBillRecord& record();

 protected:
  int32_t send_to_logsvr(std::string_view line, const BillNumbers&) override;
};

namespace KytSdkFramework {

// Opens the bills' file as the configuration says. Called at the start and at each reload. Returns
// 0, or the reason why it failed.
int32_t init_bill();

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
