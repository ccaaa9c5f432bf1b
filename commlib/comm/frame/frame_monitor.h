// FrameMonitor decides which frames are written to the log when they are encoded or decoded, and
// counts the failures. A server installs its own. Without a monitor, as in a game, only frames with
// the option DESC_MONITOR_TRACK are written to the log, and no failure is counted.
#pragma once

#include <atomic>
#include <cstdint>

class FrameMonitor {
 public:
  enum class Failure { kEncode, kDecode, kRouteInfo };

  // Returns the monitor, or null if there is none.
  static FrameMonitor* installed() { return installed_.load(std::memory_order_acquire); }

  // The monitor must stay alive for as long as a thread may be in the codec.
  static void install(FrameMonitor* monitor) { installed_ = monitor; }

  // Every thread that encodes or decodes frames calls these.
  virtual bool is_monitor_uin(uint32_t uin) const = 0;
  virtual bool is_monitor_cmd(uint32_t command) const = 0;
  virtual void count_failure(Failure failure, uint32_t command) = 0;

 protected:
  ~FrameMonitor() = default;

 private:
  static inline std::atomic<FrameMonitor*> installed_{nullptr};
};
