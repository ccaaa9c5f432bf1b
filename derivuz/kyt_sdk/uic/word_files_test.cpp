/*
 * Runs WordFiles with a real engine on files in a temporary folder, and tells by the masks which
 * words are loaded. Loads run in the background, so the tests wait for them with fini() before
 * they look. Time passes only when a test moves the clock, which makes the interval between two
 * looks exact to the second.
 */
#include "derivuz/kyt_sdk/uic/word_files.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

class FilesOfWords : public testing::Test {
 protected:
  static constexpr std::chrono::seconds kInterval{15};  // the default of check_engine_interval_
  void start_with(const char* words) {
    write_vocabulary("vocabulary.txt", words);
    KytSdkVocabularyChoice::set_is_use_enc_by_local_file();
    EXPECT_EQ(files_.init(), 0);
  }

  // Waits until no load runs any more, and returns the masked text.
  std::string masked(std::string text) {
    engine_.fini();  // only waits
    engine_.uic_check({.if_replace = true}, text.data());
    return text.c_str();
  }

  // Members are destroyed from the last to the first: files_ refers to engine_ and must go before
  // it, and the folder and the clock outlast both.
  TempRoot root_;
  HandMovedClock clock_;
  UicEngineMgr engine_;
  WordFiles files_{&engine_};
};

TEST_F(FilesOfWords, AreLoadedWhenTheyWereReplaced) {
  start_with("12 old 1\n");
  EXPECT_EQ(masked("old a1 a\u26051"), "*** a1 a\u26051");
  write_vocabulary("vocabulary.txt", "12 a1 1\n");
  files_.update_conf();
  EXPECT_EQ(masked("old a1 a\u26051"), "old ** a\u26051");
  write_vocabulary("special_words.txt", "\ufeff\u2605\n");
  files_.update_conf();
  EXPECT_EQ(masked("old a1 a\u26051"), "old ** ***");
}

TEST_F(FilesOfWords, WaitForTheLoadThatRuns) {
  start_with("12 old 1\n");
  engine_.fini();
  // Keeps a load running until write() is called, so that update_conf() below surely meets a busy
  // engine.
  SlowVocabulary other("other.txt");
  EXPECT_EQ(engine_.reload({"other.txt"}), 0);

  write_vocabulary("vocabulary.txt", "12 newer 1\n");
  files_.update_conf();
  other.write("12 other 1\n");
  // The other load has ended, but nobody has called proc() yet, so the newer file still waits.
  EXPECT_EQ(masked("other newer"), "***** newer");
  files_.proc();
  EXPECT_EQ(masked("other newer"), "other *****");
}

TEST_F(FilesOfWords, AreLookedAtNowAndThenWhileThereAreNoWords) {
  clock_.advance(kInterval + std::chrono::seconds(1));
  start_with("");
  engine_.fini();
  files_.proc();
  EXPECT_EQ(masked("good bad"), "********");

  write_vocabulary("vocabulary.txt", "12 bad 1\n");
  // Exactly 15 seconds since init() is not enough, as the interval must be exceeded. One second
  // more makes proc() look.
  clock_.advance(kInterval);
  files_.proc();
  EXPECT_EQ(masked("good bad"), "********");
  clock_.advance(std::chrono::seconds(1));
  files_.proc();
  EXPECT_EQ(masked("good bad"), "good ***");
}

TEST_F(FilesOfWords, MayComeAfterTheStart) {
  KytSdkVocabularyChoice::set_is_use_enc_by_local_file();  // there is no vocabulary
  EXPECT_EQ(files_.init(), 0);
  write_vocabulary("vocabulary.txt", "12 bad 1\n");
  // No update_conf() is called: proc() alone has to find the file, which differs from the missing
  // one that init() noted.
  clock_.advance(kInterval + std::chrono::seconds(1));
  files_.proc();
  EXPECT_EQ(masked("good bad"), "good ***");
}

// Each longer file is found one interval after the last and makes the next check look again. When
// a check finds the file unchanged, the copy counts as complete and proc() stops looking, so the
// shortened file at the end is not loaded.
TEST_F(FilesOfWords, AreLoadedAgainUntilAllHaveBeenCopied) {
  const auto masked_now = [this] {
    const std::string text = masked("one two three");
    files_.proc();  // games call this all the time, also when the copy hasn't gone on yet
    return text;
  };
  const auto masked_after = [&](const char* words) {
    write_vocabulary("vocabulary.txt", words);
    clock_.advance(kInterval + std::chrono::seconds(1));
    files_.proc();
    return masked_now();
  };
  start_with("12 one 1\n12 tw");
  files_.update_conf();
  EXPECT_EQ(masked_now(), "*** two three");
  EXPECT_EQ(masked_after("12 one 1\n12 two 1\n12 thr"), "*** *** three");
  EXPECT_EQ(masked_after("12 one 1\n12 two 1\n12 three 1\n"), "*** *** *****");
  clock_.advance(kInterval + std::chrono::seconds(1));
  files_.proc();
  EXPECT_EQ(masked_after("12 one 1\n"), "*** *** *****") << "the copy was complete";
}

TEST_F(FilesOfWords, AreNotLoadedAgainForNothing) {
  start_with("bad\n");  // no line of a vocabulary
  engine_.fini();
  // Created after the first load has ended, so that it catches what the later check logs and not
  // what that load had to say.
  const LogLines errors(QOL_LIB::kLogError);
  clock_.advance(kInterval + std::chrono::seconds(1));
  files_.proc();
  // If proc() had started a load by mistake, its errors would be logged by the time this returns.
  engine_.fini();
  EXPECT_EQ(errors.text(), "");
}

}  // namespace
}  // namespace kyt_sdk_impl
