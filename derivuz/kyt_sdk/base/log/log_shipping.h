// How log lines and bills get to the backend's log service. The link installs a shipper:
//
//   constexpr LogShipper kShipper = {.is_ready = data_proxy_is_normal, .ship = send_line};
//   set_log_shipper(&kShipper);
//
// Without a shipper, lines stay in the local log.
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
  // Whether the log's lines may be shipped now. For bills, this isn't asked.
  bool (*is_ready)();

  // Ships a line, on the thread that logs. What it logs itself isn't shipped. Returns 0 for
  // success.
  int32_t (*ship)(const ShippedLine& line);
};

// The shipper must never be destroyed, since another thread may be using it. Null removes it.
void set_log_shipper(const LogShipper* shipper);

// Ships a line. Returns what the shipper returns, or -1 if there is none.
int32_t ship_line(const ShippedLine& line);

// Ships a line of the log, if there is a shipper and it is ready.
void ship_log_line(uint32_t level, uint32_t time, std::string_view text);

}  // namespace kyt_sdk_impl
