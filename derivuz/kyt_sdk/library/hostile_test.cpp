// A game that calls all functions in any order, and a backend that sends any bytes.
#include <gtest/gtest.h>

#include <random>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/temp_root.h"

namespace {

using namespace kyt_sdk_impl::commands;

// The commands that the backend sends. The last one doesn't exist.
constexpr uint32_t kCommands[] = {kDataForClient,
                                  kMoreDataForClient,
                                  kPunishClient,
                                  kSafeModeStatus,
                                  kSafeModePageReply,
                                  kSafeModeResult,
                                  kForTextModule,
                                  kMultiTextReply,
                                  kTextReply,
                                  kMoreForTextModule,
                                  kVerifyResult,
                                  kManageUrlReply,
                                  kVerifyMethodsReply,
                                  kDataQueryReply,
                                  kProfileReply,
                                  kPictureReply,
                                  kWrappedFrame,
                                  kDataForGame,
                                  1};
// The commands that it answers, each with a command from the list above.
constexpr uint32_t kHeard[] = {kAddUser,     kTickUser,        kDeleteUser,
                               kChannelData, kAntiData,        kPunishResult,
                               kTokenReport, kDataToClientAck, kTextRequest};

std::string any_body(std::minstd_rand& random) {
  std::string body(random() % 8 == 0 ? random() % 60000 : random() % 100, '\0');
  for (char& byte : body) byte = static_cast<char>(random() % 4 ? random() % 3 : random());
  if (body.size() > 9 && random() % 2) body[8] = '\0', body[9] = '\1';  // data for a client
  return body;
}

class HostileGame : public testing::TestWithParam<int> {};  // the seed of all its choices

TEST_P(HostileGame, ComesToItsEnd) {
  const TempRoot root;
  StandInBackend backend;
  std::minstd_rand random(GetParam() + 1);
  for (const uint32_t command : kHeard) {
    backend.answer(command, [&random](const WireMessage& heard) {
      const uint32_t answer = kCommands[random() % std::size(kCommands)];
      return heard.reply(answer, any_body(random)).encode();
    });
  }
  EXPECT_EQ(
      run_game({HOSTILE_GAME, backend.ip(), std::to_string(GetParam())}, kSmallStack).exit_code, 0);
}

INSTANTIATE_TEST_SUITE_P(Seed, HostileGame, testing::Range(0, 24));

}  // namespace
