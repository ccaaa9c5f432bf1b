// Games that were built for any of the tables of the text check, each in a process of its own.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"

namespace {

struct Game {
  const char* getter;
  const char* output;  // see testing/text_check_game.cpp
};

constexpr Game kGames[] = {
    {"interf_text", "name:0=2/good or *** text:0 | Ann=2/good or *** "},
    {"interf_multi_text", "texts:0 | Ann=0/good 2/*** "},
    {"interf_v5_ex", "text:0 now:0=Ann=2/good or *** and 0 pic:2,1 | Ann=2/good or *** and 0 "},
    {"interf_v2", "name:0=2/good or *** text:0 | Ann=2/good or *** "},
    {"interf_v3", "name:0=2/good or *** text:0 | Ann=2/good or *** "},
    {"interf_v3_ex", "name:0=2/good or *** text:0 | Ann=2/good or *** "},
    {"interf_vsp_mbgame",
     "name:0=2/good or *** text:0 category:0 | Ann=2/good or *** Ann=category 0 "},
    {"interf_multi_text_v3_ex", "texts:0 | Ann=0/good 2/*** "},
    {"interf_multi_text_vsp_mbgame", "texts:0 | Ann=0/good 2/*** "},
    {"interf_ext", "name:0=2/good or *** text:0 | Ann=2/good or *** "},
    {"interf_vsp", "name:0=2/good or *** text:0 category:0 | Ann=2/good or *** Ann=category 0 "},
    {"interf_v4",
     "name:0=2/good or *** text:0 later:0 now:0=Ann=2/good or *** of 1 pic:2 "
     "| Ann=2/good or *** Ann=2/good or *** of 1 "},
};

// Makes "bad" a dirty word. `settings` is XML for the section of the text check.
void configure(const TempRoot& root, const std::string& settings,
               const char* vocabulary = "vocabulary.txt") {
  write_vocabulary(vocabulary, "12 bad 1\n");
  std::ofstream(root.path() + "/TEMP/kytsdk_cfg/kyt_sdk_conf.xml")
      << "<Config><uic_config_>" << settings << "</uic_config_></Config>";
}

TEST(TextCheckTables, BringOneVerdictOnEachText) {
  const TempRoot root;
  configure(root, "<use_backend_check_>0</use_backend_check_>");
  const StandInBackend backend;
  for (const Game& game : kGames) {
    const GameRun run = run_game({TEXT_CHECK_GAME, game.getter, backend.ip()}, kSmallStack);
    EXPECT_EQ(run.exit_code, 0) << game.getter;
    EXPECT_EQ(run.output, game.output) << game.getter;
  }
}

TEST(TextCheck, ReadsItsWordsUnderAnyNameThatTheSettingsGiveThem) {
  const TempRoot root;
  configure(root,
            "<use_backend_check_>0</use_backend_check_>"
            "<vocabulary_path_>our_words.txt</vocabulary_path_>",
            "our_words.txt");
  const StandInBackend backend;
  const GameRun run = run_game({TEXT_CHECK_GAME, kGames[0].getter, backend.ip()});
  EXPECT_EQ(run.output, kGames[0].output);
}

TEST(TextCheck, BringsOneVerdictOnEachLineOfACrowd) {
  const TempRoot root;
  configure(root, "<backend_check_timeout_>50</backend_check_timeout_>");
  const StandInBackend backend;  // it stays silent
  EXPECT_EQ(run_game({CROWD_GAME, backend.ip()}).exit_code, 0);
}

TEST(TextCheck, RefusesNoLineOfABurstAndTellsNothingAfterARelease) {
  const TempRoot root;
  configure(root, "<backend_check_timeout_>50</backend_check_timeout_>");
  const StandInBackend backend;  // it stays silent
  EXPECT_EQ(run_game({RUSH_GAME, backend.ip(), "burst"}).output, "40000 taken, 40000 verdicts");
  EXPECT_EQ(run_game({RUSH_GAME, backend.ip(), "release"}).output, "50 taken, 1 verdicts");
}

TEST(TextCheck, WaitsForAGameThatIsStuck) {
  const TempRoot root;
  configure(root, "<use_backend_check_>0</use_backend_check_>");
  const StandInBackend backend;
  EXPECT_EQ(run_game({STUCK_GAME, backend.ip()}).exit_code, 0);
}

}  // namespace
