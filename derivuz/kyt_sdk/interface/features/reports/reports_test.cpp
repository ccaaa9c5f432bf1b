// What a game reports, as the backend gets it: events, sessions and data of its own.
#include "commlib/qollib/hash/crc.h"
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/interface/features/reports/data_transfer.h"
#include "derivuz/kyt_sdk/interface/features/reports/event_log.h"
#include "derivuz/kyt_sdk/interface/features/reports/game_session.h"
#include "derivuz/kyt_sdk/interface/features/testing/feature_road.h"
#include "derivuz/kyt_sdk/protocol/service/event_log.ksb.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

using namespace std::string_literals;

// The counters of events are kept by this number, so the tests can look up an event by its name.
uint16_t crc_of(const std::string& name) { return QOL_LIB::crc16(0, name.data(), name.size()); }

FEATURE_TEST(EventLog, SendsNameAndLineIfTheyFit) {
  const auto send = kyt_sdk_get_wlax_interf(nullptr)->send_wlax;
  const struct {
    const char* what;
    std::string name, line;
    int32_t result;
  } kCases[] = {
      {"the longest", std::string(64, 'n'), std::string(64511, 'l'), 0},
      {"a short one after it", "trade", "trade|ann|bob", 0},
      {"empty texts", "", "", 0},
      {"a name too long", std::string(65, 'n'), "l", 1},
      {"a line too long", "n", std::string(64512, 'l'), 1},
  };
  // The short event follows the longest on purpose: bytes left over from the long line would show
  // up in its record.
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    const WlaxEventInfo event = {kAnn, c.name.c_str(), c.line.c_str(), nullptr};
    ASSERT_EQ(send(&event), c.result);
    // Refused events have nothing to compare. That none of them was sent is checked once, at the
    // end of the test.
    if (c.result != 0) continue;
    const WireMessage message = sent();
    EXPECT_EQ(way_of(message), "90005 to 5500 through 20039");
    EXPECT_EQ(message.player, kAnnOnWire) << "as the game gave it";
    EXPECT_TRUE(message.body.ends_with(std::string(32, '\0'))) << "the record's reserved member";
    const auto record = unpacked_record<WlaxLogRecord>(message.body);
    EXPECT_EQ(record.log_name_, c.name);
    EXPECT_EQ(record.log_buf_, c.line);
    EXPECT_EQ(counted(KytSdkStatId::kEventsSent, crc_of(c.name)), 1u);
  }
  for (const WlaxEventInfo& event :
       {WlaxEventInfo{kAnn, nullptr, "l", nullptr}, WlaxEventInfo{kAnn, "n", nullptr, nullptr}})
    EXPECT_EQ(send(&event), 1);
  EXPECT_EQ(send(nullptr), 1);
  EXPECT_TRUE(nothing_sent());
}

FEATURE_TEST(EventLog, CutsTheTextsOfTheServerApi) {
  // Activates the plugin directly, without the getter, as the server API does.
  ASSERT_EQ(kyt_sdk_wlax_init(), 0);
  const AccountRecord ann = KytSdkAccountAdapter::from_public(kAnn);
  const std::string name(80, 'n');
  // Both texts exceed their limits, 80 characters against 64 and 70000 against 64511, yet the
  // result is 0.
  EXPECT_EQ(report_game_event(ann, name, std::string(70000, 'l')), 0);
  const WireMessage message = sent();
  EXPECT_EQ(way_of(message), "90009 to 5500 through 20039");
  const auto record = unpacked_record<WlaxLogRecord>(message.body);
  EXPECT_EQ(strlen(record.log_name_), 64u);
  EXPECT_EQ(strlen(record.log_buf_), 64511u);
  EXPECT_EQ(counted(KytSdkStatId::kEventsSent, crc_of(name)), 1u) << "by the whole name";

  break_link();
  // Unlike a text that is too long, a broken link is an error, counted under the same whole name.
  EXPECT_EQ(report_game_event(ann, name, "l"), 3);
  EXPECT_EQ(counted(KytSdkStatId::kEventsNotSent, crc_of(name)), 1u);
}

