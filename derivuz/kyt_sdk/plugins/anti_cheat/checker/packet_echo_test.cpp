// What an integration checker gets back for the packets of its client.
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"

namespace kyt_sdk_impl {
namespace {

using namespace packets;

class PacketEcho : public AntiCheatRoad {};

const std::string kOne = package(7, "one");

TEST_F(PacketEcho, GoesToTheIntegrationChecker) {
  const std::string request = package(0x01350001, u32(5));
  const std::string report = package(0x01350003, zeros(200));
  constexpr Settings kEchoAll = [](Config& config) {
    config.access_test_config_.is_echo_anti_data_ = 1;
  };
  const struct {
    const char* what;
    AccountRecord player;
    std::string packet;
    Packets echoed;
    Packets sent;
    Settings settings = nullptr;
  } kCases[] = {
      {"a mobile client asks", mobile_player(), request, {request}, {channel(request)}},
      {"a PC client asks", pc_player(), request, {request}, {}},
      {"a PC client reports", pc_player(), report, {}, {}},
      {"all is echoed to mobile clients", mobile_player(), kOne, {kOne}, {channel(kOne)}, kEchoAll},
      {"but not to PC clients", pc_player(), kOne, {}, {channel(kOne)}, kEchoAll},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    configure(c.settings);
    EXPECT_EQ(send_up(c.player, c.packet), 0);
    EXPECT_EQ(at_client(), c.echoed);
    EXPECT_EQ(sent_to_backend(), c.sent);
  }
}

// A game that came in through the server API answers with what it knows of itself.
TEST_F(PacketEcho, TellsWhereTheServerRuns) {
  KytSdkFramework::set_init_interface_version(14);
  KytSdkFramework::set_deployment({.region = 101, .distributor = 1000});
  const std::string request = package(0x01350001, u32(5));
  EXPECT_EQ(send_up(pc_player(), request), 0);
  const std::string reply = at_client().at(0);
  const std::string told = u32(101) + u32(1000) + u32(24) + request;
  EXPECT_EQ(reply.substr(0, 10),
            u32(1) + u16(static_cast<uint16_t>(reply.size())) + u32(0x01350002));
  EXPECT_EQ(reply.substr(reply.size() - told.size()), told);

  EXPECT_EQ(send_up(pc_player(), request + zeros(3000)), 0);  // too long to be told back
  EXPECT_TRUE(at_client().empty());
  EXPECT_TRUE(at_backend().empty());
  KytSdkFramework::set_init_interface_version(0);
}

}  // namespace
}  // namespace kyt_sdk_impl
