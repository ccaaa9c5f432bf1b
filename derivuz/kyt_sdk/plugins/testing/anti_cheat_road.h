// AntiCheatRoad: a fixture with a game on one side of the plugins and a backend on the other.
// Everything between them is the library's real code, except for the sockets.
//
//   EXPECT_EQ(send_up(mobile_player(), packet), 0);
//   EXPECT_EQ(at_backend().at(0).command, commands::kChannelData);
//
//   send_down({.command = commands::kDataForClient, .body = ..., .player = ...});
//   EXPECT_EQ(at_client(), (Packets{"hello"}));
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <cstring>
#include <fstream>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"
#include "derivuz/kyt_sdk/framework/proc/server_msg_handler.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/link/testing/receive_message.h"
#include "derivuz/kyt_sdk/link/testing/sent_messages.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/proto_proc_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/user_control_plugin.h"
#include "derivuz/kyt_sdk/plugins/testing/packets.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"

namespace kyt_sdk_impl {

using Packets = std::vector<std::string>;
using Settings = void (*)(Config& config);

class AntiCheatRoad : public testing::Test {
 protected:
  AntiCheatRoad() {
    std::ofstream keys(root_.path() + "/kytsdk_keys.txt");
    for (size_t id = 0; id < packets::kKeys.size(); ++id)
      keys << "packet" << id << " " << packets::kKeys[id] << "\n";
    keys.close();

    clock_.set_wall(std::chrono::seconds(kNow));

    IKytSdkPlugin* const plugins[] = {&KytSdkChannelPlugin::instance(),
                                      &KytSdkUserControlPlugin::instance(),
                                      &KytSdkProtoProcPlugin::instance()};
    KytSdkPluginMgr::instance().finish();  // removes the plugins of earlier tests
    for (IKytSdkPlugin* plugin : plugins) KytSdkPluginMgr::instance().register_plugin(plugin);
    KytSdkCommSvc::set_client_callback(take_for_client, true);
    received_by_client().clear();
    game_answer = 0;
    on_game_called = nullptr;
    EXPECT_EQ(KytSdkBusMgr::instance().init(), 0);
    activate(KytSdkPluginId::kChannel,
             [](void* data) { return take_for_client(static_cast<ClientData*>(data)); });
    activate(KytSdkPluginId::kProtoProc, nullptr);
  }

  ~AntiCheatRoad() override {
    KytSdkProtoProcPlugin::instance().finish();
    KytSdkPluginMgr::instance().finish();
    KytSdkBusMgr::instance().fini();
    set_config(default_config());
  }

  static void activate(KytSdkPluginId id, IKytSdkPlugin::Callback callback) {
    EXPECT_EQ(
        KytSdkPluginMgr::instance().activate_plugin(static_cast<uint32_t>(id), callback, nullptr),
        0);
  }

  static void configure(Settings change) {
    const auto config = default_config();
    if (change) change(*config);
    set_config(config);
  }

  static AccountRecord player(uint16_t plat_id) {
    AccountRecord account;
    account.construct();
    strcpy(account.account_id_.account_, "Ann");
    account.plat_id_ = plat_id;
    account.world_id_ = 0x10002;
    account.channel_id_ = 0x10003;
    return account;
  }
  static AccountRecord mobile_player() { return player(1); }
  static AccountRecord pc_player() { return player(2); }

  // The packet gets memory of exactly its length, so that a sanitiser sees who reads behind its
  // end.
  static int32_t send_up(const AccountRecord& account, const std::string& packet) {
    const auto bytes = std::make_unique<uint8_t[]>(packet.size());
    memcpy(bytes.get(), packet.data(), packet.size());
    AntiDataMsg message = {
        .account = &account, .data = bytes.get(), .data_len = static_cast<uint32_t>(packet.size())};
    return KytSdkProtoProcPlugin::instance().on_client_msg(&message);
  }

  // Returns the messages that have reached the backend since the last call.
  static std::vector<WireMessage> at_backend() { return take_sent_messages(); }

  // Returns the same messages as texts: each one's command, and the client's bytes in it.
  static Packets sent_to_backend() {
    Packets sent;
    for (const WireMessage& message : at_backend())
      sent.push_back(std::to_string(message.command) + " " + message.body.substr(20));
    return sent;
  }

  // Returns the text that sent_to_backend() has for a package of the game's channel. An empty
  // transfer head stands in front of the package.
  static std::string channel(const std::string& package) {
    return "313030 " + packets::zeros(20) + package;
  }

  static void send_down(const WireMessage& message) {
    receive_message(message);
    EXPECT_EQ(KytSdkServerMsgHandler::instance().proc_received_server_msg(), 0);
  }

  // Returns what the game has got for its clients since the last call.
  static Packets at_client() { return std::exchange(received_by_client(), {}); }

  static inline int32_t game_answer = 0;  // the result of the game's callbacks
  static inline std::function<void()> on_game_called;

  static constexpr uint32_t kNow = 1700000000;  // seconds since 1970

  const TempRoot root_;
  HandMovedClock clock_;

 private:
  static Packets& received_by_client() {
    static Packets packets;
    return packets;
  }

  static int32_t take_for_client(ClientData* data) {
    received_by_client().emplace_back(static_cast<const char*>(data->data_), size_t{data->length_});
    if (on_game_called) on_game_called();
    return game_answer;
  }
};

}  // namespace kyt_sdk_impl
