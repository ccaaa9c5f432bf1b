#include "derivuz/kyt_sdk/plugins/safe_mode/security_traffic.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"

namespace kyt_sdk_impl {

int32_t send_security_request(uint32_t command, ServicesId receiver, const AccountRecord& account,
                              const AppData& request) {
  const int32_t result =
      KytSdkCommSvc::send_pkg_to_backend(command, &account, request, receiver, {kBusiProxy, 0});
  if (result != 0) SDK_LOG_LIMITED(kLogError, "fail to send data to backend, ret: %d", result);
  return result;
}

void write_security_bill(uint32_t log_type, const AccountRecord& account, std::string_view event,
                         std::initializer_list<std::string_view> texts,
                         std::initializer_list<int64_t> numbers) {
  CommBillRecord& bill = KytSdkBillRecorder::record();
  bill.set_log_type(log_type).set_account_record(account).set_text(event);
  for (const std::string_view column : texts) bill.add_str(column);
  for (const int64_t column : numbers) bill.add_int(column);
  bill.flush();
}

}  // namespace kyt_sdk_impl
