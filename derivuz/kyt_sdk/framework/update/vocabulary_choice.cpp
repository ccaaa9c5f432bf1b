#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <mutex>
#include <span>

#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/text/text.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl::KytSdkVocabularyChoice {
namespace {

// The backend's names for the two files. The settings may have other names.
constexpr char kPlainFile[] = "vocabulary.txt";
constexpr char kEncryptedFile[] = "vocabulary.enc.txt";

std::atomic<bool> use_encrypted{true};
std::atomic<bool> chosen_by_backend{false};

// Held while a choice is stored, except at the start, when no other thread chooses. Otherwise a
// thread that looks into the folder could replace a choice that the backend has made meanwhile.
std::mutex choice_mutex;

bool is_in_folder(const std::string& name) {
  return QOL_OS::access(KytSdkFileUtility::kConfigFolder + name, F_OK) == 0;
}

// Returns the offered file whose name begins with `name`, in large or small letters. Returns null
// if there is none. A file without an id is withdrawn.
const CfgFileInfo* find(const ConfigQueryRsp& response, const char* name) {
  const std::span files(response.cfg_file_info_, response.cfg_file_cnt_);
  const auto found = std::ranges::find_if(files, [name](const auto& file) {
    return file.file_id_[0] != '\0' &&
           QOL_LIB::strncasecmp(file.file_name_, name, strlen(name)) == 0;
  });
  return found == files.end() ? nullptr : &*found;
}

}  // namespace

bool is_use_enc_vocabulary() { return use_encrypted; }

void set_is_use_enc_by_local_file() {
  chosen_by_backend = false;
  use_encrypted = is_in_folder(KytSdkFramework::get_vocabulary_path(true)) ||
                  !is_in_folder(KytSdkFramework::get_vocabulary_path(false));
  SDK_LOG(kLogDebug, "is_use_enc_vocabulary_=%d", use_encrypted.load());
}

bool set_is_use_enc_by_cfg_rsp(const ConfigQueryRsp& response, const KnownFiles& known) {
  for (const bool encrypted : {true, false}) {
    const char* const name = encrypted ? kEncryptedFile : kPlainFile;
    const CfgFileInfo* const file = find(response, name);
    if (!file) continue;
    // The text check loads the file under the name that the settings give it. Without that file,
    // the check would have no words, and every text would be dirty.
    if (!is_in_folder(KytSdkFramework::get_vocabulary_path(encrypted)) ||
        known.is_need_download_file(file->file_name_, file->file_id_))
      return false;
    const std::lock_guard guard(choice_mutex);  // not before: is_need_download_file() reads files
    chosen_by_backend = true;
    return use_encrypted.exchange(encrypted) != encrypted;
  }
  SDK_LOG(kLogInfo,
          "neither enc_vocabulary nor plain_vocabulary, current is_use_enc_vocabulary_=%d",
          use_encrypted.load());
  return false;
}

void choose_again_by_local_file() {
  const std::lock_guard guard(choice_mutex);
  if (!chosen_by_backend) set_is_use_enc_by_local_file();
}

}  // namespace kyt_sdk_impl::KytSdkVocabularyChoice
