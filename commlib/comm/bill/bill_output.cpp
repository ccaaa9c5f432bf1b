// Threads write lines while the main thread changes the settings. Each setting is an atomic or a
// snapshot, so a line uses either its old or its new value. A reload changes the settings one by
// one: a line of that moment may pass the new filter and go to the old proxy, which does no harm.
// Only the framework is a plain pointer: nothing keeps the object alive while a line uses it.
#include "commlib/comm/bill/bill_output.h"

#include <memory>

#include "commlib/comm/protocol/framework_log.ksb.h"
#include "commlib/comm/result_code.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/thread/process_wide.h"

uint32_t BillFilter::outputs_that_drop(uint32_t log_type) const {
  if (dropped_types.contains(log_type))
    return CommBillOutput::kToFile | CommBillOutput::kToLogServer;
  return unfiled_types.contains(log_type) ? uint32_t{CommBillOutput::kToFile} : 0;
}

CommBillOutput& CommBillOutput::instance() { return QOL_LIB::ProcessWide<CommBillOutput>::get(); }

int32_t CommBillOutput::init(uint32_t output_type, const QOL_LIB::LogFileOptions& file,
                             std::chrono::microseconds flush_interval) {
  if (file.base_path.empty()) return comm::kNoFileName;
  // The file comes before the output type. Otherwise, another thread could write a bill with the
  // file's old settings, and delete older files that the new settings keep.
  const int32_t result = file_.initialize(QOL_LIB::kLogToFile, file, flush_interval);
  set_output_type(output_type);  // also after a failure: the log server can still get its bills
  if (!(output_type & kToFile)) file_.close_file();
  return result;
}

void CommBillOutput::finalize() {
  set_output_type(0);
  file_.finalize();
}

void CommBillOutput::set_filter(BillFilter filter) {
  filter_.replace(std::make_shared<BillFilter>(std::move(filter)));
}

void CommBillOutput::set_relay_svr_list(std::span<const BillRelaySvrInfo> relays) {
  auto list = std::make_shared<std::vector<Relay>>();
  for (const BillRelaySvrInfo& info : relays) {
    Relay relay{info.proxy_svr_type_, info.svr_type_, {}};
    for (uint32_t i = 0; i < info.bill_type_count_; ++i) {
      const uint32_t log_type = info.bill_type_list_[i];
      relay.log_types.insert(log_type);
      QOL_LOG(QOL_LIB::kLogInfo, "[TAG:][framework]need to relay [log_type %u] to [svr_type %u]",
              log_type, relay.service_type);
    }
    list->push_back(std::move(relay));
  }
  relays_.replace(std::move(list));
}

void CommBillOutput::set_bill_proxy(ServicesId proxy) {
  proxy_.replace(std::make_shared<ServicesId>(proxy));
}

Comm_Time_Cache::Text CommBillOutput::time_text() const {
  return framework_ ? Comm_Time_Cache::instance().current_text()
                    : Comm_Time_Cache::text_of(QOL_OS::gettimeofday());
}

void CommBillOutput::output_line(std::string_view line, const BillNumbers& numbers,
                                 uint32_t outputs) {
  if (outputs == 0) return;
  BillFramework* const framework = framework_;
  if (framework) framework->count(numbers);
  if (outputs & kToFile) {
    const QOL_Time_Value now =
        framework ? Comm_Time_Cache::instance().current_time() : QOL_OS::gettimeofday();
    file_.write_line(now, line, QOL_LIB::kLogInfo);
  }
  if (outputs & kToLogServer) send_line(line, numbers);
}

void CommBillOutput::send_line(std::string_view line, const BillNumbers& numbers) {
  if (line.size() > kLongestLine) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:]bill output fail: log is too long, log_len=%zu",
                    line.size() + 1);
    return;
  }
  if (const int32_t result = send_to_logsvr(line, numbers); result != 0)
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:]bill output net fail: send to logsvr fail. ret=%d",
                    result);
  const auto relays = relays_.current();
  if (!relays) return;
  for (const Relay& relay : *relays) {
    if (relay.log_types.contains(numbers.log_type))
      relay_to_svr(relay.service_type, relay.proxy_type, line, numbers);
  }
}

int32_t CommBillOutput::send_to_logsvr(std::string_view line, const BillNumbers& numbers) {
  constexpr ServicesId kLogServer(2, 0);
  BillFramework* const framework = framework_;
  if (!framework) return 0;
  const auto proxy = proxy_.current();
  return framework->post(line, numbers, kLogServer, proxy ? *proxy : ServicesId());
}

int32_t CommBillOutput::relay_to_svr(uint16_t service_type, uint16_t proxy_type,
                                     std::string_view line, const BillNumbers& numbers) {
  BillFramework* const framework = framework_;
  return framework ? framework->post(line, numbers, {service_type, 0}, {proxy_type, 0}) : 0;
}
