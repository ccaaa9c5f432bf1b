/*
 * Drives an engine manager through loads, reloads and failures of its files, and judges the
 * outcome by how sample texts come back. A test writes a vocabulary, starts a load with init() or
 * reload(), waits for the loader's thread with fini(), and then checks a text; without fini(), the
 * check could still meet the old words. What only the loader notices shows in counters, in the
 * log, or in words that stayed the same.
 */
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <thread>
#include <vector>

#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/log_shipping.h"
#include "derivuz/kyt_sdk/base/log/net_log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "testing/eventually.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace {

using namespace kyt_sdk_impl;
using KytSdkFileUtility::kLockFile;

const VocabularyFile kPlain = {"vocabulary.txt", false};
const VocabularyFile kEncrypted = {"vocabulary.enc.txt", true};

class EngineMgr : public testing::Test {
 protected:
  EngineMgr() { write_test_keys(); }

  // Returns the verdict's code and the masked text.
  std::string check(std::string text) {
    // The check masks in place, so it gets this function's own copy. Masks can make the text
    // shorter, so c_str() ends the answer at the first NUL.
    const UicVerdict verdict = engines_.uic_check({.if_replace = true}, text.data());
    return std::to_string(verdict.code) + " " + text.c_str();
  }

  static uint64_t counted(KytSdkStatId id, uint32_t sub_id) {
    return KytSdkReporter::instance().value(id, KytSdkFramework::get_game_id(), sub_id);
  }

  // Declared before engines_, so it is destroyed after it: the manager's destructor first waits
  // for a load that may still run.
  TempRoot root_;
  UicEngineMgr engines_;
};

TEST_F(EngineMgr, TakesEveryTextForDirtyUntilThereAreWords) {
  EXPECT_FALSE(engines_.is_main_engine_ready());
  EXPECT_EQ(engines_.get_engine_word_num(), -1);
  EXPECT_EQ(check("good"), "410 ****");

  EXPECT_EQ(engines_.init(kPlain, "special_words.txt", {}), 0) << "the file may come later";
  EXPECT_TRUE(engines_.is_main_engine_ready());
  EXPECT_EQ(engines_.get_engine_word_num(), 0);
  EXPECT_EQ(check("good"), "410 ****");

  write_vocabulary(kPlain.name, "12 bad 1\n12 worse 1\n");
  EXPECT_EQ(engines_.reload(kPlain), 0);
  engines_.fini();
  EXPECT_EQ(engines_.get_engine_word_num(), 2);
  EXPECT_EQ(check("good or bad"), "0 good or ***");
}

TEST_F(EngineMgr, NeedsNoSpecialWords) {
  write_vocabulary(kPlain.name, "12 bad 1\n");
  const LogLines errors(QOL_LIB::kLogError);
  engines_.init(kPlain, "special_words.txt", {});
  engines_.fini();
  EXPECT_EQ(errors.text(), "");
}

TEST_F(EngineMgr, KeepsItsWordsWhenALoadFails) {
  write_vocabulary(kPlain.name, "12 bad 1\n");
  write_vocabulary(kEncrypted.name, "this was never encrypted, but fits the size ... ");
  engines_.init(kPlain, "special_words.txt", {});
  engines_.fini();

  const uint64_t failed_before = counted(KytSdkStatId::kEncryptedLoadsFailed, 5);
  // A missing file and a missing name are refused at once. The encrypted file is there, so
  // reload() returns 0, and only the counter tells after fini() that the load failed.
  EXPECT_EQ(engines_.reload({"missing.txt", false}), -1);
  EXPECT_EQ(engines_.reload({"", false}), 400);
  EXPECT_EQ(engines_.reload(kEncrypted), 0);
  engines_.fini();
  EXPECT_EQ(counted(KytSdkStatId::kEncryptedLoadsFailed, 5), failed_before + 1);
  EXPECT_EQ(check("good or bad"), "0 good or ***");

  // An empty file, lines without numbers and a broken character give no words. reload() still
  // returns 0, since the loader finds that out later.
  for (const char* wordless : {"", "bad\nworse\n", "12 b\xE4se 1\n"}) {  // the last isn't UTF-8
    write_vocabulary(kPlain.name, wordless);
    EXPECT_EQ(engines_.reload(kPlain), 0);
    engines_.fini();
    EXPECT_EQ(check("good or bad"), "0 good or ***");
  }
}

