// What the backend gets of the packets that clients send.
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/client_packet.h"

#include <algorithm>
#include <filesystem>
#include <random>
#include <thread>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/link/connection/connection_table.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"
#include "testing/log_lines.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

using namespace packets;

class ClientPacket : public AntiCheatRoad {};

// This is how a message sent as kAntiData looks in the list of sent_to_backend(): the command, a
// space and the data. Packages sent as kChannelData have 313030 in front instead.
std::string anti_data(const std::string& data) { return "313003 " + data; }

// Wraps a package `levels` times, in turn as a merged package and as one with an account.
// nested(3) is merged, account, merged, from the outside to the inside.
std::string nested(int levels) {
  std::string inner = package(9, "inside");
  for (int i = 0; i < levels; ++i) inner = i % 2 ? with_account(inner) : merged({inner});
  return inner;
}

void no_merge(Config& config) { config.channel_config_.is_dp_anti_data_merge_ = 0; }
// This has an effect only while is_dp_anti_data_merge_ is on. The packet 00 01 00 05 starts with
// 0x00010005, which is above 0xFFFF, so it counts as dp data. kOne starts with a small version and
// doesn't.
void detect_dp(Config& config) { config.channel_config_.is_detect_up_proto_type_ = 1; }

// Each of these has a head of 20 bytes and 3 bytes of data, and other tests count on the sum of
// 23.
const std::string kOne = package(7, "one");
const std::string kTwo = package(8, "two");
// The 20 zeros are the transfer head that a piece's data bring along, so the library adds none.
// The command 0x010A0033 is the one that can cause a notice to the client while the backend is
// lost.
const std::string kPieceData = zeros(20) + package(0x010A0033, "init");

TEST_F(ClientPacket, GoesToTheBackend) {
  const struct {
    const char* what;
    std::string packet;
    int32_t result;
    Packets sent;
    Settings settings = nullptr;
  } kCases[] = {
      {"a plain package", kOne, 0, {channel(kOne)}},
      {"a package of any version", package(7, "", 99), 0, {channel(package(7, "", 99))}},
      {"one that the substitution cipher hides", encrypted(0, 0, kOne), 0, {channel(kOne)}},
      {"one that MARS hides", encrypted(1, 5, kOne), 0, {channel(kOne)}},
      {"one that RC6 hides", encrypted(2, 9, kOne), 0, {channel(kOne)}},
      {"merged packages", merged({kOne, kTwo}), 0, {channel(kOne), channel(kTwo)}},
      {"a package with an account", with_account(kOne), 0, {channel(kOne)}},
      {"a piece, with its own head", piece(kPieceData), 0, {"313030 " + kPieceData}},
      {"hidden ones, merged and hidden again",
       encrypted(2, 4, merged({encrypted(1, 3, kOne), encrypted(0, 2, kTwo)})),
       0,
       {channel(kOne), channel(kTwo)}},
      {"eight packages around one", nested(8), 0, {channel(package(9, "inside"))}},
      {"no packages, merged", merged({}), 0, {}},

      {"too deep a nest", nested(9), 3, {}},
      {"an unknown cipher", hidden(3, 0, checksum(kOne), kOne), 3, {}},
      {"a wrong checksum", hidden(2, 0, checksum(kOne), kOne), 3, {}},
      {"an unknown key: plain data", hidden(2, 10, checksum(kOne), kOne), 0, {channel(kOne)}},
      {"merged, none sent behind a bad one", merged({kOne, "small", kTwo}), 3, {channel(kOne)}},
      {"merged, a length near 2^32", package(0x010A001B, u8(1) + u32(0xFFFFFFFF) + kOne), 3, {}},
      {"merged, more than fit", package(0x010A001B, u8(65) + zeros(1000)), 3, {}},
      {"merged, without times", package(0x010A001B, u8(0)), 3, {}},
      {"an account without a package", with_account(""), 3, {}},
      {"an empty encrypted package", encrypted(1, 1, ""), 3, {}},
      {"a piece shorter than its head", piece(zeros(19)), 3, {}},
      {"a special package of version 2", package(0x010A001B, u8(0) + zeros(8), 2), 3, {}},
      {"a head cut short", kOne.substr(0, 19), 0, {}},

      {"any data, if all are sent as they are", "anything", 0, {anti_data("anything")}, no_merge},
      {"no data", "", 0, {anti_data("")}, no_merge},
      {"data behind a dp head",
       u16(1) + u16(5) + u8(1) + "data",
       0,
       {anti_data("data")},
       detect_dp},
      {"dp data of another type", u16(1) + u16(5) + u8(2) + "data", 0, {}, detect_dp},
      {"a dp head cut short", u16(1) + u16(5), 3, {}, detect_dp},
      {"no dp head", kOne, 0, {channel(kOne)}, detect_dp},
  };
  // The result and the sent packages are checked apart, because a failure doesn't take back what
  // has already gone. With merged({kOne, "small", kTwo}) the result is 3, yet the backend has
  // kOne. In the case of a wrong checksum, kOne was never enciphered, so deciphering with key 0
  // spoils it. With key 10 the same bytes stay as they are and pass.
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    configure(c.settings);
    // The way to the backend must be the same for both platforms, though PC players have extra
    // paths through the checker.
    for (const AccountRecord& account : {mobile_player(), pc_player()}) {
      EXPECT_EQ(send_up(account, c.packet), c.result);
      EXPECT_EQ(sent_to_backend(), c.sent);
    }
  }
}