FEATURE_TEST(EventLog, AllocatesNothingOnceWarm) {
  const auto send = kyt_sdk_get_wlax_interf(nullptr)->send_wlax;
  const std::string line(200, 'l');
  const WlaxEventInfo event = {kAnn, "trade", line.c_str(), nullptr};
  // The first event may allocate. The line and the event are built before the count, so only the
  // second send is measured.
  ASSERT_EQ(send(&event), 0);
  const int before = allocations();
  ASSERT_EQ(send(&event), 0);
  EXPECT_EQ(allocations(), before);
}

FEATURE_TEST(GameSession, TravelsWithoutChangingTheGamesRecord) {
  const auto send = yuf_sdk_get_game_session_interf()->report_session;
  GameSessionInfo report = {kAnn, {}, 1024, {}, {}, {}};
  report.trigger_type = 0x10003;  // on the wire, this member has only 16 bits
  // The arrays here are filled to the end, without a NUL, to show what the library does at their
  // limits: the account travels with all 64 characters, the address with 63 and a NUL.
  memset(report.account.account_, 'a', sizeof(report.account.account_));
  memset(report.client_ip, '1', sizeof(report.client_ip));
  memset(report.session, 's', sizeof(report.session));
  memset(report.reserved, 'r', sizeof(report.reserved));
  // Shows that the library leaves the game's record alone, and serves as a valid report for the
  // last check, when `report` has a wrong length.
  const GameSessionInfo before = report;
  ASSERT_EQ(send(&report), 0);
  EXPECT_EQ(memcmp(&report, &before, sizeof(report)), 0);

  const WireMessage message = sent();
  EXPECT_EQ(way_of(message), "4320002 to 5500 through 20039");
  EXPECT_EQ(message.player->account, std::string(64, 'a'));
  // The numbers are big-endian. 0x40 is 64, the 63 characters of the address and the NUL; 0x0400
  // is the session's 1024 bytes; \0\3 is what 16 bits keep of 0x10003.
  EXPECT_EQ(message.body,
            // The channel 0, the lower 16 bits of the world's id, and the uin 0.
            "\0\0\x11\x70\0\0\0\0"s
            "\0\0\0\x40"s +
                std::string(63, '1') + '\0' +             //
                "\0\0\x04\0"s + std::string(1024, 's') +  //
                "\0\3"s + std::string(1024, 'r'));

  report.session_len = 1025;
  EXPECT_EQ(send(&report), 1);
  EXPECT_EQ(send(nullptr), 1);
  EXPECT_TRUE(nothing_sent());
  break_link();
  // 2 is kPluginRefused: the report is good, but the link is down.
  EXPECT_EQ(send(&before), 2);
}

FEATURE_TEST(DirectTransfer, PutsTheChannelsHeadInFront) {
  const auto send = kyt_sdk_get_trans_data_interf(nullptr)->trans_data;
  const DirectTransMsg hello = {0x01390001, kAnn, 5, reinterpret_cast<const uint8_t*>("hello")};
  ASSERT_EQ(send(&hello), 0);
  const WireMessage message = sent();
  EXPECT_EQ(way_of(message), "313032 to 5500 through 20039");
  EXPECT_EQ(message.player, kAnnOnWire);
  // The head of the request says that 25 bytes follow. The channel's head has the length 5 and the
  // message's id.
  EXPECT_EQ(message.body,
            "\0\0\0\0\0\0\0\0\0\0\0\1\0\1\0\0\0\0\0\x19"
            "\0\0\0\0\0\5\x01\x39\0\1\0\0\0\0\0\0\0\0\0\0"
            "hello"s);

  // The encoded message less the 5 bytes of "hello" is all that surrounds the data. What the
  // longest frame has beyond that is the greatest length for Ann.
  const auto longest = static_cast<uint32_t>(kLongestFrame - (message.encode().size() - 5));
  const std::vector<uint8_t> bytes(70000);
  // The result 1 comes from the checks of the export, 3 from the plugin. The ids run from
  // 0x01390001 to 0x0139FFFE. The low 16 bits of 0x10001 are 1, and 0xFFFFFFF0 plus the 20 bytes
  // of the channel's head is 4 in 32 bits, so a length that is cut or wraps would look small.
  const struct {
    const char* what;
    DirectTransMsg message;
    int32_t result;
  } kCases[] = {
      {"the last id", {0x0139FFFE, kAnn, 1, bytes.data()}, 0},
      {"an id below the range", {0x01390000, kAnn, 1, bytes.data()}, 3},
      {"an id above it", {0x0139FFFF, kAnn, 1, bytes.data()}, 3},
      {"all that a frame holds", {0x01390001, kAnn, longest, bytes.data()}, 0},
      {"a byte more", {0x01390001, kAnn, longest + 1, bytes.data()}, 3},
      {"a length whose low half is small", {0x01390001, kAnn, 0x10001, bytes.data()}, 3},
      {"one that wraps with the head", {0x01390001, kAnn, 0xFFFFFFF0, bytes.data()}, 3},
      {"no bytes", {0x01390001, kAnn, 0, bytes.data()}, 1},
      {"null bytes", {0x01390001, kAnn, 1, nullptr}, 1},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(send(&c.message), c.result) << c.what;
    // Also takes away what a successful case has sent, so that the next one starts with nothing.
    EXPECT_EQ(nothing_sent(), c.result != 0) << c.what;
  }
  // An account has up to 64 characters and "Ann" has 3, hence the 61.
  EXPECT_GE(longest, 65000u + 61)
      << "direct_transfer.h promises 65000 bytes, also for an account that is 61 longer than Ann";
  EXPECT_EQ(send(nullptr), 1);

  close_interface(kInterfaceDataTrans);
  // A closed path looks like a success to the game, so only the missing message shows it.
  EXPECT_EQ(send(&hello), 0);
  EXPECT_TRUE(nothing_sent());
}

