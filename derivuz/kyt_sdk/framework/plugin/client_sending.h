// How the library sends data to a player's client: the game's callback gets the data and passes it
// on. The game's own code is called only in the passes of the proc loop.
#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

namespace kyt_sdk_impl {

// Data for a player's client. interface/ turns this record into the one that the game's callback
// gets.
struct __attribute__((packed)) ClientData {
  uint32_t business_type_;  // only logged; the library always sets 0
  AccountRecord account_;
  const void* data_;
  uint16_t length_;
};

// A message that brings these data to the channel plugin.
struct __attribute__((packed)) SendToClientMsg {
  static constexpr uint32_t kId = 2;  // the plugin refuses messages with another id
  uint32_t message_id_ = kId;
  ClientData data_;
};

namespace KytSdkCommSvc {

// For data from the backend, in a pass: the data go through the channel plugin, and the callback
// runs during this call. Returns 0, kNoChannelPlugin or kChannelPluginFailed.
int32_t send_data_to_client(uint32_t business_type, const AccountRecord& account, const void* data,
                            uint16_t length);

// For what the library itself tells a client, such as that the backend can't be reached. The
// statistics of the channel plugin don't count it. Any thread may call this, also while the game
// holds a lock that its callback takes: the data wait for the next pass. Returns 0, 3 if there is
// no callback, or 4 if there is no memory or a MiB waits already.
int32_t send_data_to_client_directly(uint32_t business_type, const AccountRecord& account,
                                     const void* data, uint16_t length);

// For the pass: gives the callback the oldest data that wait. Returns false if there are none.
bool send_waiting_data();

// Sets the function that calls the game back. It is a part of interface/, which sets it once: the
// framework can't call interface/ by itself. With `at_once`, send_data_to_client_directly() calls
// it, and returns its answer. It must then take no lock of the game.
void set_client_callback(int32_t (*send_anti_data_to_client)(ClientData* data), bool at_once);

}  // namespace KytSdkCommSvc
}  // namespace kyt_sdk_impl
