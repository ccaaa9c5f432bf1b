/*
 * Plays a game that uses the object of GetAntiBotInterfaceAll(), with a backend on the far side.
 * play() starts the library in a fresh process and logs Ann in. A test then sends packets up and
 * looks at what at_backend() hands over, or has the backend send something down and reads what
 * Game has noted. Both news() and at_backend() take away what they return, so each check sees what
 * is new since the last one. Time moves when a test advances the clock.
 */
#include "include/kyt_sdk/antibot_interface.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/plugins/reports/data_trans_plugin.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/log_lines.h"
#include "testing/process/allocations.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using namespace packets;
using namespace std::chrono_literals;

constexpr uint32_t kUin = 1000;
constexpr AntibotPlayerInfo kAnn = {"Ann the Brave", 77};
// Ann as the backend knows her. This must agree with kUin, and with the game id 1234 and the world
// 5 that play() uses.
const WirePlayer kAnnOnTheWire = {"1000", 1, 3, 1234, 5};

// Notes each callback as a short sentence that ends with the user id it was called for, and
// returns `answer`. hear() checks the ids that are the same in all tests.
struct Game : IAntibotBusi {
  int32_t SendToClient(uint32_t reserved, uint32_t game_id, int32_t world_id, uint32_t user_id,
                       const char* data, uint16_t length) override {
    EXPECT_EQ(reserved, 0u);
    last_data.assign(data, length);
    return hear("data", game_id, world_id, user_id);
  }

  int32_t PunishUser(uint32_t game_id, int32_t world_id, uint32_t user_id, uint32_t mode,
                     const AntibotPunishInfo* info, const char* reason) override {
    EXPECT_EQ(info->game_id, game_id);
    // The info is read by its length, and not up to a NUL. A null reason is written as "null", so
    // that it can be told from an empty one.
    return hear("mode " + std::to_string(mode) + " time " + std::to_string(info->punish_time) +
                    " " +
                    std::string(info->punish_info, info->punish_info + info->punish_info_len) +
                    "/" + (reason ? reason : "null"),
                game_id, world_id, user_id);
  }

  int32_t hear(const std::string& what, uint32_t game_id, int32_t world_id, uint32_t user_id) {
    EXPECT_EQ(game_id, 1234u);
    EXPECT_EQ(world_id, 5);
    heard += what + " for " + std::to_string(user_id) + ". ";
    return answer;
  }

  std::string news() { return std::exchange(heard, {}); }

  std::string heard;
  std::string last_data;
  // What both callbacks return. A test sets it to play a game that couldn't do what it was asked.
  int32_t answer = 0;
};

class AntibotObject : public AntiCheatRoad {
 protected:
  // Starts the library, logs Ann in, and runs the body. This happens in a process of its own, since
  // the first callbacks that a game gives stay until the process ends.
  template <class Body>
  void play(Body body) {
    in_fresh_process([&] {
      KytSdkDataTransPlugin::instance();  // registers the plugin
      // The framework is marked as started by hand, and gets the game id that goes into each
      // player's account.
      KytSdkFramework::set_init_succ(true);
      KytSdkFramework::set_game_id(1234);
      ASSERT_EQ(antibot_.Initialize(&game_, nullptr), 0);
      antibot_.AddClient(0, 5, kUin, 0, &kAnn);
      // Takes away the message about Ann's login, so that the body finds only what it causes
      // itself.
      at_backend();
      body();
    });
  }

  int32_t receive(const std::string& packet) {
    // The size has 16 bits, so a packet must not be longer than 65535 bytes, or its size would
    // wrap around.
    return antibot_.OnRecvBufferFromClient(0, 5, kUin, packet.data(),
                                           static_cast<uint16_t>(packet.size()));
  }

  static void send_data(const WirePlayer& player = kAnnOnTheWire,
                        uint32_t command = commands::kDataForClient) {
    // The 4 is the length of "down", and must change with it.
    send_down({.command = command,
               .body = zeros(8) + u16(1) + u16(1) + u16(4) + "down",
               .player = player});
  }

  // Has the backend punish the player, and returns what the backend hears about it.
  static std::string punish(const std::string& reason, const WirePlayer& player = kAnnOnTheWire) {
    // Drops older messages, so that at(0) below is the answer to this punishment.
    at_backend();
    // Mode 2 and time 60, then two texts, each behind its length. They come back in the game's
    // news as "mode 2 time 60 info/" and the reason.
    send_down({.command = commands::kPunishClient,
               .body = zeros(8) + u32(2) + u32(60) + u16(4) + "info" +
                       u16(static_cast<uint16_t>(reason.size())) + reason,
               .player = player});
    // The answer ends with a result of 32 bits, where 0 means that the game did it. Without any
    // answer, at(0) throws.
    return at_backend().at(0).body.ends_with(u32(0)) ? "done" : "failed";
  }