FEATURE_TEST(ForwardedData, TravelsInAFrameOfItsOwn) {
  ASSERT_EQ(kyt_sdk_data_trans_plugin_init(), 0);
  // Longer than 0x10001, so each length used below has real bytes behind it.
  const std::vector<uint8_t> bytes(70000, 'd');
  const auto forward = [&](uint32_t length, uint32_t type = 1) {
    const ForwardData data = {KytSdkAccountAdapter::from_public(kAnn), length, bytes.data()};
    return forward_gamesvr_data(&data, type);
  };
  ASSERT_EQ(forward(10240), 0);
  const WireMessage message = sent();
  EXPECT_EQ(way_of(message), "313005 to 5500 through 20039");
  // 0x283A is 10298: the 10240 bytes of data and 58 in front of them, which are the 50 compared
  // next and 8 more.
  EXPECT_EQ(message.body.substr(0, 6), "\0\0\x11\x70\x28\x3A"s)
      << "the lower half of the world's id, and 10298 bytes";
  // Copied as the number lies in memory, which fits the frame's byte order on a little-endian
  // machine.
  const std::string uin(reinterpret_cast<const char*>(&message.uin), 4);
  EXPECT_EQ(message.body.substr(6, 50),  // little-endian
            "\x3A\x28\0\0\0\0\0\1\x43\x57\5\0"s + uin +
                "\xB3\x13\xFF\xFF\xFF\xFF\x23\0\0\0\0\0\0\0\0\0\0\0"  // sender, receiver, no proxy
                "\0\0\0\0\0\0\0\0\xD2\4\0\0\0\0\0\0"s);               // the library's game id
  // Big-endian again: 0x2800 is 10240, the length of the data alone.
  EXPECT_EQ(message.body.substr(56), "\x11\x70\0\0\0\0\x28\0"s + std::string(10240, 'd'));

  EXPECT_EQ(forward(10241), 3);
  EXPECT_EQ(forward(0x10001), 3) << "its low half would fit";
  EXPECT_EQ(forward(1, 2), 3) << "an unknown type";
  // Missing data are refused with 1 before the plugin is asked, so this and the two null cases
  // below don't appear in the counters.
  EXPECT_EQ(forward(0), 1);
  const ForwardData null_bytes = {{}, 1, nullptr};
  EXPECT_EQ(forward_gamesvr_data(&null_bytes, 1), 1);
  EXPECT_EQ(forward_gamesvr_data(nullptr, 1), 1);
  close_interface(kInterfaceGameServerData);
  EXPECT_EQ(forward(1), 0);
  EXPECT_TRUE(nothing_sent());
  // The three are the lengths 10240, 10241 and 0x10001. The unknown type isn't counted under 1,
  // and the call on the closed path isn't counted at all.
  EXPECT_EQ(counted(KytSdkStatId::kDataForwarded, 1), 3u) << "also counts the two that failed";
  EXPECT_EQ(counted(KytSdkStatId::kDataNotForwarded, 1), 2u);
}

}  // namespace
}  // namespace kyt_sdk_impl