// Since the game only sees the result 3, the log alone tells the causes apart. The code -2 comes
// from unpacking, and 50431004 is the kChecksumWrong of decrypt().
TEST_F(ClientPacket, LeavesInTheLogWhyItWasRefused) {
  const struct {
    std::string packet;
    const char* line;
  } kCases[] = {
      {package(0x010A001B, u8(0)), "unpack game channel pkg fail, ret=-2"},
      {package(0x10000000, "cut"), "fail to unpack yq channel pkg, ret : -2"},
      {hidden(3, 0, checksum(kOne), kOne), "invalid decrypt func id|decrypt_func_id=3"},
      {hidden(2, 0, checksum(kOne), kOne), "decrypt fail, ret=50431004"},
      {encrypted(1, 1, "small"), "proc client holmire msg fail, ret=-2"},
      {with_account("small"), "proc up msg fail, ret=-2"},
  };
  for (const auto& c : kCases) {
    clock_.advance(std::chrono::minutes(1));  // the line of an earlier case would suppress this one
    const LogLines log(QOL_LIB::kLogError);
    EXPECT_EQ(send_up(pc_player(), c.packet), 3);
    EXPECT_NE(log.text().find(c.line), std::string::npos) << c.line << " is not in\n" << log.text();
  }
}

// The lines about a mismatch don't name the player. The line in front of them does.
TEST_F(ClientPacket, LeavesTheSameLinesInTheLogForEachOfItsPackages) {
  // Each copy is deciphered and then has its account compared, which gives four lines. Three
  // copies must give 3 × 4 = 12, in the same order each time. If one of these lines were limited
  // like the error lines, the count would be smaller.
  const std::string one = encrypted(2, 4, with_account(kOne));
  const LogLines log(QOL_LIB::kLogInfo);
  EXPECT_EQ(send_up(pc_player(), merged({one, one, one})), 0);
  const char* const kLines[] = {"decrypt succ", "svr_openid=[", "platid unmatch",
                                "worldid unmatch"};
  ASSERT_EQ(log.lines().size(), 3 * std::size(kLines)) << log.text();
  for (size_t i = 0; i < log.lines().size(); ++i)
    EXPECT_NE(log.lines()[i].find(kLines[i % std::size(kLines)]), std::string::npos) << i;
}