  Game game_;
  IAntibotInterface& antibot_ = *GetAntiBotInterfaceAll();
};

TEST_F(AntibotObject, HasNoPlayersBeforeItsStart) {
  in_fresh_process([&] {
    // The two -1 have different reasons: here the game's object is missing, and below there is no
    // store of players yet, so the key is kNoKey.
    EXPECT_EQ(antibot_.Initialize(nullptr, "path"), -1);
    EXPECT_EQ(antibot_.AddClient(0, 5, kUin, 0, &kAnn), -1);
  });
}

TEST_F(AntibotObject, TellsTheBackendWhoComesAndGoes) {
  play([&] {
    // The name fills its array of 64 bytes, and the four bytes behind the array are 'n', too. So a
    // name that was read too far has more than 64 characters.
    AntibotPlayerInfo info = {"", 0x6E6E6E6E};
    memset(info.name, 'n', sizeof(info.name));
    // Ann is logged in already, by play(). To add the same uin once more still gives a key.
    EXPECT_GT(antibot_.AddClient(0, 5, kUin, 0, &info), 0);
    EXPECT_EQ(antibot_.DeleteClient(0, 5, kUin), 0);
    const std::vector<WireMessage> heard = at_backend();
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_EQ(heard[0].command, commands::kAddUser);
    EXPECT_EQ(heard[1].command, commands::kDeleteUser);
    for (const WireMessage& message : heard) EXPECT_EQ(message.player, kAnnOnTheWire);
    EXPECT_NE(heard[0].body.find(std::string(64, 'n')), std::string::npos);
    EXPECT_EQ(heard[0].body.find(std::string(65, 'n')), std::string::npos);
  });
}

TEST_F(AntibotObject, NamesPlayersAsTheGameDoes) {
  play([&] {
    send_data();
    EXPECT_EQ(punish("too fast"), "done");
    // The user id is 77, from kAnn, though the backend names the player by the uin 1000.
    EXPECT_EQ(game_.news(), "data for 77. mode 2 time 60 info/too fast for 77. ");
    EXPECT_TRUE(game_.last_data.ends_with("down"));

    Game another;
    EXPECT_EQ(antibot_.Initialize(&another, nullptr), 0);
    punish("too");
    // An empty reason reaches the game as a null pointer.
    punish("");
    EXPECT_EQ(another.news(), "mode 2 time 60 info/too for 77. mode 2 time 60 info/null for 77. ");

    // Both a player who has left and one who came without an info have no user id, so the game
    // hears the uin, 1000.
    antibot_.DeleteClient(0, 5, kUin);
    send_data();
    antibot_.AddClient(0, 5, kUin, 0, nullptr);
    send_data();
    EXPECT_EQ(another.news(), "data for 1000. data for 1000. ");
  });
}

TEST_F(AntibotObject, CallsTheGameOnlyInsideProc) {
  play([&] {
    // With the head of 5 bytes before it, this packet asks for its echo.
    EXPECT_EQ(receive(u8(0) + u32(0x01350001) + zeros(19)), 0);
    // The packet has been taken, but its echo waits for Proc().
    EXPECT_EQ(game_.news(), "");
    antibot_.Proc();
    EXPECT_EQ(game_.news(), "data for 77. ");
  });
}

TEST_F(AntibotObject, TellsTheBackendWhatWasNotDone) {
  play([&] {
    EXPECT_EQ(punish("", {"1000", 6, 3, 1234, 5}), "failed") << "no uin account";
    EXPECT_EQ(punish("", {"Ann", 1, 3, 1234, 5}), "failed") << "no number";
    send_data({"Ann", 1, 3, 1234, 5});
    // Neither the two punishments nor the data got as far as the game, since the accounts can't be
    // turned into a uin.
    EXPECT_EQ(game_.news(), "");

    AccountRecord ann = pc_player();
    ann.account_id_ = {{}, "1000", 1};
    ann.world_id_ = 5;
    const std::string data = package(7, "down");
    // The 24 is the size of the package: with "up" it has 22 bytes, and "down" is two characters
    // longer.
    const auto send = [&] { return KytSdkCommSvc::send_data_to_client(0, ann, data.data(), 24); };
    // The callbacks are judged differently. An answer of 1 makes a punishment fail, while data
    // still counts as sent; for data, -1 is a failure.
    game_.answer = 1;
    EXPECT_EQ(punish(""), "failed");
    EXPECT_EQ(send(), 0);
    game_.answer = -1;
    EXPECT_NE(send(), 0);
  });
}

