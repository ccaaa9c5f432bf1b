// CommBillOutput writes the lines of bills to a local file, to the log server, and to other
// services that get a copy (the relays). A filter can leave some bills out.
//
//   class Bills : public CommBillOutput {
//     int32_t send_to_logsvr(std::string_view line, const BillNumbers&) override { ... }
//   };
//   bills.init(CommBillOutput::kToFile | CommBillOutput::kToLogServer, {.base_path = "bill"});
//   CommBillRecord(bills).set_text("hello").flush();
//
// A server needs no class of its own: it sets a BillFramework, which sends the lines.
//
// Any thread may change the settings, except for the framework. Any thread may write lines, too, if
// send_to_logsvr() and the framework can be called on any thread.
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

// The numbers of a bill that decide where its line goes, and under what it is counted.
struct BillNumbers {
  uint32_t uin = 0;
  uint32_t log_type = 0;
  uint32_t game_id = 0;
};

struct BillFilter {
  std::set<uint32_t> dropped_types{};
  std::set<uint32_t> unfiled_types{};  // the log server still gets these

  // The bills of some players are never left out: those whose uin, divided by the modulus, leaves a
  // remainder of `highest_remainder` or less. With the modulus 0 there are no such players.
  uint32_t uin_modulus = 0;
  uint32_t highest_remainder = 0;

  // Returns the outputs that leave this type out, as a sum of CommBillOutput::Output.
  uint32_t outputs_that_drop(uint32_t log_type) const;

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

  static CommBillOutput& instance();  // for the bills of a server

  virtual ~CommBillOutput() = default;

  // Returns 0, kNoFileName, or -1 if file.division has an unknown value. After kNoFileName nothing
  // has changed; after -1 only the output type has. The file is created with its first line. With a
  // `flush_interval`, a thread writes the lines to the file that often. You may call init() again
  // to change the file. The old one then takes the bills until the new one can be written.
  int32_t init(uint32_t output_type, const QOL_LIB::LogFileOptions& file,
               std::chrono::microseconds flush_interval = {});

  // Writes the lines that still wait for the file. From then on, bills are ignored.
  void finalize();

  // The framework counts and sends the lines, and they have the time of Comm_Time_Cache. Call this
  // only while no other thread writes bills: nothing else keeps a thread from using the old
  // framework.
  void set_framework(BillFramework* framework) { framework_ = framework; }

  // `outputs` is a sum of Output. With 0, bills are ignored.
  void set_output_type(uint32_t outputs) { output_type_ = outputs & (kToLogServer | kToFile); }
  uint32_t output_type() const { return output_type_.load(std::memory_order_relaxed); }

  void set_filter(BillFilter filter);
  void set_relay_svr_list(std::span<const BillRelaySvrInfo> relays);
  void set_bill_proxy(ServicesId proxy);  // on the way to the log server
  void set_keep_file_count(uint32_t count) { file_.set_keep_file_count(count); }

  // Writes a finished line, which must end with a newline. The filter isn't asked. A line of more
  // than kLongestLine bytes goes only to the file.
  void output_raw_line(std::string_view line, const BillNumbers& numbers = {}) {
    output_line(line, numbers, output_type());
  }

 protected:
  // Both send the line through the framework. Without a framework, they do nothing and return 0.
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
