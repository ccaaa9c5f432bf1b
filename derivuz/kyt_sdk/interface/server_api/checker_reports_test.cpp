// Which calls of a game are reported to the integration checker, and what the reports contain. Each
// report goes to the backend and to the player's client.
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "commlib/comm/version.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/framework/proc/proc_loop.h"
#include "derivuz/kyt_sdk/interface/server_api/testing/polling_game.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/integrate_check_tool.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/server_calls.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/server_report.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/service/server_info.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/sink.ksb.h"
#include "include/kyt_sdk/anti_cheat.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

using namespace packets;
using namespace std::chrono_literals;
using KytSdkIntegrateCheckTool::ServerInfo;
using enum ServerInfo;
using Types = std::vector<ServerInfo>;

// A player on a PC, as the checker reports nothing about a player on a phone.
constexpr YufSdkAccount kAnn = {"Ann", KYT_SDK_ACCOUNT_OPENID, KYT_SDK_PLATFORM_PC, 99, 5};
constexpr YufSdkPlayerAddInfo kName = {"Ann the Brave"};

// The interface version that __yuf_sdk_server_init() sets. With it, the library answers an echo
// request with an echo reply, which causes a report when the game fetches it.
constexpr uint32_t kServerApi = 14;

// The checker's part in a client sends this packet. The player of that client then belongs to the
// checker, which gets more reports about such a player.
const std::string kEchoRequest = package(KytSdkIntegrateCheckTool::kEchoRequest, u32(42));

// Unpacks a record and expects that it takes up all the bytes, so a report with something left
// over at its end fails the test, too.
template <class Record>
std::unique_ptr<Record> unpacked(std::string_view bytes) {
  auto record = std::make_unique<Record>();
  size_t used = 0;
  EXPECT_EQ(record->unpack_from_buffer(bytes.data(), bytes.size(), &used), 0);
  EXPECT_EQ(used, bytes.size());
  return record;
}

std::string bytes_of(const uint8_t* data, uint32_t length) { return {data, data + length}; }

// Plays a game that fetches its packets, and compares what the checker tells the two sides. A test
// calls the core object and then heard(), which empties both sides, so each call of heard() shows
// just what happened since the one before. The contents stay in items_ for a closer look.
class CheckerReports : public PollingGame {
 protected:
  // Returns the types of the reports that the backend got since the last call. Expects that the
  // client got the same reports, except those about a flood.
  Types heard() {
    Packets at_client;
    // One fetch isn't enough: handing out an echo reply causes a report of its own, which comes
    // with the next fetch. The loop ends at the first empty fetch, and the backend is read after
    // it, so that both sides have these late reports.
    for (Packets some; !(some = fetch()).empty();) {
      for (const std::string& packet : some)
        if (packet.substr(6, 4) == u32(kReport)) at_client.push_back(packet);
    }
    Types types;
    Packets for_client;
    for (const WireMessage& message : at_backend()) {
      if (message.command != commands::kSinkRequest) continue;
      const std::string package = package_in(message);
      // The report's record starts behind the package's head of 20 bytes.
      const auto report = unpacked<SCReportServerInfInfo>(package.substr(20));
      EXPECT_EQ(report->account_.account_id_.account_, message.player.value().account);
      EXPECT_EQ(report->time_, QOL_OS::wall_seconds());
      EXPECT_EQ(report->pid_, static_cast<uint32_t>(getpid()));
      types.push_back(ServerInfo{uint32_t{report->data_type_}});
      // A second report of the same type replaces the first one's content, while `types` lists
      // both.
      items_[types.back()] = bytes_of(report->data_, report->data_len_);
      // A flood is told to the backend alone, so it must not be expected at the client.
      if (types.back() != kFlood) for_client.push_back(package);
    }
    // Compares whole packages and their order, not just the types.
    EXPECT_EQ(at_client, for_client);
    return types;
  }