TEST_F(EngineMgr, AFirstLoadThatFailsLeavesEveryTextDirty) {
  write_vocabulary(kEncrypted.name, "short");
  EXPECT_EQ(engines_.init(kEncrypted, "special_words.txt", {}), 0);
  engines_.fini();
  // With no older words to keep, the failed load brings an empty vocabulary into force, hence 0
  // and not -1.
  EXPECT_EQ(engines_.get_engine_word_num(), 0);
  EXPECT_EQ(check("good"), "410 ****");
}

// An operator has hundreds of servers, and doesn't read the log of each.
TEST_F(EngineMgr, TellsTheBackendOfWordsThatCantBeUsed) {
  static std::string told;
  const auto take = [](const ShippedLine& line) {
    told += line.text;
    return 0;
  };
  static constexpr LogShipper kBackend = {.is_ready = [] { return true; }, .ship = take};
  KytSdkNetLogMsg& log = KytSdkNetLogMsg::instance();
  log.initialize(KytSdkNetLogMsg::kLogToBackend, {});
  log.set_log_level(kLogError);
  set_log_shipper(&kBackend);
  // This fails before a thread is started, so no fini() is needed.
  engines_.reload({"gone.txt"});
  Vocabulary("12 bad");
  set_log_shipper(nullptr);
  log.finalize();
  for (const char* line : {"[kyt_sdk_impl::UicEngineMgr::start_loader] in UicMydirty::"
                           "reload_vocabulary, access file failed: gone.txt",
                           "] format error in line 1"}) {
    EXPECT_NE(told.find(line), told.npos) << told;
  }
}

TEST_F(EngineMgr, RunsOneLoadAtATime) {
  write_vocabulary(kPlain.name, "12 old 1\n");
  engines_.init(kPlain, "special_words.txt", {});
  engines_.fini();

  // This load can't end before slow.write(), so the calls in between are sure to meet it under
  // way.
  SlowVocabulary slow("slow.txt");
  EXPECT_EQ(engines_.reload({"slow.txt"}), 0);
  EXPECT_FALSE(engines_.can_reload_backup());
  EXPECT_EQ(engines_.reload(kPlain), 102);
  EXPECT_EQ(check("old new"), "0 *** new");

  slow.write("12 new 1\n");
  engines_.fini();
  EXPECT_TRUE(engines_.can_reload_backup());
  EXPECT_EQ(check("old new"), "0 old ***");
}

TEST_F(EngineMgr, ReloadsSpecialWords) {
  write_vocabulary(kPlain.name, "12 a1 1\n");
  engines_.init(kPlain, "special_words.txt", {});
  engines_.fini();
  // The hyphen alone would be skipped, but the star isn't special yet, so a and 1 don't join.
  EXPECT_EQ(check("a\u2605-1"), "0 a\u2605-1");

  EXPECT_EQ(engines_.reload_special_words("special_words.txt"), 502);
  write_vocabulary("special_words.txt", "\u2606 white\r\n\u2605\r\nxx\r\n\uff65\r\n");
  const HandMovedClock clock;  // stands still, so the reload takes no time
  const uint64_t before = counted(KytSdkStatId::kSpecialWordsReloads, 10);
  EXPECT_EQ(engines_.reload_special_words("special_words.txt"), 0);
  EXPECT_EQ(counted(KytSdkStatId::kSpecialWordsReloads, 10), before + 1);
  // No fini() here: the characters are in force once the call returns. The star and the hyphen are
  // masked along with a and 1, which makes four masks.
  EXPECT_EQ(check("a\u2605-1"), "0 ****");
  EXPECT_EQ(check("a\uff651"), "0 ***") << "a half-width form";
  // The line xx has two characters, and doesn't make x a special one.
  EXPECT_EQ(check("ax1"), "0 ax1");
}