// A packet full of small packages would become many frames, and fill the pipe that all players
// share.
TEST_F(ClientPacket, BringsAtMostSixtyFourPackagesUp) {
  // No single list here has more than 33 entries, so the limit shows only if it is counted across
  // all levels of a packet. Of 2 × 32 + 1 = 65 packages the last is refused, and of 30 × 32 = 960
  // the first 64 still go up.
  const std::vector<std::string> half(32, kOne);
  // Two of these hold 66 pieces, which shows that pieces use up the same limit as plain packages.
  const std::string pieces = merged(std::vector(33, piece(kPieceData)));
  const struct {
    const char* what;
    std::string packet;
    int32_t result;
    size_t sent;
  } kCases[] = {
      {"two times 32", merged({merged(half), merged(half)}), 0, 64},
      {"and one more", merged({merged(half), merged(half), kOne}), 3, 64},
      {"30 times 32, hidden", encrypted(2, 4, merged(std::vector(30, merged(half)))), 3, 64},
      {"two times 33 pieces", merged({pieces, pieces}), 3, 64},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    EXPECT_EQ(send_up(pc_player(), c.packet), c.result);
    EXPECT_EQ(at_backend().size(), c.sent);
  }
}

// Packages that only contain others bring nothing up, but each takes time and leaves lines in the
// log.
TEST_F(ClientPacket, MayUnwrapAsMuchAsAFullHonestOne) {
  // 64 entries with three wraps each make 192 wraps, and all must pass. The second packet has 64 ×
  // 4 = 256 merged packages and is refused, although it would send nothing.
  const std::string in_all_wraps = encrypted(2, 4, with_account(piece(kPieceData)));
  EXPECT_EQ(send_up(pc_player(), merged(std::vector(64, in_all_wraps))), 0);
  EXPECT_EQ(at_backend().size(), 64u);

  const std::string empty = merged({merged({}), merged({}), merged({})});
  EXPECT_EQ(send_up(pc_player(), merged(std::vector(64, empty))), 3);
}

TEST_F(ClientPacket, TellsWhoseItIs) {
  ASSERT_EQ(send_up(mobile_player(), kOne), 0);
  const WireMessage message = at_backend().at(0);
  EXPECT_EQ(message.target, (WireService{20039, 0})) << "the data proxy";
  EXPECT_EQ(message.receiver, (WireService{5500, 0})) << "the service behind it";
  EXPECT_EQ(message.player.value().account, "Ann");
  // The first and the third number are both the account's channel, and the second is its world.
  const std::string where = u16(3) + u16(2) + u16(3);  // channel, room, channel
  // The head takes 20 bytes in all. Its last number counts what follows: the empty transfer head
  // of 20 bytes and the 23 bytes of kOne.
  EXPECT_EQ(message.body.substr(0, 20),
            where + u32(kNow) + u16(1) + u16(1) + u32(0) + u16(20 + 23));
}

TEST_F(ClientPacket, NeedsAPlayerAndData) {
  auto& plugin = KytSdkProtoProcPlugin::instance();
  const AccountRecord account = mobile_player();
  const uint8_t data[] = {1};
  const auto answer = [&](AntiDataMsg message) { return plugin.on_client_msg(&message); };
  EXPECT_EQ(answer({.account = nullptr, .data = data, .data_len = 1}), 1);
  EXPECT_EQ(answer({.account = &account, .data = nullptr, .data_len = 1}), 1);
  EXPECT_EQ(answer({.msg_id = 2, .account = &account, .data = data, .data_len = 1}),
            kClientPacketUnknown);
  EXPECT_EQ(plugin.on_client_msg(nullptr), kBadArgument);
  // This must come last, since after finish() the plugin refuses even a good message.
  plugin.finish();
  EXPECT_EQ(answer({.account = &account, .data = data, .data_len = 1}), kPluginNotInited);
}

