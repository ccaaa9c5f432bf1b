// KytSdkSelfSvcInfo: who the SDK is in the heads of its frames.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>

#include "commlib/qollib/non_copyable.h"

namespace kyt_sdk_impl {

class KytSdkSelfSvcInfo : public QOL_NON_Copyable {
 public:
  static constexpr uint32_t kLightAppId = 906;
  static constexpr uint16_t kServiceType = 5043;
  static constexpr uint32_t kServiceId = 0xFFFFFFFF;

  static KytSdkSelfSvcInfo& instance();

  // 0 until the link starts. The frames keep it when a hot update changes the SDK's game id.
  uint32_t game_id() const { return game_id_.load(std::memory_order_relaxed); }
  void set_game_id(uint32_t game_id) { game_id_ = game_id; }

  // An IPv4 address of this host in host order, or 0. At first a guess; who connects to
  // the backend knows better and sets it.
  uint32_t local_ip() const { return local_ip_.load(std::memory_order_relaxed); }
  void set_local_ip(uint32_t address) { local_ip_ = address; }
  std::string local_ip_text() const;

 private:
  KytSdkSelfSvcInfo();

  std::atomic<uint32_t> game_id_{0};
  std::atomic<uint32_t> local_ip_{0};
};

// Tells the questions to the backend apart. The numbers go on from the time of the start, since
// the last run's answers may still come.
uint32_t next_echo_id();

}  // namespace kyt_sdk_impl
