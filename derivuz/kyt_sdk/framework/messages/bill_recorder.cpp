/*
 * Gives the bill classes of commlib one shared output and sets it up from the configuration. A
 * caller fills its thread's record and flushes it to the recorder, which writes it to the file,
 * passes it to send_to_logsvr(), or both. init_bill() can be called again to apply new settings to
 * the same recorder.
 */
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"

#include <string>

#include "commlib/qollib/os/process.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/log_shipping.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/settings/log_opening.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

namespace kyt_sdk_impl {

KytSdkBillRecorder& KytSdkBillRecorder::instance() {
  // Never destroyed: threads of the game may write bills at exit.
  static auto* const recorder = new KytSdkBillRecorder;
  return *recorder;
}

CommBillRecord& KytSdkBillRecorder::record() {
  constexpr uint32_t kSdkBill = 5043;
  // thread_own() is given no arguments, so this type passes the recorder to the base class itself.
  struct ThreadsRecord : CommBillRecord {
    ThreadsRecord() : CommBillRecord(KytSdkBillRecorder::instance()) {}
  };
  return QOL_LIB::thread_own<ThreadsRecord>().reset().set_bill_id(kSdkBill);
}

int32_t KytSdkBillRecorder::send_to_logsvr(std::string_view line, const BillNumbers&) {
  constexpr size_t kLongestShipped = 10239;  // the log service gets no more of a longer bill
  // Cutting comes first: a longer bill loses its line end with the rest, a shorter one in the next
  // step. A lone line end becomes an empty bill, which is still shipped.
  line = line.substr(0, kLongestShipped);
  if (line.ends_with('\n')) line.remove_suffix(1);
  // Counted before the attempt, so bills that ship_line() refuses are included.
  count(KytSdkStatId::kBillsShipped);
  const auto now = static_cast<uint32_t>(QOL_OS::gettimeofday().seconds());
  return ship_line({ShippedKind::kBill, 0, now, line});
}

int32_t KytSdkFramework::init_bill() {
  // Keeps the settings alive while log_config refers into them, also if another thread replaces
  // them.
  const auto settings = config();
  const LogConfig& log_config = settings->log_config_;

  QOL_LIB::LogFileOptions file;
  file.base_path = folder_or_default(log_config.log_path_) + "/kyt_sdk_bill";
  // With the process id in the name, processes that share a folder write separate files.
  if (log_config.bill_mode_) file.base_path += "_" + std::to_string(QOL_OS::getpid());
  file.division = static_cast<int>(log_config.bill_div_type_);
  file.max_size = log_config.max_bill_file_size_;
  file.keep_count = log_config.max_bill_file_num_;

  const auto output = static_cast<uint32_t>(log_config.bill_output_);
  const int32_t result = KytSdkBillRecorder::instance().init(output, file);
  if (result != 0) {
    SDK_LOG(kLogError, "init bill fail, ret: %d", result);
  } else {
    SDK_LOG(kLogInfo, "init bill succ");
  }
  return result;
}

}  // namespace kyt_sdk_impl
