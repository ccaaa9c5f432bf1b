// FrameMonitor: whom the frame codec asks whether a frame is dumped to the log on its way, and
// whom it tells of failures. A server installs its own. Until then, and so inside a game,
// nothing is monitored and nothing is counted.
#pragma once

#include <atomic>
#include <cstdint>

class FrameMonitor {
 public:
  enum class Failure { kEncode, kDecode, kRouteInfo };

  // Null while there is none.
  static FrameMonitor* installed() { return installed_.load(std::memory_order_acquire); }

  // The monitor must stay alive for as long as a thread may be in the codec.
  static void install(FrameMonitor* monitor) { installed_ = monitor; }

  // Any thread that encodes or decodes calls these.
  virtual bool is_monitor_uin(uint32_t uin) const = 0;
  virtual bool is_monitor_cmd(uint32_t command) const = 0;
  virtual void count_failure(Failure failure, uint32_t command) = 0;

 protected:
  ~FrameMonitor() = default;

 private:
  static inline std::atomic<FrameMonitor*> installed_{nullptr};
};
