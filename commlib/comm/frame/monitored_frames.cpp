#include "commlib/comm/frame/monitored_frames.h"

#include <utility>

Comm_Svrd_Config& Comm_Svrd_Config::instance() {
  static auto* config = new Comm_Svrd_Config();  // outlives every thread that encodes
  return *config;
}

void Comm_Svrd_Config::set_monitored(std::set<uint32_t> uins, std::set<uint32_t> commands) {
  const std::lock_guard guard(mutex_);
  uins_ = std::move(uins);
  commands_ = std::move(commands);
  any_ = !uins_.empty() || !commands_.empty();
}

bool Comm_Svrd_Config::contains(const std::set<uint32_t>& numbers, uint32_t number) const {
  if (!any_.load(std::memory_order_relaxed)) return false;
  const std::lock_guard guard(mutex_);
  return numbers.contains(number);
}
