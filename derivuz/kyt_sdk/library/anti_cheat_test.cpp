// Games that were built for any of the anti-cheat tables. Each runs in a process of its own, since
// a process has only one callback of each kind.
#include <gtest/gtest.h>

#include <map>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/temp_root.h"

namespace {

struct Game {
  const char* getter;
  const char* game;     // see testing/anti_cheat_game.cpp
  const char* backend;  // the messages that reach it, by the names in kWords
  const char* player;   // whom they are about: account type (account_adapter.h), platform, world
                        // and role
};

constexpr Game kGames[] = {
    {"anti_interf", "add:0 tick:0 recv:0 down:Ann/5 del:0 ", "add tick up ack del ", "6 7 5 6"},
    {"anti_interf_v5", "add:0 tick:0 recv:0 down:Ann/5 del:0 ", "add1 tick up ack del ", "6 7 5 6"},
    {"anti_senior_interf", "add:0 tick:0 del:0 ", "add tick del ", "6 7 5 6"},
    {"osa_inf", "add:0 tick:0 del:0 ", "add tick del ", "6 7 5 6"},
    {"gs_channel_inf", "recv:0 down:Ann/5 ", "up ack ", "6 7 5 6"},
    {"anti_interf_v0", "add:0 constants:0,1 recv:0 decrypt:1 down:Ann del:0 ", "add up up ack del ",
     "6 0 0 0"},
    {"anti_interf_ex", "add:0 constants:0,1 recv:0 decrypt:1 down:Ann del:0 ", "add up up ack del ",
     "6 0 0 0"},
    {"anti_interf_ex2", "add:0 constants:0,1 recv:0 decrypt:1 down:Ann del:0 ",
     "add up up ack del ", "6 0 0 0"},
    {"anti_interf_v3", "add:0 constants:0,1 recv:0 decrypt:1 down:Ann/5 del:0 ",
     "add up up ack del ", "6 0 5 6"},
    {"anti_interf_v3_ex", "add:0 tick:0 constants:0,1 recv:0 decrypt:1 down:Ann/5 del:0 ",
     "add tick up up ack del ", "601 7 5 6"},
    {"anti_interf_v4", "add:0 constants:0,1 recv:0 decrypt:1 down:Ann/5 del:0 ",
     "add up up ack del ", "6 0 5 6"},
    {"anti_interf_v1", "add:0 constants:0,1 decrypt:1 punish:Ann/5 down:Ann/5 del:0 ",
     "add up punished ack del ", "6 7 5 6"},
    {"anti_interf_v6", "add:0 constants:0,1 decrypt:1 tick:0 punish:Ann/5 down:Ann/5 del:0 ",
     "add up tick punished ack del ", "6 7 5 6"},
};

const std::map<uint32_t, std::string> kWords = {
    {310039, "add"}, {310049, "add1"},     {310043, "tick"},  {310041, "del"},
    {313030, "up"},  {300004, "punished"}, {57040009, "ack"},
};

// The bodies of two messages from the backend.
const std::string kPunishment("\0\0\0\0\0\0\0\0\0\2\0\5\0\0\0\0\0\0\0\0", 20);
const std::string kDataForClient("\0\0\0\0\0\0\0\0\0\1\0\1\0\4down", 18);

void expect_traffic(const Game& game) {
  SCOPED_TRACE(game.getter);
  const TempRoot root;
  StandInBackend backend;
  backend.answer(
      310039, [](const WireMessage& login) { return login.reply(300003, kPunishment).encode(); });
  bool answered = false;
  backend.answer(313030, [&](const WireMessage& packet) {
    EXPECT_TRUE(packet.body.ends_with("up"));
    if (std::exchange(answered, true)) return std::string();
    return packet.reply(300001, kDataForClient).encode();
  });

  const GameRun run = run_game({ANTI_CHEAT_GAME, game.getter, backend.ip()}, kSmallStack);
  EXPECT_EQ(run.exit_code, 0);
  EXPECT_EQ(run.output, game.game);

  std::string heard;
  const std::string expected = game.backend;
  for (size_t next = 0; heard.size() < expected.size(); ++next) {
    const auto messages = backend.wait_for_messages(next + 1);
    ASSERT_GT(messages.size(), next) << "after " << heard;
    const WireMessage& message = messages[next];
    const auto word = kWords.find(message.command);
    if (word == kWords.end()) continue;  // the library sends more, which no call of the game causes
    heard += word->second + " ";
    const WirePlayer& player = message.player.value();
    EXPECT_EQ(player.account, "Ann");
    EXPECT_EQ(player.game_id, 1234u);
    EXPECT_EQ(std::to_string(player.account_type) + " " + std::to_string(player.plat_id) + " " +
                  std::to_string(player.world_id) + " " + std::to_string(player.role_id),
              game.player);
  }
  EXPECT_EQ(heard, expected);
  EXPECT_TRUE(backend.faults().empty());
}

TEST(AntiCheatTables, CarryAPlayersTraffic) {
  for (const Game& game : kGames) expect_traffic(game);
}

TEST(AntiCheatTables, NeverCallBackInsideTheGamesCalls) {
  const TempRoot root;
  StandInBackend backend;
  EXPECT_EQ(run_game({LOCKING_GAME, backend.ip()}).exit_code, 0);
}

}  // namespace
