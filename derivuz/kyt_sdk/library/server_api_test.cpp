// Games that were built for the server API or for the C++ object.
#include "derivuz/kyt_sdk/library/testing/game_and_backend.h"
#include "derivuz/kyt_sdk/protocol/dp/punishment.ksb.h"

namespace {

using namespace game_and_backend;

class ServerApiGame : public GameAndBackend, public testing::WithParamInterface<std::string> {};

TEST_P(ServerApiGame, UsesEverythingAndLeavesNoSecretInTheLog) {
  if (!GetParam().ends_with("customized")) write_operators_file();
  provide_for_all_features();

  const GameRun run = run_game({SERVER_API_GAME, GetParam(), backend_.ip()}, kSmallStack);
  ASSERT_EQ(run.exit_code, 0);
  const size_t last_word = run.output.rfind(' ') + 1;
  EXPECT_EQ(run.output.substr(0, last_word),
            "extras:0 \n"
            "add:0 alive:0 up:0 delete:0 Ann=down\n"
            "add:0 alive:0 up:0 delete:0 Bob=down\n"
            "events:0 event:0 sessions:0 session:0 \n"
            "features:0 feature:0 example=123456789/cbf43926\n"
            "set:0 safe:0 Ann=2/3/012345678\n"
            "set:0 picture:0 Ann=0/seen/105/mine\n"
            "set:0 texts:0 Ann=1/good or ###/mine\n"
            "tickets:0 ticket:0 ");
  expect_at_backend({{commands::kAddUser, 2},
                     {commands::kTickUser, 2},
                     {commands::kDeleteUser, 2},
                     {commands::kServerApiEvent, 1},
                     {commands::kGameSession, 1},
                     {commands::kTicket, 1},
                     {commands::kSinkRequest, 1}});

  const std::string ticket = run.output.substr(last_word);
  EXPECT_GT(ticket.size(), 50u);
  Files written = files_in("C:\\TEMP");
  EXPECT_NE(written["kyt_sdk.log"].find("get ticket"), std::string::npos);
  for (const auto& [name, content] : written) {
    if (name.ends_with(".so")) continue;
    // Both the game's token and the one in the operator's file end with these words.
    EXPECT_EQ(content.find("'s secret"), std::string::npos) << name;
    EXPECT_EQ(content.find(ticket.substr(0, 40)), std::string::npos) << name;
  }
}

INSTANTIATE_TEST_SUITE_P(StartedBy, ServerApiGame,
                         testing::Values("yuf", "wezo", "without_proc", "yuf_customized",
                                         "wezo_customized"),
                         [](const auto& info) { return info.param; });

using AntibotGame = GameAndBackend;

TEST_F(AntibotGame, FindsEachOperationInItsSlot) {
  write_operators_file();
  backend_.answer(commands::kChannelData, [](const WireMessage& packet) {
    PunishClientReq order{};
    order.punish_type_ = 2;
    order.punish_duration_ = 60;
    order.punish_reason_len_ = 4;
    memcpy(order.punish_reason_, "fast", 4);
    return data_for_client(packet) +
           packet.reply(commands::kPunishClient, packed_record(order)).encode();
  });
  const GameRun run = run_game({ANTIBOT_GAME}, kSmallStack);
  EXPECT_EQ(run.exit_code, 0);
  EXPECT_EQ(run.output,
            "0=0 1=key 3=0 down:1234/5/77 fast:1234/5/77 2=0 4=0 5=0 8=0 9=0 "
            "10=1 11=1 12=0 13=0 14=0 14=-1 15=0 zero:1/2/3 one:1/2/3 ");
  expect_at_backend(
      {{commands::kAddUser, 1}, {commands::kPunishResult, 1}, {commands::kDeleteUser, 1}});

  const GameRun example = run_game({OBJECT_SERVER});
  EXPECT_EQ(example.exit_code, 0);
  EXPECT_EQ(example.output,
            "The backend has data for the PC of user 77\nUser 77 is thrown out: fast\n");
}

TEST_F(AntibotGame, HasItsPlayersAlsoWithoutABackend) {
  write_operators_file();
  backend_.stop();
  const GameRun run = run_game({ANTIBOT_GAME, "briefly"});
  EXPECT_EQ(run.exit_code, 0);
  EXPECT_TRUE(run.output.starts_with("0=5043001 1=key 3=0 ")) << run.output;
}

}  // namespace
