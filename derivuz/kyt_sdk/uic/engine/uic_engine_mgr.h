// UicEngineMgr keeps the dirty-word engine current while it answers.
//
//   UicEngineMgr engines;
//   engines.init({"vocabulary.txt"}, "special_words.txt", settings);
//   ...
//   const UicVerdict verdict = engines.uic_check({.if_replace = true}, text);
//
// Any number of threads may check texts at once. A new vocabulary is read and built on a thread of
// its own, and comes into force as a whole. Until then, texts are checked by the old vocabulary,
// which also stays when the new one can't be loaded or has no words. The other operations may come
// from any thread too.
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
    kLoadNotStarted = -1,  // the file can't be read, or no thread could be started
    kOtherLoadRuns = 102,
    kNoArgument = 400,  // no text, or no name of a file
    kTextNotJudged = 410,
    kSpecialWordsNotRead = 502,
  };

  UicEngineMgr();
  ~UicEngineMgr() { stop(); }

  // Starts the first load. Returns 0, or kNoArgument if the vocabulary has no name. If the load
  // can't start, for example because there is no such file, an empty vocabulary comes into force,
  // and every text counts as dirty. Further calls do nothing.
  int32_t init(const VocabularyFile& vocabulary, const std::string& special_words,
               const UicCheckSettings& settings);

  // Checks a text that ends with a NUL, and masks it in place if the request says so. The verdict's
  // code is 0, kNoArgument without a text, or kTextNotJudged if the vocabulary couldn't judge the
  // text. With kTextNotJudged too, the verdict's result says whether the text counts as dirty.
  UicVerdict uic_check(const UicCheckRequest& request, char* text) const;
  // See UicMydirty.
  int32_t uic_dirty_check_length(const char* text, uint32_t length) const;

  // Starts to load a vocabulary. Returns 0, kOtherLoadRuns, kNoArgument or kLoadNotStarted.
  int32_t reload(const VocabularyFile& vocabulary);
  // Returns whether reload() can start a load, since no other one runs. The log calls a vocabulary
  // that is being loaded the backup engine.
  bool can_reload_backup() const;

  // Returns 0, kNoArgument or kSpecialWordsNotRead.
  int32_t reload_special_words(const std::string& file);

  // Call this often. If a file was there, but could not be read or built, this loads the file
  // again, with longer and longer pauses: what was lacking, such as memory or its key, may be there
  // by then.
  void repeat_failed_loads();

  void set_settings(const UicCheckSettings& settings);

  // Returns whether a vocabulary is in force, even an empty one. Before the first load has ended,
  // none is.
  bool is_main_engine_ready() const;
  // Returns the number of words in force, or -1 if no vocabulary is.
  int32_t get_engine_word_num() const;

  // Waits until the load that runs has ended. The caller must not start another load meanwhile.
  void fini();
  // Tells the load that runs to give up, and then waits as fini() does.
  void stop();
  // Does what stop() does, and lets go of the vocabulary. Another init() may follow.
  void release();

 private:
  int32_t start_loader(const VocabularyFile& file);  // the caller must hold mutex_
  void load();
  // Returns false if another try may help. After true, the vocabulary is in force, or its file is
  // of no use.
  bool try_to_load(const VocabularyFile& file);
  void use_vocabulary(std::shared_ptr<const Vocabulary> vocabulary);
  // Makes an engine of the vocabulary, the special characters and the settings below, and puts it
  // into force. The caller must hold mutex_.
  void renew_engine();

  EngineInForce in_force_;

  mutable std::mutex mutex_;  // guards the members below; uic_engine_mgr.cpp tells how
  std::shared_ptr<const Vocabulary> vocabulary_;
  std::shared_ptr<const SpecialCharacters> special_characters_;
  UicCheckSettings settings_;
  bool inited_ = false;
  bool loading_ = false;
  Qol_Thread_Task loader_;
  std::atomic<bool> stopping_{false};

  // The files that were asked for last, and whether each has yet to come into force.
  VocabularyFile vocabulary_file_;
  std::string special_words_file_;
  bool owes_vocabulary_ = false;
  bool owes_special_words_ = false;
  int32_t repetitions_ = 0;         // of failed loads, since everything was in force
  QOL_Time_Value next_repetition_;  // uptime
};

}  // namespace kyt_sdk_impl
