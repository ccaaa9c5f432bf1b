// Traffic: the whole link with three connections to a backend of its own, for tests.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "commlib/qollib/net/select_reactor.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"
#include "derivuz/kyt_sdk/link/connection/connection_table.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/link/io_thread.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/eventually.h"
#include "testing/network/fixed_resolver.h"

namespace kyt_sdk_impl {

inline constexpr int kConnections = 3;

// The game has started the library, and hasn't released it yet.
struct Running {
  Running() { KytSdkFramework::set_init_succ(true); }
  ~Running() { KytSdkFramework::set_init_succ(false); }
};

class Traffic : public testing::Test {
 protected:
  // Starts the link. Before that, the test sets up backend_: what it answers, or that it isn't
  // there.
  void start(const char* business_proxy = "") {
    settings_->connect_config_.data_proxy_link_cnt_ = connections_;
    set_config(settings_);
    const ProxyDomains domains{"data.test", business_proxy, nullptr, nullptr};
    KytSdkEnvironmentControler::instance().set_customized_domain_and_network(domains, 1);
    KytSdkProxyAddresses::instance().update_all_proxy_ip_info();
    if (!QOL_Reactor::instance()) QOL_Reactor::instance(new QOL_Select_Reactor);
    KytSdkSelfSvcInfo::instance().set_game_id(KytSdkFramework::get_game_id());
    ASSERT_EQ(KytSdkBusMgr::instance().init(), 0);
    KytSdkEventHandlerMgr::instance().init_connect();
    ASSERT_EQ(KytSdkIOTask::instance().start_task(), 0);
  }

  ~Traffic() override {
    KytSdkIOTask::instance().finish();
    KytSdkEventHandlerMgr::instance().remove_all();  // its connections lead to this test's backend
    KytSdkBusMgr::instance().fini();
  }

  // Tries again until the pipe takes the frame.
  static void send(uint32_t uin, const std::string& body) {
    while (try_to_send(uin, body) == kSendPipeFull) std::this_thread::yield();
  }

  static int32_t try_to_send(uint32_t uin, const std::string& body,
                             uint32_t command = commands::kChannelData) {
    const FrameHeading heading{
        .command = command, .uin = uin, .receiver = {5500, 0}, .proxy = {kDataProxy, 0}};
    return KytSdkIOHelper::send_data(heading, body.data(), static_cast<uint32_t>(body.size()));
  }

  // Returns the body of the next frame from the backend, if there is one.
  std::optional<std::string> take() {
    AccountRecord account;
    int32_t result = 0;
    const Comm_App_Frame* const frame = KytSdkIOHelper::get_recv_appframe(
        buffer_.data(), static_cast<uint32_t>(buffer_.size()), &account, &result);
    if (!frame) return std::nullopt;
    return std::string(frame->appdata().begin(), frame->appdata().end());
  }

  // Waits for the next frame from the backend, and returns its body.
  std::string receive() {
    std::optional<std::string> body;
    eventually([&] { return (body = take()).has_value(); });
    return body.value_or("nothing came");
  }

  static bool all_connected() {
    return !KytSdkEventHandlerMgr::instance().is_some_handler_status_invalid(kDataProxy);
  }

  void echo() {
    backend_.answer(commands::kChannelData, [](const WireMessage& asked) {
      return asked.reply(commands::kDataForClient, asked.body).encode();
    });
  }

  // Sends a frame of this player. Returns the number of the connection on which the backend gets
  // it.
  int connection_of(uint32_t uin) {
    send(uin, "where?");
    return backend_.wait_for_messages(++messages_).back().connection;
  }

  static uint64_t counted(KytSdkStatId id, uint32_t sub_id = 0) {
    return KytSdkReporter::instance().value(id, 0, sub_id);
  }

  const std::shared_ptr<Config> settings_ = default_config();  // start() puts them in force
  int8_t connections_ = kConnections;
  StandInBackend backend_;
  const FixedResolver names_{{{"data.test", {backend_.ip()}}}};
  size_t messages_ = 0;  // how many connection_of() expects; a test adds what it sends itself
  std::vector<uint8_t> buffer_ = std::vector<uint8_t>(65536);
};

}  // namespace kyt_sdk_impl
