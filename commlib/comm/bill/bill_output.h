// CommBillOutput: where the lines of bills go: to a local file, to the log server, or both.
//
//   class Bills : public CommBillOutput {
//     int32_t send_to_logsvr(std::string_view line) override { ... }
//   };
//   bills.init(CommBillOutput::kToFile | CommBillOutput::kToLogServer, {.base_path = "bill"});
//   CommBillRecord(bills).set_text("hello").flush();
//
// Any thread may write, and change the settings.
#pragma once

#include <atomic>
#include <cstdint>
#include <string_view>

#include "commlib/qollib/log/log_output.h"

class CommBillOutput : public QOL_NON_Copyable {
 public:
  enum Output : uint32_t { kToLogServer = 1, kToFile = 2 };

  static constexpr size_t kLongestLine = 62464;

  virtual ~CommBillOutput() = default;

  // 0, 5026 without a file name, or -1 for a division that doesn't exist. The file is made
  // with its first line. May be repeated.
  int32_t init(uint32_t output_type, const QOL_LIB::LogFileOptions& file);

  // A sum of Output; with 0, nobody wants bills.
  void set_output_type(uint32_t output_type) { output_type_ = output_type; }
  uint32_t output_type() const { return output_type_.load(std::memory_order_relaxed); }

  // A finished line with its end. What is too long is cut.
  void output_raw_line(std::string_view line);

 protected:
  // Sends the line on; any result but 0 is logged.
  virtual int32_t send_to_logsvr(std::string_view line) = 0;

 private:
  std::atomic<uint32_t> output_type_{0};
  QOL_LogTrace_Basic file_;
};
