// A game that calls all functions in any order, and a backend that sends any bytes.
#include <gtest/gtest.h>

#include <random>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/temp_root.h"

namespace {

// The commands that the backend sends: all that belong to a plugin, one whose body is another
// message, and one that doesn't exist.
constexpr uint32_t kCommands[] = {300001,   300035,   300003,   300012, 300014, 300015, 300016,
                                  20140064, 25000014, 28000002, 300022, 300026, 300041, 970308,
                                  20140034, 20140048, 313015,   300027, 1};
// The commands that the backend answers with them.
constexpr uint32_t kHeard[] = {310039, 310043,  310041,   313030,  313003,
                               300004, 4340001, 57040009, 25000013};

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
