#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"

#include <algorithm>
#include <exception>
#include <utility>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/uic/engine/time_bucket.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint64_t kLoaderStack = 8 << 20;

constexpr uint32_t kStatUnreadableText = 50431025;
constexpr uint32_t kStatEncryptedLoadSucceeded = 50431053;
constexpr uint32_t kStatEncryptedLoadFailed = 50431038;
constexpr uint32_t kStatSpecialWordsReloaded = 504370002;

}  // namespace

UicEngineMgr::UicEngineMgr(CountStat count_stat)
    : count_stat_(std::move(count_stat)),
      special_characters_(std::make_shared<SpecialCharacters>()) {
  renew_engine();
}

void UicEngineMgr::renew_engine() {
  in_force_.replace(std::make_shared<UicMydirty>(vocabulary_, special_characters_, settings_));
}

int32_t UicEngineMgr::init(const VocabularyFile& vocabulary, const std::string& special_words,
                           const UicCheckSettings& settings) {
  if (vocabulary.name.empty()) {
    QOL_LOG(QOL_LIB::kLogError, "[%s] init dirty mgr fail, dirty file is NULL", __func__);
    return 400;
  }
  {
    const std::lock_guard guard(mutex_);
    if (inited_) return 0;
  }
  QOL_LOG(QOL_LIB::kLogInfo, "[%s] init dirty mgr, dirty file is :%s", __func__,
          vocabulary.name.c_str());
  set_settings(settings);
  reload_special_words(special_words);  // without them the check is weaker, but works
  if (reload(vocabulary) == -1) use_vocabulary(std::make_shared<Vocabulary>(""));
  const std::lock_guard guard(mutex_);
  inited_ = true;
  return 0;
}

UicVerdict UicEngineMgr::uic_check(const UicCheckRequest& request, char* text) const {
  if (!text) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[%s] nullptr param", __func__);
    return {.code = 400};
  }
  UicVerdict verdict = in_force_.get()->uic_check(request, text);
  if (verdict.code != 0) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[%s]check fail, ret:%d", __func__, verdict.code);
    if (verdict.code == UicMydirty::kUnreadableText) count_stat_(kStatUnreadableText, 0);
    verdict.code = 410;
  }
  return verdict;
}

int32_t UicEngineMgr::uic_dirty_check_length(const char* text, uint32_t length) const {
  return in_force_.get()->uic_dirty_check_length(text, length);
}

int32_t UicEngineMgr::reload(const VocabularyFile& file) {
  const std::lock_guard guard(mutex_);
  if (loading_) {
    QOL_LOG(QOL_LIB::kLogInfo, "[%s]  Can't load now", __func__);
    return 102;
  }
  if (file.name.empty()) {
    QOL_LOG(QOL_LIB::kLogFatal, "[%s]error dirty file", __func__);
    return 400;
  }
  if (QOL_OS::access(kConfigFolder + file.name, R_OK) != 0) {
    owes_vocabulary_ = false;
    QOL_LOG(QOL_LIB::kLogError, "in UicMydirty::reload_vocabulary, access file failed: %s",
            file.name.c_str());
    return -1;
  }
  loader_.join_thread();  // the last load has ended, its thread perhaps not quite
  vocabulary_file_ = file;
  owes_vocabulary_ = true;
  loading_ = loader_.start_thread([this] { load(); }, 1, kLoaderStack) == 0;
  return loading_ ? 0 : -1;
}

// Runs on the loader's thread. Nobody changes the file's name meanwhile.
void UicEngineMgr::load() {
  const QOL_OS::InterruptibleScope scope(stopping_);
  bool settled = false;
  try {
    settled = try_to_load(vocabulary_file_);
  } catch (const std::exception& error) {  // no memory, or stopped: what is in force stays
    QOL_LOG(stopping_ ? QOL_LIB::kLogInfo : QOL_LIB::kLogError, "[%s] %s: %s", __func__,
            vocabulary_file_.name.c_str(), error.what());
  }
  const std::lock_guard guard(mutex_);
  owes_vocabulary_ = !settled;
  loading_ = false;
}

bool UicEngineMgr::try_to_load(const VocabularyFile& file) {
  constexpr int32_t kWrongSize = 1;
  std::string text;
  const int32_t result = read_vocabulary(file, &text);
  if (file.encrypted) {
    count_stat_(result == 0 ? kStatEncryptedLoadSucceeded : kStatEncryptedLoadFailed, result);
  }
  if (result != 0) {
    QOL_LOG(QOL_LIB::kLogError, "[%s] fail to reload engine from %s, result = %d", __func__,
            file.name.c_str(), result);
    if (!is_main_engine_ready()) use_vocabulary(std::make_shared<Vocabulary>(""));
    return result == kWrongSize;  // one that can't be deciphered may lack its key only
  }
  use_vocabulary(std::make_shared<Vocabulary>(text));
  QOL_LOG(QOL_LIB::kLogInfo, "[%s] succ to reload engine from %s, %d words", __func__,
          file.name.c_str(), get_engine_word_num());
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
    QOL_LOG(QOL_LIB::kLogError, "[%s] reload spical words fail", __func__);
    return 400;
  }
  const uint64_t start = QOL_OS::get_uptime().to_msec();
  {
    const std::lock_guard guard(mutex_);
    special_words_file_ = file;
    owes_special_words_ = QOL_OS::access(kConfigFolder + file, R_OK) == 0;
  }
  std::string content;
  if (read_config_file(file, &content) != 0) return 502;
  auto special_characters = std::make_shared<SpecialCharacters>(content);
  {
    const std::lock_guard guard(mutex_);
    special_characters_ = std::move(special_characters);
    renew_engine();
    owes_special_words_ = false;
  }
  const uint64_t duration = QOL_OS::get_uptime().to_msec() - start;
  count_stat_(kStatSpecialWordsReloaded, get_time_bucket(duration));
  if (duration > 100) {
    QOL_LOG(QOL_LIB::kLogError, "[%s] reload spical words use time too long, ms:%ld", __func__,
            static_cast<long>(duration));
  }
  return 0;
}

void UicEngineMgr::repeat_failed_loads() {
  constexpr int32_t kMostDoublings = 6;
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
  return engine->vocabulary() ? static_cast<int32_t>(engine->vocabulary()->size()) : -1;
}

void UicEngineMgr::fini() { loader_.join_thread(); }

void UicEngineMgr::stop() {
  stopping_ = true;
  fini();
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
