#include "derivuz/kyt_sdk/base/log/log_shipping.h"

#include <atomic>

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {
namespace {

std::atomic<const LogShipper*> installed{nullptr};

}  // namespace

void set_log_shipper(const LogShipper* shipper) {
  installed.store(shipper, std::memory_order_release);
}

int32_t ship_line(const ShippedLine& line) {
  const LogShipper* shipper = installed.load(std::memory_order_acquire);
  if (!shipper) return -1;
  const LocalLogScope local;  // see log.h
  return shipper->ship(line);
}

void ship_log_line(uint32_t level, uint32_t time, std::string_view text) {
  const LogShipper* shipper = installed.load(std::memory_order_acquire);
  const LocalLogScope local;
  if (!shipper || !shipper->is_ready()) return;
  ship_line({ShippedKind::kLog, level, time, text});
}

}  // namespace kyt_sdk_impl