  // Returns the report in a message to the backend, as a package of the game's channel.
  static std::string package_in(const WireMessage& message) {
    EXPECT_EQ(message.receiver, (WireService{5711, 0}));
    EXPECT_EQ(message.proxy, (WireService{20039, 0}));
    const auto sink = unpacked<SinkPkg>(message.body);
    const SinkData& data = sink->body_.cs_sink_req_.sink_data_;
    const std::string package = bytes_of(data.data_, data.data_len_);
    const auto length = static_cast<uint16_t>(package.size());
    // The head has 4 + 2 + 4 + 10 = 20 bytes, and its length counts the head itself.
    EXPECT_EQ(package.substr(0, 20), u32(0) + u16(length) + u32(kReport) + zeros(10));
    // protocol/service/sink.ksb has the members of this record, such as the checker's own command
    // 10000 and channel 111.
    EXPECT_EQ(message.body.substr(8), zeros(8) + u32(commands::kSinkRequest) + u8(1) + u16(30) +
                                          zeros(21) + u32(10000) + u32(111) + u16(0) +
                                          u32(checksum(package)) + u32(length) + package + u8(1) +
                                          zeros(99));
    return package;
  }

  static constexpr uint32_t kReport = KytSdkIntegrateCheckTool::kServerInfo;

  std::map<ServerInfo, std::string> items_;  // the content of the last report of each type
};

// Follows one player through the calls of a session. The order matters: the echo request in the
// middle makes Ann the checker's player, which changes what the same keep-alive causes before and
// after it.
TEST_F(CheckerReports, FollowAPlayerFromLoginToLogout) {
  play([&] {
    KytSdkFramework::set_init_interface_version(kServerApi);
    core_->add_player(&kAnn, &kName);
    // A new player causes two reports, the one about the server first.
    EXPECT_EQ(heard(), (Types{kEnvironment, kRoleName}));
    EXPECT_STREQ(unpacked<ServerInfRoleName>(items_[kRoleName])->role_name_, "Ann the Brave");

    core_->keep_alive_player(&kAnn);
    EXPECT_EQ(heard(), Types{}) << "no checker has spoken yet";

    send(kAnn, kEchoRequest);
    // One echo request causes two reports: the first when the packet comes up, the second when
    // heard() fetches the library's reply.
    EXPECT_EQ(heard(), (Types{kPacketSent, kEchoFetched}));
    // The two numbers are the packet's length and the count of bytes that the report carries. Both
    // are 24 here, 20 for the head and 4 for the number 42. They differ for a packet of more than
    // 2048 bytes.
    EXPECT_EQ(items_[kPacketSent], u32(24) + u32(24) + kEchoRequest);
    const auto fetched = unpacked<ServerInfFrequencyStat>(items_[kEchoFetched]);
    EXPECT_TRUE(bytes_of(fetched->data_, fetched->data_len_).ends_with(kEchoRequest));

    core_->keep_alive_player(&kAnn);
    // The same call was silent above. Now that Ann is the checker's player, it also tells how
    // often the game fetches, ahead of the keep-alive itself.
    EXPECT_EQ(heard(), (Types{kFetchFrequency, kKeptAlive}));
    EXPECT_EQ(items_[kKeptAlive], u32(0));

    KytSdkIntegrateCheckTool::on_yuf_sdk_server_get_ticket(kAnn, {7, "ticket"});
    EXPECT_EQ(heard(), Types{kTicket});
    // The text goes with its length, which counts the NUL: 6 + 1 = 7. The last number is the
    // length that the ticket's own record gives.
    EXPECT_EQ(items_[kTicket], u32(7) + "ticket" + u8(0) + u32(7));

    core_->delete_player(&kAnn);
    // Deleting Ann ends the checker's interest in her, so this keep-alive adds no report.
    core_->keep_alive_player(&kAnn);
    EXPECT_EQ(heard(), Types{kDeleted});
  });
}

