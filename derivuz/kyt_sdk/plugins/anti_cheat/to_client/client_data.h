// The road of the backend's data to a player's client.
//
//   backend ──▶ KytSdkProtoProcPlugin ──▶ forward_data_to_client() ──▶ channel plugin ──▶ game
//
// A mobile client gets the data as they are, a PC client in pieces or behind a dp head.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/framework/plugin/plugin.h"
#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"

namespace kyt_sdk_impl {

// Holds the buffers of the road, so that a frame allocates nothing. One thread uses it.
class ClientDataRoad {
 public:
  // 0, also for data that are for nobody; kBodyInvalid or kClientNotReached.
  int32_t forward_data_to_client(const Comm_App_Frame& frame, const AccountRecord& account);

 private:
  using Data = std::span<const uint8_t>;

  int32_t send_channel_proto_data(uint32_t command, const AccountRecord& account, Data data);
  int32_t send_pc_channel_proto_data(uint32_t command, const AccountRecord& account, Data data);
  int32_t send_pc_dp_proto_data(const AccountRecord& account, Data data);

  SendToSdk received_;
  uint8_t send_buffer_[0xFFFF];  // the game takes no more at once
};

}  // namespace kyt_sdk_impl
