// KytSdkSelfSvcInfo: what the library calls itself in the heads of its frames.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>

#include "commlib/qollib/non_copyable.h"

namespace kyt_sdk_impl {

class KytSdkSelfSvcInfo : public QOL_NON_Copyable {
 public:
  static constexpr uint32_t kLightAppId = 906;  // for light heads (link/frame/light_frame.h)
  static constexpr uint16_t kServiceType = 5043;
  static constexpr uint32_t kServiceId = 0xFFFFFFFF;

  static KytSdkSelfSvcInfo& instance();

  // The game id of the start, or 0 until the link starts. Frames carry it unless their sender gives
  // another one. A hot update (settings/local_config.h) changes KytSdkFramework::get_game_id(), but
  // not this id.
  uint32_t game_id() const { return game_id_.load(std::memory_order_relaxed); }
  void set_game_id(uint32_t game_id) { game_id_ = game_id; }

  // An IPv4 address of this machine in host order, or 0 if none is known. At first it is one of the
  // machine's addresses. The configuration thread sets the one that its connection to the backend
  // has.
  uint32_t local_ip() const { return local_ip_.load(std::memory_order_relaxed); }
  void set_local_ip(uint32_t address) { local_ip_ = address; }
  std::string local_ip_text() const;

 private:
  KytSdkSelfSvcInfo();

  std::atomic<uint32_t> game_id_{0};
  std::atomic<uint32_t> local_ip_{0};
};

// Returns a number that no earlier question to the backend had, so that each answer can be told
// from the others. The numbers begin with the time of the start: an answer to the game's last run
// may still come.
uint32_t next_echo_id();

}  // namespace kyt_sdk_impl
