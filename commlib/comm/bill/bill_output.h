// CommBillOutput: where the lines of bills go: to a local file, to the log server and to the
// services that relays name, as far as the filter lets them.
//
//   class Bills : public CommBillOutput {
//     int32_t send_to_logsvr(std::string_view line, const BillNumbers&) override { ... }
//   };
//   bills.init(CommBillOutput::kToFile | CommBillOutput::kToLogServer, {.base_path = "bill"});
//   CommBillRecord(bills).set_text("hello").flush();
//
// A server needs no class of its own: it sets its framework, whose bus carries the lines.
// Any thread may write, as far as their carrier allows it, and change the settings.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <set>
#include <span>
#include <string_view>
#include <vector>

#include "commlib/comm/services_id.h"
#include "commlib/comm/time_cache.h"
#include "commlib/qollib/log/log_output.h"
#include "commlib/qollib/thread/snapshot.h"

struct BillRelaySvrInfo;

// What a line is counted and routed by.
struct BillNumbers {
  uint32_t uin = 0;
  uint32_t log_type = 0;
  uint32_t game_id = 0;
};

struct BillFilter {
  std::set<uint32_t> dropped_types{};
  std::set<uint32_t> unfiled_types{};  // the log server still gets these

  // A sample of the players keeps all its bills. Modulus 0: nobody does.
  uint32_t uin_modulus = 0;
  uint32_t highest_remainder = 0;

  uint32_t outputs_without(uint32_t log_type) const;  // a sum of CommBillOutput::Output
  bool samples(uint32_t uin) const {
    return uin_modulus != 0 && uin % uin_modulus <= highest_remainder;
  }
};

// What a server's framework does for its bills.
class BillFramework {
 public:
  virtual ~BillFramework() = default;
  virtual void count(const BillNumbers& numbers) = 0;
  virtual int32_t post(std::string_view line, const BillNumbers& numbers, ServicesId receiver,
                       ServicesId proxy) = 0;
};

class CommBillOutput : public QOL_NON_Copyable {
 public:
  enum Output : uint32_t { kToLogServer = 1, kToFile = 2 };

  static constexpr size_t kLongestLine = 62464;

  static CommBillOutput& instance();  // a server's

  virtual ~CommBillOutput() = default;

  // 0, kNoFileName, or -1 for a division that doesn't exist, which costs only the file. That is
  // made with its first line; with an interval, a thread writes it that often. May be repeated.
  int32_t init(uint32_t output_type, const QOL_LIB::LogFileOptions& file,
               std::chrono::microseconds flush_interval = {});

  // Writes what waits. Nobody wants bills from then on.
  void finalize();

  // With a framework, which must live until another or none is set, lines are counted and posted
  // there, and bear the time of Comm_Time_Cache.
  void set_framework(BillFramework* framework) { framework_ = framework; }

  // A sum of Output; with 0, nobody wants bills.
  void set_output_type(uint32_t outputs) { output_type_ = outputs & (kToLogServer | kToFile); }
  uint32_t output_type() const { return output_type_.load(std::memory_order_relaxed); }

  void set_filter(BillFilter filter);
  void set_relay_svr_list(std::span<const BillRelaySvrInfo> relays);
  void set_bill_proxy(ServicesId proxy);  // on the way to the log server
  void set_keep_file_count(uint32_t count) { file_.set_keep_file_count(count); }

  // A finished line with its end, past the filter. One that is too long is only filed.
  void output_raw_line(std::string_view line, const BillNumbers& numbers = {}) {
    output_line(line, numbers, output_type());
  }

 protected:
  // Both post the line through the framework; without one they send nothing and give 0.
  virtual int32_t send_to_logsvr(std::string_view line, const BillNumbers& numbers);
  virtual int32_t relay_to_svr(uint16_t service_type, uint16_t proxy_type, std::string_view line,
                               const BillNumbers& numbers);

 private:
  friend class CommBillRecord;

  struct Relay {
    uint16_t proxy_type;
    uint16_t service_type;
    std::set<uint32_t> log_types;
  };

  const QOL_LIB::Snapshot<BillFilter>& filter() const { return filter_; }
  Comm_Time_Cache::Text time_text() const;
  void output_line(std::string_view line, const BillNumbers& numbers, uint32_t outputs);
  void send_line(std::string_view line, const BillNumbers& numbers);

  std::atomic<uint32_t> output_type_{0};
  std::atomic<BillFramework*> framework_{nullptr};
  QOL_LIB::Snapshot<BillFilter> filter_;
  QOL_LIB::Snapshot<std::vector<Relay>> relays_;
  QOL_LIB::Snapshot<ServicesId> proxy_;
  QOL_LogTrace_Basic file_;
};
