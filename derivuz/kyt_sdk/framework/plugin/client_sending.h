// How the library sends data to a game's client: through the channel plugin, or straight
// through the game's callback. Both run on the caller's thread.
#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// What the game's callback is given.
struct __attribute__((packed)) ClientData {
  uint32_t business_type_;
  AccountRecord account_;
  const void* data_;
  uint16_t length_;
};

// The channel plugin's message to the same end.
struct __attribute__((packed)) SendToClientMsg {
  static constexpr uint32_t kId = 2;
  uint32_t message_id_ = kId;
  ClientData data_;
};

namespace KytSdkCommSvc {

// 0, kNoChannelPlugin or kChannelPluginFailed.
int32_t send_data_to_client(uint32_t business_type, const AccountRecord& account, const void* data,
                            uint16_t length);

// 0, or what the game's callback gives.
int32_t send_data_to_client_directly(uint32_t business_type, const AccountRecord& account,
                                     const void* data, uint16_t length);

// The game's callback lies above the framework: whoever holds it tells it here, once.
void set_client_callback(int32_t (*send_anti_data_to_client)(ClientData* data));

}  // namespace KytSdkCommSvc
}  // namespace kyt_sdk_impl