TEST_F(EngineMgr, NeverJudgesByHalfAVocabulary) {
  // Two vocabularies of 50,000 words, each with words of its own at both ends.
  std::string filling;
  for (int i = 0; i < 50'000; ++i) filling += "12 " + std::to_string(i) + "x 1\n";
  // A vocabulary cut short would know aa but not zz, and a mixture of the two would mask words of
  // both.
  const std::string first = "12 aa 1\n" + filling + "12 zz 1\n";
  const std::string second = "12 bb 1\n" + filling + "12 yy 1\n";
  write_vocabulary(kPlain.name, first);
  engines_.init(kPlain, "special_words.txt", {});
  engines_.fini();

  std::atomic<bool> done{false};
  std::atomic<int> halves{0};
  std::vector<std::thread> players;
  for (int i = 0; i < 3; ++i) {
    players.emplace_back([&] {
      while (!done) {
        const std::string text = check("aa zz bb yy");
        // Either both words of one vocabulary are masked and both of the other untouched, or the
        // text was judged by a half.
        if (text != "0 ** ** bb yy" && text != "0 aa zz ** **") ++halves;
      }
    });
  }
  for (int round = 0; round < 2; ++round) {
    write_encrypted_vocabulary(kEncrypted.name, second);
    EXPECT_EQ(engines_.reload(kEncrypted), 0);
    engines_.fini();
    EXPECT_EQ(check("aa zz bb yy"), "0 aa zz ** **");
    write_vocabulary(kPlain.name, first);
    EXPECT_EQ(engines_.reload(kPlain), 0);
    engines_.fini();
    EXPECT_EQ(check("aa zz bb yy"), "0 ** ** bb yy");
  }
  // The players loop until this is set, so it must come before join(). The checks above are
  // EXPECTs because an early return would destroy threads that still run, which ends the program.
  done = true;
  for (std::thread& player : players) player.join();
  EXPECT_EQ(halves, 0);
}

TEST_F(EngineMgr, LoadsAgainWhatItCouldNotRead) {
  write_vocabulary(kPlain.name, "12 a1 1\n");
  write_vocabulary("special_words.txt", "\u2605\n");
  QOL_OS::mkdir(kLockFile);  // a folder can't be opened as the lock file
  engines_.init(kPlain, "special_words.txt", {});
  engines_.fini();
  EXPECT_EQ(check("good"), "410 ****");

  QOL_OS::rmdir(kLockFile);
  // No clock is moved here, so the first repetition has to come without a pause. It must load both
  // files: a1 is found across the star only if the star is special.
  engines_.repeat_failed_loads();
  engines_.fini();
  EXPECT_EQ(check("good a\u26051"), "0 good ***");
}

TEST_F(EngineMgr, LoadsWordsThoughAFrozenProcessHoldsTheFoldersLock) {
  write_vocabulary(kPlain.name, "12 a1 1\n");
  write_vocabulary("special_words.txt", "\u2605\n");
  QOL_File_Lock frozen_process;
  frozen_process.open(kLockFile, O_CREAT, 0600);
  // Nothing releases the lock before the text is checked, so the load has to manage without it.
  frozen_process.lock_write();
  engines_.init(kPlain, "special_words.txt", {});
  engines_.fini();
  EXPECT_EQ(check("good a\u26051"), "0 good ***");
}

TEST_F(EngineMgr, GivesALoadUpWhenItIsStopped) {
  SlowVocabulary slow("slow.txt");
  engines_.init({"slow.txt"}, "special_words.txt", {});
  const LogLines log(QOL_LIB::kLogInfo);
  // stop() waits for the load, and the load for slow.write(), so stop() needs a thread of its own.
  const auto stopped = std::async(std::launch::async, [this] { engines_.stop(); });
  EXPECT_TRUE(
      eventually([&] { return log.text().find("wait enging loading") != std::string::npos; }));
  // Written only after stop() is seen waiting. Any earlier, the load could end before it is told
  // to give up, and the words would come into force.
  slow.write("12 bad 1\n");
  stopped.wait();
  EXPECT_FALSE(engines_.is_main_engine_ready());
}

}  // namespace