TEST_F(AntibotObject, ForgetsAPlayerWhoWasSilentForADay) {
  play([&] {
    const LogLines log(QOL_LIB::kLogInfo);
    const auto lines_with = [&](const char* text) {
      return std::ranges::count_if(log.lines(), [&](auto& line) { return line.ends_with(text); });
    };
    const auto after = [&](std::chrono::seconds time) {
      clock_.advance(time);
      antibot_.Proc();
      send_data();
      return game_.news();
    };
    // Ann's packet after 23 hours starts her day anew. After exactly 24 more hours she is still
    // known, and one second later she is forgotten.
    EXPECT_EQ(after(23h), "data for 77. ");
    receive(package(7, "up"));
    EXPECT_EQ(after(24h), "data for 77. ");
    EXPECT_EQ(after(1s), "data for 1000. ");
    // A packet from a forgotten player doesn't bring the user id back: the game still hears 1000.
    receive(package(7, "up"));
    EXPECT_EQ(after(298s), "data for 1000. ");
    EXPECT_EQ(lines_with("time out user, 1000"), 1);
    // The size was last logged at the 24-hour step, when Ann was still stored. Since then 1 + 298
    // = 299 seconds have passed, so the next second brings the line with 0.
    EXPECT_EQ(lines_with("cache size: 0"), 0) << "the size is logged every 300 seconds";
    after(1s);
    EXPECT_EQ(lines_with("cache size: 0"), 1);
  });
}

TEST_F(AntibotObject, PutsADpHeadOnTheWayUp) {
  const Settings detect = [](Config& c) { c.channel_config_.is_detect_up_proto_type_ = 1; };
  // This package has 22 bytes, and a head adds 5, hence the 27 in the first case. The text below
  // has 26 characters.
  const std::string plain = package(7, "up");
  const std::string dp = "a dp package of the client";
  const struct {
    const char* what;
    Settings settings;
    std::string packet;
    uint32_t command;
    std::string ends_with;
  } kCases[] = {
      {"the head stays on", nullptr, plain, commands::kChannelData,
       u16(27) + u16(0) + u8(1) + plain},
      {"the head comes off again", detect, plain, commands::kAntiData, u16(22) + plain},
      {"a dp package", detect, dp, commands::kAntiData, u16(26) + dp},
      {"an encrypted package gets no head", detect, encrypted(0, 1, plain), commands::kChannelData,
       u8(0) + plain},
  };
  play([&] {
    for (const auto& c : kCases) {
      SCOPED_TRACE(c.what);
      configure(c.settings);
      EXPECT_EQ(receive(c.packet), 0);
      const WireMessage heard = at_backend().at(0);
      EXPECT_EQ(heard.command, c.command);
      EXPECT_TRUE(heard.body.ends_with(c.ends_with));
    }
    // The settings of the last case still hold, and this packet has gone up once in the loop. So
    // the memory kept from then is large enough, and nothing new is allocated.
    const int before = allocations();
    EXPECT_EQ(receive(dp), 0);
    EXPECT_EQ(allocations(), before);
  });
}

TEST_F(AntibotObject, RefusesBrokenPackets) {
  play([&] {
    EXPECT_EQ(antibot_.OnRecvBufferFromClient(0, 5, kUin, nullptr, 30), -1);
    EXPECT_EQ(receive("abc"), -1);
    // Four bytes pass the check of the size, and are refused by a later one.
    EXPECT_EQ(receive(u32(1)), -2);
    // With a head of 5 bytes this would be 65537 bytes, more than the head's 16-bit length can
    // say.
    EXPECT_EQ(receive(std::string(65532, 'x')), -3);
    EXPECT_TRUE(at_backend().empty());
  });
}

TEST_F(AntibotObject, CutsTheDpHeadOnTheWayDown) {
  play([&] {
    configure([](Config& c) { c.channel_config_.is_diff_down_proto_type_ = 1; });
    send_data(kAnnOnTheWire, commands::kMoreDataForClient);
    // Compares the whole data, where NamesPlayersAsTheGameDoes looks only at its end: with this
    // setting, nothing may stand before "down".
    EXPECT_EQ(game_.last_data, "down");
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
