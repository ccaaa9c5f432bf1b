// How checks, loads and settings meet.
//
// A check takes the engine in force and needs nothing else. An engine never changes, and lives for
// as long as a check uses it. So no check waits for a load.
//
// Everything else is guarded by mutex_, which no thread holds while it reads a file or builds a
// vocabulary. A thread that has a new vocabulary, new special words or new settings locks mutex_,
// stores them in their member, and makes a new engine of all the members. So all three may change
// at the same time, and no change is lost.
//
// Only one loader runs at a time: while loading_ is true, no other one is started. The loader reads
// vocabulary_file_ without mutex_, because that only changes when a loader is started. The last
// thing that a loader does is to set loading_ to false. So a thread that finds loading_ false may
// join the loader's thread while holding mutex_: the join takes only a moment.
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"

#include <algorithm>
#include <exception>
#include <utility>

#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint64_t kLoaderStackBytes = 8 << 20;

bool is_there(const std::string& name) {
  return QOL_OS::access(KytSdkFileUtility::kConfigFolder + name, F_OK) == 0;
}

bool is_readable(const std::string& name) {
  return QOL_OS::access(KytSdkFileUtility::kConfigFolder + name, R_OK) == 0;
}

}  // namespace

UicEngineMgr::UicEngineMgr() : special_characters_(std::make_shared<SpecialCharacters>()) {
  renew_engine();
}

void UicEngineMgr::renew_engine() {
  in_force_.replace(std::make_shared<UicMydirty>(vocabulary_, special_characters_, settings_));
}

int32_t UicEngineMgr::init(const VocabularyFile& vocabulary, const std::string& special_words,
                           const UicCheckSettings& settings) {
  if (vocabulary.name.empty()) {
    SDK_LOG(kLogError, "init dirty mgr fail, dirty file is NULL");
    return kNoArgument;
  }
  {
    const std::lock_guard guard(mutex_);
    if (inited_) {
      SDK_LOG(kLogInfo, "not need reinit");
      return 0;
    }
  }
  SDK_LOG(kLogInfo, "init dirty mgr, dirty file is :%s", vocabulary.name.c_str());
  set_settings(settings);
  SDK_LOG(kLogInfo, "use special word: %s", special_words.c_str());
  if (reload_special_words(special_words) != 0) {  // the check works without them
    SDK_LOG(kLogInfo, "reload_special_words_path failed, file: %s", special_words.c_str());
  }
  SDK_LOG(kLogInfo, "[idx:0] dirty engine init start, use dirty file: %s", vocabulary.name.c_str());
  if (reload(vocabulary) == kLoadNotStarted) {
    SDK_LOG(kLogError,
            "[idx:0] vocabulary path = %s, but the file is unaccessable, so build a null "
            "vocabulary lib",
            vocabulary.name.c_str());
    use_vocabulary(std::make_shared<Vocabulary>(""));
  }
  SDK_LOG(kLogInfo, "init dirty mgr all succ, dirty file is :%s", vocabulary.name.c_str());
  const std::lock_guard guard(mutex_);
  inited_ = true;
  return 0;
}

UicVerdict UicEngineMgr::uic_check(const UicCheckRequest& request, char* text) const {
  if (!text) {
    SDK_LOG_LIMITED(kLogError, "nullptr param");
    return {.code = kNoArgument};
  }
  UicVerdict verdict = in_force_.get()->uic_check(request, text);
  if (verdict.code != 0) {
    SDK_LOG_LIMITED(kLogError, "check fail, ret:%d", verdict.code);
    if (verdict.code == UicMydirty::kUnreadableText) count(KytSdkStatId::kTextsUnreadable);
    verdict.code = kTextNotJudged;
  }
  return verdict;
}

int32_t UicEngineMgr::uic_dirty_check_length(const char* text, uint32_t length) const {
  return in_force_.get()->uic_dirty_check_length(text, length);
}