// A frame has 65535 bytes. Some of them are needed for its heads and the account.
TEST_F(ClientPacket, IsAsLongAsAFrameCanCarry) {
  const auto result = [](size_t length) {
    // The zeros lie behind the end of kOne and still count towards the length of what is sent.
    return send_up(mobile_player(), kOne + zeros(length - kOne.size()));
  };
  // The body is 65348 + 40 = 65388 bytes long: 20 for the head, 20 for the transfer head, and the
  // packet. This leaves 147 of the frame's 65535 bytes for its own heads and the account.
  EXPECT_EQ(result(65348), 0);
  EXPECT_EQ(at_backend().at(0).body.size(), 65348u + 40);
  // With 65516 bytes and more, there is no room for the transfer head. From 65536 on, a packet is
  // refused at once.
  for (const size_t length : {65349, 65515, 65516, 65535, 65536, 200000})
    EXPECT_EQ(result(length), 3);
  EXPECT_TRUE(at_backend().empty());
}

TEST_F(ClientPacket, IsRefusedWithoutItsKey) {
  // The new file has no packet0, and its packet1 doesn't have the 7 characters it needs. Both
  // count as missing, and as their ids are below 10, the data aren't taken as plain. The stream is
  // a temporary, so the file is closed before update_conf() reads it.
  std::ofstream(root_.path() + "/kytsdk_keys.txt") << "packet1 too long a key\n";
  KytSdkProtoProcPlugin::instance().update_conf();
  for (const uint8_t key : {0, 1}) EXPECT_EQ(send_up(pc_player(), encrypted(0, key, kOne)), 3);
  EXPECT_TRUE(at_backend().empty());
}

TEST_F(ClientPacket, FindsAKeyThatComesLate) {
  const std::string file = root_.path() + "/kytsdk_keys.txt";
  std::filesystem::rename(file, file + ".away");
  KytSdkProtoProcPlugin::instance().update_conf();
  // The file is back before the clock moves. So the refusal after 4 seconds comes from the wait
  // between two readings, not from a missing file. After 5 seconds the packet itself causes the
  // new reading, without update_conf().
  std::filesystem::rename(file + ".away", file);
  clock_.advance(std::chrono::seconds(4));
  EXPECT_EQ(send_up(pc_player(), encrypted(0, 1, kOne)), 3) << "no player keeps the disk busy";
  clock_.advance(std::chrono::seconds(1));
  EXPECT_EQ(send_up(pc_player(), encrypted(0, 1, kOne)), 0);
}

// init_connect() knows no address here, so no connection is ever made: the backend is lost.
TEST_F(ClientPacket, BringsAStartingModuleANoticeWhileTheBackendIsLost) {
  // Before init_connect() there is no backend to be lost, so the same piece brings no notice.
  EXPECT_EQ(send_up(pc_player(), piece(kPieceData)), 0);
  EXPECT_TRUE(at_client().empty());

  KytSdkEventHandlerMgr::instance().init_connect();
  // This piece holds another command than 0x010A0033, so it goes up without a notice.
  EXPECT_EQ(send_up(pc_player(), piece(zeros(20) + kOne)), 0);
  EXPECT_TRUE(at_client().empty());
  EXPECT_EQ(send_up(pc_player(), piece(kPieceData)), 0);
  const std::string notice = at_client().at(0).substr(30);  // behind the heads of the piece
  // A notice is laid out like a piece's data: an empty transfer head of 20 bytes, then the version
  // 0, the length and the command. The length counts the package without the transfer head, hence
  // the 20 less.
  EXPECT_EQ(notice.substr(0, 30),
            zeros(20) + u32(0) + u16(static_cast<uint16_t>(notice.size() - 20)) + u32(0x010A0050));
  EXPECT_EQ(notice.substr(notice.size() - 68), u32(3) + zeros(64));  // both proxies are lost
  // All three packets so far have been sent, as a lost backend doesn't stop them here.
  EXPECT_EQ(sent_to_backend().size(), 3u);
  EXPECT_EQ(send_up(pc_player(), merged({piece(kPieceData), piece(kPieceData)})), 0);
  EXPECT_EQ(at_client().size(), 1u) << "one notice for a packet";
  EXPECT_EQ(sent_to_backend().size(), 2u);

  // The game is called while its packet is still being read. In this callback it may pass on the
  // next packet.
  on_game_called = [this] { send_up(pc_player(), encrypted(0, 1, with_account(kOne))); };
  EXPECT_EQ(send_up(pc_player(), encrypted(2, 4, merged({piece(kPieceData), kTwo}))), 0);
  // kOne comes first, because the notice calls the game before the outer piece is sent. That kTwo
  // still arrives shows that the outer packet's deciphered bytes have survived.
  EXPECT_EQ(sent_to_backend(), (Packets{channel(kOne), "313030 " + kPieceData, channel(kTwo)}));
  // The manager is a single instance that outlives the test, so what init_connect() set up must be
  // undone.
  KytSdkEventHandlerMgr::instance().remove_all();
}