// Checks the report about the server member by member. Its values come from several places: the
// init call, the game's extra information, the framework's state and the process itself.
TEST_F(CheckerReports, DescribeTheServerButNotItsToken) {
  play([&] {
    KytSdkFramework::set_frame_init_network_status(kBackendUnreachable);
    // The report also goes to a player's client, so the token must stay out of it. The test sets
    // one to show that its member is still empty.
    KytSdkFramework::set_auth_token("our secret");
    KytSdkIntegrateCheckTool::on_yuf_sdk_server_init(1234, {.region = 101, .distributor = 1000});
    const YufSdkServerExtendInfo extras = {"/opt/game/lib", "C"};
    EXPECT_EQ(__yuf_sdk_server_extend_info(&extras), 0);
    core_->add_player(&kAnn, &kName);
    // Called for its effect on items_, which the checks below read.
    heard();

    const auto server = unpacked<ServerInfClientEnv>(items_[kEnvironment]);
    EXPECT_STREQ(server->token_, "");
    // The game's number is the one given at init, not the 99 in Ann's account.
    EXPECT_EQ(server->game_id_, 1234u);
    EXPECT_EQ(server->region_, 101u);
    EXPECT_EQ(server->distributor_, 1000u);
    EXPECT_STREQ(server->library_path_, "/opt/game/lib");
    EXPECT_STREQ(server->sdk_language_, "C");
    EXPECT_STREQ(server->sdk_version_, kBuildVersion);
    EXPECT_STREQ(server->pname_, "interface_test");
    EXPECT_EQ(server->run_dir_, std::filesystem::current_path());
    EXPECT_EQ(server->pid_, static_cast<uint32_t>(getpid()));
    EXPECT_EQ(server->network_, kBackendUnreachable % 256) << "the report has one byte for it";

    // The report is made up anew for each added player, so a change of the network's state shows
    // in the next one.
    KytSdkFramework::set_frame_init_network_status(0);  // the backend has come
    core_->add_player(&kAnn, &kName);
    heard();
    EXPECT_EQ(unpacked<ServerInfClientEnv>(items_[kEnvironment])->network_, 0);
  });
}

// The backend takes longer reports than a client does. heard() expects the same on both sides, so
// this test reads each side by itself.
TEST_F(CheckerReports, ReachTheBackendWhenTooLongForTheClient) {
  play([&] {
    YufSdkServerExtendInfo extras;
    // Leaves no NUL in either text. The report must stop at the arrays' ends and cut each text to
    // leave room for its own NUL, which gives 2047 and 63 characters.
    memset(&extras, 'x', sizeof(extras));
    __yuf_sdk_server_extend_info(&extras);
    core_->add_player(&kAnn, &kName);
    // Of the two reports about a new player, the one with the long texts doesn't come to the
    // client. The backend has it first, as the next line shows.
    EXPECT_EQ(fetch().size(), 1u) << "the role name";
    const auto report = unpacked<SCReportServerInfInfo>(package_in(at_backend().at(0)).substr(20));
    const auto server = unpacked<ServerInfClientEnv>(bytes_of(report->data_, report->data_len_));
    EXPECT_EQ(server->library_path_, std::string(2047, 'x'));
    EXPECT_EQ(server->sdk_language_, std::string(63, 'x'));

    // The checker hears of the packet before its length is checked. So the game gets -1, and the
    // report is still made.
    EXPECT_EQ(send(kAnn, zeros(3000)), -1);
    // The report names the full length of 3000, but carries 2048 bytes, the most that a packet's
    // record holds.
    EXPECT_NE(at_backend().at(0).body.find(u32(3000) + u32(2048) + zeros(2048)), std::string::npos);
  });
}

// The checker passes over a packet that is one whole package with content, and reports others. Ann
// has sent no echo request, so none of the reports come from her being the checker's player.
TEST_F(CheckerReports, ShowPacketsThatAreNoOrdinaryPackages) {
  const struct {
    const char* what;
    std::string packet;
    Types reports;
  } kCases[] = {
      {"a package", package(7, "up"), {}},
      {"a head alone", package(7, ""), {kPacketSent}},
      {"more than the head says", package(7, "up") + "!", {kPacketSent}},
      {"less than a head", "up", {kPacketSent}},
  };
  // heard() empties both sides after each packet, so a report can't count for the next case.
  play([&] {
    for (const auto& c : kCases) {
      send(kAnn, c.packet);
      EXPECT_EQ(heard(), c.reports) << c.what;
    }
  });
}