int32_t UicEngineMgr::reload(const VocabularyFile& file) {
  const std::lock_guard guard(mutex_);
  if (loading_) {
    SDK_LOG(kLogInfo, "Can't load now");
    return kOtherLoadRuns;
  }
  if (file.name.empty()) {
    SDK_LOG(kLogFatal, "error dirty file");
    return kNoArgument;
  }
  const char* const name = file.name.c_str();
  SDK_LOG(kLogInfo, "backup engine start loading file:%s", name);
  const int32_t result = start_loader(file);
  SDK_LOG(kLogInfo, "backup engine start load over:%s, ret:%d", name, result);
  if (result != 0 && inited_) {  // a game may well start without a vocabulary
    SDK_LOG(kLogFatal, "backup engine try loading failed:%s, ret:%d", name, result);
  }
  return result;
}

int32_t UicEngineMgr::start_loader(const VocabularyFile& file) {
  if (!is_readable(file.name)) {
    owes_vocabulary_ = false;
    SDK_LOG(kLogError, "in UicMydirty::reload_vocabulary, access file failed: %s",
            file.name.c_str());
    return kLoadNotStarted;
  }
  loader_.join_thread();  // the last load has ended, but its thread may still be ending
  vocabulary_file_ = file;
  owes_vocabulary_ = true;
  constexpr int32_t kDetachState = 1;  // has no effect: the thread can be joined
  loading_ = loader_.start_thread([this] { load(); }, kDetachState, kLoaderStackBytes) == 0;
  return loading_ ? 0 : kLoadNotStarted;
}

// Runs on the loader's thread.
void UicEngineMgr::load() {
  const QOL_OS::InterruptibleScope scope(stopping_);
  bool settled = false;
  try {
    settled = try_to_load(vocabulary_file_);
  } catch (const std::exception& error) {  // no memory, or stopped: the old engine stays
    SDK_LOG(stopping_ ? kLogInfo : kLogError, "%s: %s", vocabulary_file_.name.c_str(),
            error.what());
  }
  const std::lock_guard guard(mutex_);
  owes_vocabulary_ = !settled;
  loading_ = false;
}

bool UicEngineMgr::try_to_load(const VocabularyFile& file) {
  SDK_LOG(kLogInfo, "[idx:0] thread start load words. encrypt type:%d, file_name:%s",
          file.encrypted, file.name.c_str());
  std::string text;
  const int32_t result = read_vocabulary(file, &text);
  if (file.encrypted) {
    count(
        result == 0 ? KytSdkStatId::kEncryptedLoadsSucceeded : KytSdkStatId::kEncryptedLoadsFailed,
        result);
    SDK_LOG(kLogInfo, "[idx:0] after task, result = %d", result);
  }
  if (result != 0) {
    SDK_LOG(kLogError, "[idx:0] fail to reload engine, result = %d, file: %s", result,
            file.name.c_str());
    if (!is_main_engine_ready()) use_vocabulary(std::make_shared<Vocabulary>(""));
    // Any other failure may pass: a file that can't be deciphered, for example, may lack its key.
    return result == VocabularyFile::kWrongSize;
  }
  auto vocabulary = std::make_shared<Vocabulary>(text);
  if (vocabulary->size() == 0 && get_engine_word_num() > 0) {  // it would make every text dirty
    SDK_LOG(kLogError, "[idx:0] fail to reload engine, no word in file: %s", file.name.c_str());
    return true;
  }
  use_vocabulary(std::move(vocabulary));
  SDK_LOG(kLogInfo, "[idx:0] succ to reload engine, result = 0, notify observer: %d words of %s",
          get_engine_word_num(), file.name.c_str());
  return true;
}

void UicEngineMgr::use_vocabulary(std::shared_ptr<const Vocabulary> vocabulary) {
  const std::lock_guard guard(mutex_);
  vocabulary_ = std::move(vocabulary);
  renew_engine();
}

bool UicEngineMgr::can_reload_backup() const {
  const std::lock_guard guard(mutex_);
  return !loading_;
}

