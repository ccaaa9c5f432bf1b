/*
 * Compares the word files on disk with those the engine took last, and starts a load when one
 * differs. update_conf() looks at once, while proc() takes up a vocabulary that had to wait and
 * looks again at intervals. Both end in reload_vocabulary(), which records a file as taken when
 * the engine accepts it, so a refused one still counts as new the next time. The public methods
 * hold mutex_ throughout, and the private ones rely on that.
 */
#include "derivuz/kyt_sdk/uic/word_files.h"

#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"
#include "derivuz/kyt_sdk/uic/request/game_encoding.h"

namespace kyt_sdk_impl {
namespace {

UicCheckSettings current_settings() {
  return {.user_input_code_ = game_encoding(),
          .if_shield_when_reload_ = KytSdkFramework::if_shield_when_reload(),
          .if_conv_error_punish_ = KytSdkFramework::is_conv_error_punish(),
          .exclude_check_english_ = KytSdkFramework::is_exclude_check_english(),
          .exclude_check_chinese_ = KytSdkFramework::is_exclude_check_chinese(),
          .exclude_check_mixture_ = KytSdkFramework::is_exclude_check_mixture()};
}

}  // namespace

VocabularyFile current_vocabulary() {
  const bool encrypted = KytSdkVocabularyChoice::is_use_enc_vocabulary();
  return {KytSdkFramework::get_vocabulary_path(encrypted), encrypted};
}

// The name is part of the result, so a change from the plain to the encrypted vocabulary counts as
// a replaced file even if neither was touched. A file that can't be read has exists false and so
// differs from the same file once it has come.
WordFiles::File WordFiles::look_at(const std::string& name) {
  File file = {name, {}};
  const std::string path = KytSdkFileUtility::kConfigFolder + name;
  file.exists = QOL_OS::access(path, R_OK) == 0 && file.version.read(path) == 0;
  return file;
}

int32_t WordFiles::init() {
  const std::lock_guard guard(mutex_);
  const VocabularyFile vocabulary = current_vocabulary();
  // The versions are read before the load starts. A file replaced in between then differs from
  // what is recorded and is loaded later; read afterwards, the new version would pass for loaded.
  vocabulary_ = look_at(vocabulary.name);
  special_words_ = look_at(KytSdkFramework::get_special_words_path());
  last_engine_check_ = QOL_OS::get_uptime().seconds();
  return engine_.init(vocabulary, special_words_.name, current_settings());
}

void WordFiles::update_conf() {
  const std::lock_guard guard(mutex_);
  engine_.set_settings(current_settings());
  reload_vocabulary();
  reload_special_words();
}

void WordFiles::proc() {
  const std::lock_guard guard(mutex_);
  // reload_vocabulary() looks at the file again, so a vocabulary replaced several times during a
  // load is loaded once, in its newest state.
  if (vocabulary_waits_ && engine_.can_reload_backup()) reload_vocabulary();
  engine_.repeat_failed_loads();
  check_engine_stat();
}

void WordFiles::stop() {
  const std::lock_guard guard(mutex_);  // the load that this waits for doesn't need mutex_
  engine_.stop();
}

void WordFiles::reload_vocabulary() {
  const VocabularyFile vocabulary = current_vocabulary();
  const File file = look_at(vocabulary.name);
  if (!file.exists) SDK_LOG(kLogError, "vocabulary_path_ not existed: %s", file.name.c_str());
  // A vocabulary that has vanished is no replacement: the engine keeps the words it has.
  const bool replaced = file.exists && file != vocabulary_;
  if (replaced) {
    vocabulary_may_grow_ = true;
    // Starts the interval anew, which gives a copy that is still running time to go on before
    // check_engine_stat() looks again.
    last_engine_check_ = QOL_OS::get_uptime().seconds();
  }
  // Set anew on each call, so it is also cleared when the file turns out to be the loaded one
  // after all.
  vocabulary_waits_ = replaced && !engine_.can_reload_backup();
  if (!replaced || vocabulary_waits_) return;
  if (engine_.reload(vocabulary) == 0) {
    vocabulary_ = file;
  } else {
    SDK_LOG(kLogError, "check_engine_->reload failed, vocabulary_path: %s", file.name.c_str());
  }
}

void WordFiles::reload_special_words() {
  const File file = look_at(KytSdkFramework::get_special_words_path());
  if (!file.exists) SDK_LOG(kLogInfo, "special_words_path_ not existed: %s", file.name.c_str());
  if (!file.exists || file == special_words_) return;
  if (engine_.reload_special_words(file.name) == 0) {
    special_words_ = file;
  } else {
    SDK_LOG(kLogError, "reload_special_words_pathy failed, file: %s", file.name.c_str());
  }
}

// Without words, every text is dirty. So while the engine has none, this looks now and then whether
// a vocabulary has come. A new file may still be being copied, and have only some of its words. So
// this also looks again some time after each load, until the file has stayed the same.
// config/user_input_check.ksb tells which settings switch this off.
void WordFiles::check_engine_stat() {
  if (KytSdkFramework::if_return_timeout_err_code() ||
      !KytSdkFramework::if_check_engine_empty_and_reload()) {
    return;
  }
  const uint64_t now = QOL_OS::get_uptime().seconds();
  // The interval must have passed completely: with 15 seconds and a check at 100, nothing happens
  // at 115, and the next check is at 116.
  if (now <= last_engine_check_ + KytSdkFramework::get_check_engine_interval()) return;
  last_engine_check_ = now;
  const int32_t words = engine_.get_engine_word_num();
  // The time of this check is already noted, so the next look comes a whole interval later, not as
  // soon as the load ends.
  if (words < 0) {
    SDK_LOG(kLogInfo, "check engine is loading,so don't check");
    return;
  }
  if (words > 0 && !vocabulary_may_grow_) {
    SDK_LOG(kLogInfo, "main engine word num: %d,no need reload", words);
    return;
  }
  if (words == 0) {
    SDK_LOG(kLogInfo, "main engine word num is empty,start reload");
    // Has to come before reload_vocabulary(), which asks KytSdkVocabularyChoice which file to look
    // at.
    KytSdkVocabularyChoice::choose_again_by_local_file();
  }
  // Cleared before the call because reload_vocabulary() sets it again if it finds a new file. In
  // the reverse order that would be lost, and the rest of a slow copy would never be loaded.
  vocabulary_may_grow_ = false;
  reload_vocabulary();
}

}  // namespace kyt_sdk_impl