// Runs the same four calls for each case, so a difference in the reports comes from the platform
// or the settings. With the usual settings the keep-alive causes none, as no echo request was
// sent.
TEST_F(CheckerReports, DependOnPlatformAndSettings) {
  const struct {
    const char* what;
    uint32_t plat_id;
    Settings settings;
    Types reports;
  } kCases[] = {
      {"the other PC platform", 3, nullptr, {kEnvironment, kRoleName, kPacketSent, kDeleted}},
      {"a phone", 1, nullptr, {}},
      {"switched off",
       2,
       [](Config& c) { c.access_test_config_.is_send_server_info_to_checker_ = 0; },
       {}},
      {"everybody's keep-alives",
       2,
       [](Config& c) { c.access_test_config_.is_send_all_server_tick_to_checker_ = 1; },
       {kEnvironment, kRoleName, kFetchFrequency, kKeptAlive, kPacketSent, kDeleted}},
      {"released", 2, [](Config&) { KytSdkFramework::set_init_succ(false); }, {}},
  };
  play([&] {
    for (const auto& c : kCases) {
      configure(c.settings);
      const YufSdkAccount player = {"Ann", 6, c.plat_id, 99, 5};
      core_->add_player(&player, &kName);
      core_->keep_alive_player(&player);
      // Shorter than a package's head, so it causes a report wherever reports are on.
      send(player, "up");
      core_->delete_player(&player);
      EXPECT_EQ(heard(), c.reports) << c.what;
    }
  });
}

// The report of the fetches has a start, an end and a rate. It tells about a finished window of
// six seconds, and has zeros for the end and the rate until there is one.
TEST_F(CheckerReports, TellHowOftenTheGameFetches) {
  play([&] {
    configure([](Config& c) { c.access_test_config_.is_send_all_server_tick_to_checker_ = 1; });
    core_->keep_alive_player(&kAnn);
    heard();  // fetches twice
    // The keep-alive made this report before the first fetch, so there is no rate yet.
    EXPECT_EQ(items_[kFetchFrequency], u32(0) + u32(kNow) + u32(0) + u32(0));

    for (int i = 0; i < 117; ++i) fetch();  // with the two before, and the one below, 20 a second
    // The window ends with a fetch after six seconds, not with the time alone. There are 2 + 117 +
    // 1 = 120 fetches, and 120 / 6 = 20. The keep-alive must come after that fetch to report the
    // new rate.
    clock_.advance(6s);
    fetch();
    core_->keep_alive_player(&kAnn);
    heard();
    EXPECT_EQ(items_[kFetchFrequency], u32(0) + u32(kNow) + u32(kNow + 6) + u32(20));
  });
}

// The checker takes on 100 players. One more is turned away without an error, and gets just the
// reports that other players get.
TEST_F(CheckerReports, WatchAHundredPlayersAtMost) {
  play([&] {
    YufSdkAccount player = kAnn;
    // The names run from "player 0" to "player 100", which makes 101. After the loop, `player` is
    // the last of them, the one who found no place.
    for (int i = 0; i < 101; ++i) {
      snprintf(player.account, sizeof(player.account), "player %d", i);
      send(player, kEchoRequest);
    }
    heard();
    // Would cause two reports if this player were the checker's. The list below has just Ann's
    // two.
    core_->keep_alive_player(&player);
    core_->add_player(&kAnn, &kName);
    EXPECT_EQ(heard(), (Types{kEnvironment, kRoleName}));
    EXPECT_EQ(unpacked<ServerInfClientEnv>(items_[kEnvironment])->checker_account_num_, 100u);
  });
}

// The checker counts its reports in windows of six seconds. Up to 600 may go out in one. A window
// that asked for more is followed by a pause, which the backend learns of through a report for
// each of the checker's players.
TEST_F(CheckerReports, StopDuringAFlood) {
  play([&] {
    // Sends packets that cause one report each, and returns how many reports came.
    const auto ask_for = [&](size_t reports) {
      for (size_t i = 0; i < reports; ++i) send(kAnn, "up");
      return heard().size();
    };
    // Each request causes a single report here, as this test doesn't set the interface version
    // that brings an echo reply. These two count in the first window: 2 + 597 + 1 = 600.
    send(kAnn, kEchoRequest);
    send({"Bob", 6, 2, 99, 5}, kEchoRequest);
    // Takes the two reports away, or the next count would be 599.
    heard();
    EXPECT_EQ(ask_for(597), 597u);  // 600 in six seconds, with two before these and one after them
    clock_.advance(6s);
    EXPECT_EQ(ask_for(1), 1u) << "100 a second are no flood";

    // The limit holds within the window: 400 of the 1000 packets cause no report.
    EXPECT_EQ(ask_for(1000), 600u) << "the most in six seconds";
    clock_.advance(6s);
    // The window's end shows at the next packet after it. This packet causes the reports of the
    // flood instead of its own.
    send(kAnn, "up");
    EXPECT_EQ(heard(), (Types{kFlood, kFlood})) << "one for each of the checker's players";
    EXPECT_EQ(items_[kFlood], zeros(100));

    clock_.advance(5s);
    // The pause lasts six seconds from the reports of the flood, and five have passed. The ten
    // packets sent here don't make it longer.
    EXPECT_EQ(ask_for(10), 0u);
    clock_.advance(1s);
    EXPECT_EQ(ask_for(10), 10u) << "after a quiet window";
  });
}

