// The way that lines take to the backend's log service. The link installs it:
//
//   constexpr LogShipper kShipper = {.is_ready = data_proxy_is_normal, .ship = send_line};
//   set_log_shipper(&kShipper);
//
// Without one, lines stay in the local log.
#pragma once

#include <cstdint>
#include <string_view>

namespace kyt_sdk_impl {

enum class ShippedKind : uint32_t { kLog = 1, kBill = 2 };

struct ShippedLine {
  ShippedKind kind;
  uint32_t level;         // 0 for a bill
  uint32_t time;          // seconds since 1970
  std::string_view text;  // without the end of the line
};

struct LogShipper {
  // Log lines are only shipped while this is so.
  bool (*is_ready)();

  // Called on the thread that logs; lines logged in here are not shipped. 0 when it is done.
  int32_t (*ship)(const ShippedLine& line);
};

// It must live for good, since another thread may be using it. Null removes it.
void set_log_shipper(const LogShipper* shipper);

// Ships a line now. -1 without a shipper.
int32_t ship_line(const ShippedLine& line);

// The same for a line of the log, unless the way is blocked.
void ship_log_line(uint32_t level, uint32_t time, std::string_view text);

}  // namespace kyt_sdk_impl
