// PollingGame: a fixture with a game that uses the core object of the server API. Behind the object
// is an AntiCheatRoad, with its backend for tests.
//
//   play([&] {
//     EXPECT_EQ(send(kAnn, packet), 0);
//     EXPECT_EQ(fetch(), (Packets{"an answer"}));
//   });
//
// play() runs its body in a process of its own, since the first callback for packets stays until
// the process ends.
#pragma once

#include <memory>
#include <span>
#include <string>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"
#include "include/kyt_sdk/server_api.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {

class PollingGame : public AntiCheatRoad {
 protected:
  template <class Body>
  void play(Body body) {
    in_fresh_process([&] {
      start_library();
      core_ = __yuf_sdk_server_get_anti_cheat_core_object();
      body();
    });
  }

  static void start_library() {
    KytSdkFramework::set_init_succ(true);
    KytSdkFramework::set_game_id(1234);
  }

  static YufSdkServerPacket packet_of(const YufSdkAccount& player, const std::string& bytes) {
    YufSdkServerPacket packet = {player, static_cast<uint32_t>(bytes.size()), {}};
    bytes.copy(reinterpret_cast<char*>(packet.packet), sizeof(packet.packet));
    return packet;
  }

  int32_t send(const YufSdkAccount& player, const std::string& bytes) {
    const YufSdkServerPacket packet = packet_of(player, bytes);
    return core_->on_packet_received(&packet);
  }

  // Calls get_packet() once, and returns the packets' bytes. Their players are in the list.
  Packets fetch() { return fetch(list_.get()); }
  Packets fetch(YufSdkServerPacketList* list) const {
    EXPECT_EQ(core_->get_packet(list), 0);
    Packets packets;
    for (const YufSdkServerPacket& packet : std::span(list->packets, list->packet_cnt))
      packets.emplace_back(packet.packet, packet.packet + packet.packet_len);
    return packets;
  }

  const YufSdkServerAntiCheatCore* core_ = nullptr;
  const std::unique_ptr<YufSdkServerPacketList> list_ = std::make_unique<YufSdkServerPacketList>();
};

}  // namespace kyt_sdk_impl
