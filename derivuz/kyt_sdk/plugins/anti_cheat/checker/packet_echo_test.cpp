// What an integration checker gets back for its packets, and what it finds in the log.
#include "commlib/qollib/text/hex_text.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"
#include "derivuz/kyt_sdk/protocol/channel/client_packages.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/qos_log.ksb.h"
#include "testing/backend/packed_record.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

using namespace packets;

class PacketEcho : public AntiCheatRoad {};

const std::string kOne = package(7, "one");

constexpr Settings kEchoAll = [](Config& config) {
  config.access_test_config_.is_echo_anti_data_ = 1;
};

TEST_F(PacketEcho, GoesToTheIntegrationChecker) {
  const std::string request = package(0x01350001, u32(5));
  const std::string report = package(0x01350003, zeros(200));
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

// If the game uses the server API, the reply also tells its region and its distributor.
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

  EXPECT_EQ(send_up(pc_player(), request + zeros(3000)), 0);  // too long for a reply
  EXPECT_TRUE(at_client().empty());
  EXPECT_TRUE(at_backend().empty());
  KytSdkFramework::set_init_interface_version(0);
}

std::string echo_of(const std::string& bytes) {
  SdkDownEcho report;
  report.construct();
  report.echo_buf_len_ = static_cast<uint32_t>(bytes.size());
  std::ranges::copy(bytes, report.echo_buf_);
  return packed_record(report);
}

std::string mobile_echo_of(uint32_t checksum) {
  QosLogPkg report{};
  report.construct();
  report.head_.cmd_ = 17900340;
  QosLogUpBody& body = report.body_.qos_log_up_.body_;
  body.char_count_ = 1;
  body.int_count_ = 7;
  body.int_array_[6] = checksum;
  return packed_record(report);
}

TEST_F(PacketEcho, LeavesItsChecksumInTheLogAndAsManyBytesAsFitBesideIt) {
  const std::string bytes(3000, 'x');
  const std::string request = package(0x01350001, bytes);
  const struct {
    const char* what;
    AccountRecord player;
    std::string packet;
    std::string checksum;
    size_t shown;  // how many x
    Settings settings = nullptr;
  } kCases[] = {
      {"a request", pc_player(), request, "recv crc=" + std::to_string(checksum(request)), 1780},
      {"a report", pc_player(), package(0x01350003, echo_of(bytes)),
       "crc=" + std::to_string(checksum(bytes)), 1800},
      {"a mobile client's report", mobile_player(), mobile_echo_of(5), "recvd crc=5", 0, kEchoAll},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    const LogLines log(QOL_LIB::kLogInfo);
    configure(c.settings);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(send_up(c.player, c.packet), 0);
    const auto shows = [&](const std::string& line) {
      return line.find(c.checksum) != line.npos &&
             line.find(QOL_LIB::hex_text(bytes.data(), c.shown)) != line.npos;
    };
    EXPECT_EQ(std::ranges::count_if(log.lines(), shows), 2) << log.text();
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