TEST_F(CheckerReports, CostTheGameNothingWhenMemoryIsShort) {
  play([&] {
    const auto packet = packet_of(kAnn, kEchoRequest);
    const YufSdkAccount at_phone = {"Bob", 6, 1, 99, 5};
    // A player on a phone causes no reports. After these calls, only reports need more memory.
    core_->add_player(&at_phone, &kName);
    KytSdkCommSvc::send_data_to_client_directly(0, pc_player(), "warm", 4);
    fetch();

    // Lets the next allocation fail. The call with 0 switches this off again, and its result of 0
    // shows that the failure did take place.
    fail_allocation(1);
    EXPECT_EQ(core_->add_player(&kAnn, &kName), 0);
    EXPECT_EQ(fail_allocation(0), 0) << "an allocation has failed";
    // A report that finds no memory is dropped by itself: add_player() still returns 0, and the
    // report after it goes out.
    EXPECT_EQ(heard(), Types{kRoleName}) << "the first report is lost";

    KytSdkFramework::set_init_interface_version(kServerApi);
    core_->on_packet_received(&packet);
    // Now the failure hits the report that the fetch itself causes. An error here would make the
    // game drop packets that it can't fetch again.
    fail_allocation(1);
    EXPECT_EQ(core_->get_packet(list_.get()), 0) << "the packets have left the pipe already";
    EXPECT_EQ(fail_allocation(0), 0);
    // With enough memory, a report about the fetched echo would follow. It is the one that got
    // lost.
    EXPECT_EQ(+list_->packet_cnt, 2u) << "the echo, and the report about the packet";
  });
}

// The callback deletes the player while the library is handing it a packet. That causes a third
// report in the middle of the delivery, which must neither block nor get lost or out of order.
TEST_F(CheckerReports, GoThroughACallbackThatCallsInAgain) {
  in_fresh_process([&] {
    // Static, as the callback is a plain function pointer, and its lambda can't capture.
    static Packets at_client;
    // The flag is cleared before delete_player() is called, so a packet that comes meanwhile can't
    // delete the player again.
    const KytSdkAntiInitInfo callbacks = {[](const KytSdkAntiSendDataInfo* packet) {
      static bool first = true;
      if (std::exchange(first, false))
        __yuf_sdk_server_get_anti_cheat_core_object()->delete_player(&kAnn);
      at_client.push_back(bytes_of(packet->anti_data, packet->anti_data_len));
      return 0;
    }};
    start_library();
    // Comes before the core object is asked for, which would hand in a callback of its own. The
    // packets thus go to this test's callback.
    kyt_sdk_get_anti_interf(&callbacks);
    __yuf_sdk_server_get_anti_cheat_core_object()->add_player(&kAnn, &kName);
    EXPECT_EQ(at_client, Packets{}) << "the game may hold a lock that its callback takes";
    // The packets wait for this pass. It also delivers the report that the callback causes during
    // it.
    KytSdkFramework::proc_with_lock();

    Packets at_sink;
    Types types;
    for (const WireMessage& message : at_backend()) {
      if (message.command != commands::kSinkRequest) continue;
      at_sink.push_back(package_in(message));
      const auto report = unpacked<SCReportServerInfInfo>(at_sink.back().substr(20));
      types.push_back(ServerInfo{uint32_t{report->data_type_}});
    }
    EXPECT_EQ(types, (Types{kEnvironment, kRoleName, kDeleted}));
    // The client got the reports in the backend's order, the nested one last.
    EXPECT_EQ(at_client, at_sink);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
