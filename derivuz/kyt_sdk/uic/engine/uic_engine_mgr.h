// UicEngineMgr keeps the dirty-word engine current while it answers.
//
//   UicEngineMgr engines;
//   engines.init({"vocabulary.txt"}, "special_words.txt", settings);
//   ...
//   const UicVerdict verdict = engines.uic_check({.if_replace = true}, text);
//
// Any number of threads may check texts at once. A new vocabulary is read and built
// on a thread of its own, and comes into force as a whole: until then, and
// while it can't be loaded or has no words, the one before answers. The other operations may
// come from any thread too.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>

#include "commlib/qollib/os/time/time_value.h"
#include "commlib/qollib/thread/thread_task.h"
#include "derivuz/kyt_sdk/uic/engine/engine_in_force.h"
#include "derivuz/kyt_sdk/uic/engine/uic_check.h"
#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary_file.h"

namespace kyt_sdk_impl {

class UicEngineMgr {
 public:
  // What the operations answer besides 0. The log, the bills and the statistics show the numbers.
  enum Failure : int32_t {
    kLoadNotStarted = -1,  // the file can't be read, or there is no thread for it
    kOtherLoadRuns = 102,
    kNoArgument = 400,  // no text, or no name of a file
    kTextNotJudged = 410,
    kSpecialWordsNotRead = 502,
  };

  UicEngineMgr();
  ~UicEngineMgr() { stop(); }

  // Starts the first load: 0 or kNoArgument. A missing vocabulary is an empty one, by which every
  // text is dirty. Further calls do nothing.
  int32_t init(const VocabularyFile& vocabulary, const std::string& special_words,
               const UicCheckSettings& settings);

  // Checks a terminated text, and masks it in place if asked to. The verdict's code is 0,
  // kNoArgument, or kTextNotJudged for one that the vocabulary couldn't judge. The rest of such a
  // verdict holds all the same.
  UicVerdict uic_check(const UicCheckRequest& request, char* text) const;
  int32_t uic_dirty_check_length(const char* text, uint32_t length) const;

  // Starts to load a vocabulary: 0, kOtherLoadRuns, kNoArgument or kLoadNotStarted.
  int32_t reload(const VocabularyFile& vocabulary);
  bool can_reload_backup() const;

  // 0, kNoArgument or kSpecialWordsNotRead.
  int32_t reload_special_words(const std::string& file);

  // Call it often. After a pause, it loads again what was there and could not be read or built:
  // memory, a thread or the folder's lock may be back.
  void repeat_failed_loads();

  void set_settings(const UicCheckSettings& settings);

  // Whether the first load has ended.
  bool is_main_engine_ready() const;
  // The number of words in force; -1 before the first load has ended.
  int32_t get_engine_word_num() const;

  // Waits for a load that runs. No other may be started meanwhile.
  void fini();
  // The same, but the load is given up.
  void stop();
  // Lets go of the vocabulary as well. init() may follow.
  void release();

 private:
  int32_t start_loader(const VocabularyFile& file);  // mutex_ is held
  void load();
  // Whether another try would be of no use.
  bool try_to_load(const VocabularyFile& file);
  void use_vocabulary(std::shared_ptr<const Vocabulary> vocabulary);
  // Makes an engine of the parts below and puts it into force. mutex_ is held.
  void renew_engine();

  EngineInForce in_force_;

  mutable std::mutex mutex_;  // over all that follows
  std::shared_ptr<const Vocabulary> vocabulary_;
  std::shared_ptr<const SpecialCharacters> special_characters_;
  UicCheckSettings settings_;
  bool inited_ = false;
  bool loading_ = false;
  Qol_Thread_Task loader_;
  std::atomic<bool> stopping_{false};

  // What was asked for last, and whether it has yet to come into force.
  VocabularyFile vocabulary_file_;
  std::string special_words_file_;
  bool owes_vocabulary_ = false;
  bool owes_special_words_ = false;
  int32_t repetitions_ = 0;
  QOL_Time_Value next_repetition_;  // uptime
};

}  // namespace kyt_sdk_impl