int32_t UicEngineMgr::reload_special_words(const std::string& file) {
  if (file.empty()) {
    SDK_LOG(kLogError, "reload spical words fail");
    return kNoArgument;
  }
  SDK_LOG(kLogInfo, "reload spcial words, file is :%s", file.c_str());
  const QOL_Time_Value start = QOL_OS::get_uptime();
  {
    const std::lock_guard guard(mutex_);
    special_words_file_ = file;
    owes_special_words_ = is_readable(file);
  }
  std::string content;
  const bool exists = is_there(file);  // many games have none
  if (!exists || read_special_words(file, &content) != 0) {
    const auto level = exists ? kLogError : kLogInfo;
    SDK_LOG(level, "in UicMydirty::reload_vocabulary, access file failed: %s, ret: -1",
            file.c_str());
    SDK_LOG(level, "reload spcial words, file is :%s, idx:0, ret:-1", file.c_str());
    return kSpecialWordsNotRead;
  }
  auto special_characters = std::make_shared<SpecialCharacters>(content);
  {
    const std::lock_guard guard(mutex_);
    special_characters_ = std::move(special_characters);
    renew_engine();
    owes_special_words_ = false;
  }
  const QOL_Time_Value taken = QOL_OS::get_uptime() - start;
  const uint64_t duration = taken.to_msec();
  SDK_LOG(kLogInfo, "reload spcial words all succ, file is :%s, use time us:%ld", file.c_str(),
          static_cast<long>(taken.to_usec()));
  count(KytSdkStatId::kSpecialWordsReloads, get_time_bucket(duration));
  constexpr uint64_t kTooLong = 100;  // milliseconds
  if (duration > kTooLong) {
    SDK_LOG(kLogError, "reload spcial words use time too long, ms:%ld",
            static_cast<long>(duration));
  }
  return 0;
}

void UicEngineMgr::repeat_failed_loads() {
  constexpr int32_t kMostDoublings = 6;  // of the pause: it grows from 1 second to 64
  std::unique_lock lock(mutex_);
  if (loading_) return;
  if (!owes_vocabulary_ && !owes_special_words_) {
    repetitions_ = 0;
    return;
  }
  const QOL_Time_Value now = QOL_OS::get_uptime();
  if (now < next_repetition_) return;
  next_repetition_ = now + QOL_Time_Value(1 << std::min(repetitions_++, kMostDoublings));
  const std::string special_words = owes_special_words_ ? special_words_file_ : "";
  const VocabularyFile vocabulary = owes_vocabulary_ ? vocabulary_file_ : VocabularyFile();
  lock.unlock();
  if (!special_words.empty()) reload_special_words(special_words);
  if (!vocabulary.name.empty()) reload(vocabulary);
}

void UicEngineMgr::set_settings(const UicCheckSettings& settings) {
  const std::lock_guard guard(mutex_);
  settings_ = settings;
  renew_engine();
}

bool UicEngineMgr::is_main_engine_ready() const { return in_force_.get()->vocabulary() != nullptr; }

int32_t UicEngineMgr::get_engine_word_num() const {
  const auto engine = in_force_.get();
  if (engine->vocabulary()) return static_cast<int32_t>(engine->vocabulary()->size());
  SDK_LOG_LIMITED(kLogInfo, "engine 0 is not ready");
  return -1;
}

void UicEngineMgr::fini() { loader_.join_thread(); }

void UicEngineMgr::stop() {
  stopping_ = true;
  SDK_LOG(kLogInfo, "finish, wait enging loading start:idx:0");
  fini();
  SDK_LOG(kLogInfo, "finish, wait enging loading over:idx:0");
  stopping_ = false;
}

void UicEngineMgr::release() {
  stop();
  const std::lock_guard guard(mutex_);
  vocabulary_.reset();
  inited_ = owes_vocabulary_ = owes_special_words_ = false;
  renew_engine();
}

}  // namespace kyt_sdk_impl