TEST_F(ClientPacket, ComesFromManyThreadsAtOnce) {
  constexpr int kThreads = 8;
  constexpr int kPackets = 200;
  // Two layers with different ciphers and keys make each call look up keys twice, while the main
  // thread replaces them.
  const std::string packet = encrypted(1, 4, merged({kOne, encrypted(2, 5, kTwo)}));
  std::vector<std::thread> games;
  for (int thread = 0; thread < kThreads; ++thread) {
    games.emplace_back([&packet] {
      for (int i = 0; i < kPackets; ++i) EXPECT_EQ(send_up(mobile_player(), packet), 0);
    });
  }
  for (int i = 0; i < 20; ++i) KytSdkProtoProcPlugin::instance().update_conf();  // reads the keys
  for (std::thread& game : games) game.join();
  const Packets sent = sent_to_backend();
  // The threads' messages mix in any order, so they are counted: 8 × 200 = 1600 of each package.
  EXPECT_EQ(std::ranges::count(sent, channel(kOne)), kThreads * kPackets);
  EXPECT_EQ(std::ranges::count(sent, channel(kTwo)), kThreads * kPackets);
}

TEST_F(ClientPacket, AllocatesNothingOnceWarm) {
  const AccountRecord account = pc_player();
  for (const std::string& packet : {kOne, encrypted(2, 4, kOne), merged({kOne, kTwo}),
                                    with_account(kOne), piece(zeros(20) + kOne)}) {
    const std::span bytes(reinterpret_cast<const uint8_t*>(packet.data()), packet.size());
    // The first call for each kind of packet may allocate what the thread keeps for later. Only
    // the ten calls after it are counted.
    ASSERT_EQ(proc_recv_anti_data({account, *config()}, bytes), 0);
    const int before = allocations();
    for (int i = 0; i < 10; ++i) proc_recv_anti_data({account, *config()}, bytes);
    EXPECT_EQ(allocations(), before);
  }
}

// Any bytes that a player sends give a result, and nobody reads behind their end.
TEST_F(ClientPacket, MayHoldAnything) {
  // The outermost layers are left plain in each round. A changed byte in an enciphered part mostly
  // ends at the checksum, while one in the merged, account or piece heads reaches the code that
  // reads lengths.
  const std::string good =
      encrypted(2, 4, merged({with_account(kOne), piece(kPieceData), nested(3)}));
  // The fixed seed gives the same packets in each run, so a failure can be repeated.
  std::mt19937 random(1);
  for (int round = 0; round < 20000; ++round) {
    std::string packet = merged({good, with_account(good), piece(kPieceData)});
    // The 1 added allows each length from 0 up to the whole packet. Up to three bytes are then
    // changed, often to 0xFF, which makes lengths and counts large.
    packet.resize(random() % (packet.size() + 1));
    for (int changes = random() % 4; changes > 0 && !packet.empty(); --changes)
      packet[random() % packet.size()] = static_cast<char>(random() % 2 ? 0xFF : random());
    const int32_t result = send_up(random() % 2 ? pc_player() : mobile_player(), packet);
    EXPECT_TRUE(result == 0 || result == 3) << result;
    // Fetching the messages empties the list, so that 20000 rounds don't pile them up.
    if (round % 100 == 0) at_backend();
  }
  at_client();
}

}  // namespace
}  // namespace kyt_sdk_impl
