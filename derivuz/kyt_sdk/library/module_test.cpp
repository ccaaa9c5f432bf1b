// How a game with a module ends.
#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/temp_root.h"
#include "testing/modules/module_files.h"

namespace {

TEST(GameWithAModule, EndsItBeforeItsStaticObjects) {
  const TempRoot root;
  put_in_folder({{"pbc.so", built_module("statics")},
                 {"kyt_sdk_conf.xml", config_with({{"pbc", "pbc.so"}})}});
  const StandInBackend backend;
  const struct {
    const char* end;
    const char* output;
  } kCases[] = {
      {"release", "fini exit ~message ~init ~load "},
      {"exit", "exit fini ~message ~init ~load "},
  };
  for (int round = 0; round < 5; ++round) {
    for (const auto& c : kCases) {
      const GameRun run = run_game({MODULE_GAME, backend.ip(), c.end}, kSmallStack);
      EXPECT_EQ(run.exit_code, 0) << c.end;
      EXPECT_EQ(run.output, c.output);
    }
  }
}

}  // namespace
