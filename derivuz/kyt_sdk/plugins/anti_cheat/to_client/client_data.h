// The way of the backend's data to a player's client.
//
//   backend ──▶ KytSdkProtoProcPlugin ──▶ forward_data_to_client() ──▶ channel plugin ──▶ game
//
// A mobile client gets the data as they are. A PC client usually gets them in pieces
// (pieces_for_pc.h). With the setting is_diff_down_proto_type_, it gets those of kMoreDataForClient
// whole: behind a dp head, or without one if is_dp_anti_data_merge_ is off.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "derivuz/kyt_sdk/framework/plugin/plugin.h"
#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"

namespace kyt_sdk_impl {

// Sends data this way. It keeps its buffers, so that no memory has to be allocated for a frame.
// Only one thread uses it.
class ClientDataRoad {
 public:
  // Returns 0, kBodyInvalid or kClientNotReached. The result is also 0 for data that aren't for a
  // client.
  int32_t forward_data_to_client(const Comm_App_Frame& frame, const AccountRecord& account);

 private:
  using Data = std::span<const uint8_t>;

  int32_t send_channel_proto_data(uint32_t command, const AccountRecord& account, Data data);
  int32_t send_pc_channel_proto_data(uint32_t command, const AccountRecord& account, Data data);
  int32_t send_pc_dp_proto_data(const AccountRecord& account, Data data);

  SendToSdk received_;
  uint8_t send_buffer_[0xFFFF];  // the longest data that the game can get
};

}  // namespace kyt_sdk_impl
