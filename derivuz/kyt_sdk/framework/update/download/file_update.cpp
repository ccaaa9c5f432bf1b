#include "derivuz/kyt_sdk/framework/update/download/file_update.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <set>
#include <span>
#include <string>

#include "commlib/qollib/install/unzip.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/settings/file_version.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/update/download/http_client.h"
#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkFileUtility;
using KytSdkHttpClient::without_login;
using QOL_LIB::InstallResult;

void count_failed_swap(InstallResult result) {
  if (result == InstallResult::kBackupNotRemoved) count(KytSdkStatId::kBackupsNotRemoved);
  if (result == InstallResult::kBackupNotMade) count(KytSdkStatId::kRenamesFailed, 1);
  if (result == InstallResult::kNotRenamed) count(KytSdkStatId::kRenamesFailed, 2);
}

bool uncompress_file_new(const std::string& archive, KnownFiles* known) {
  const auto outcome = QOL_LIB::unzip(archive, kConfigFolder, QOL_OS::basename(kLockFile));
  for (const auto& entry : outcome.entries) {
    count_failed_swap(entry.result);
    if (is_in_place(entry.result)) known->set_changed(true);  // also those of a bad archive
  }
  return outcome.whole;
}

// What the files of one reply share.
struct Pass {
  // The web servers that have let it wait until the time was up. It asks them no more: else a
  // silent one would hold it up once for each file.
  std::set<std::string> slow_servers;

  QOL_File_Lock turn;  // on the folder itself, once a file is missing
  bool may_download = true;
};

// Processes that share the folder want the same files at once, and together find the line too slow:
// so they download one after another. Who waits for longer than a download may take leaves the
// files to the others, as long as these change the folder. If they don't, the lock's owner hangs,
// or the disk knows no locks. Whether files may have come meanwhile.
bool wait_for_turn(Pass* pass) {
  QOL_File_Lock& turn = pass->turn;
  const bool has_waited = turn.get_handle() >= 0;
  if (has_waited || turn.open(kConfigFolder, O_RDONLY, 0) != 0) return false;
  FileVersion before, now;
  before.read(kConfigFolder);
  const std::chrono::seconds one_download(KytSdkFramework::get_http_request_timeout());
  if (turn.lock_write_within(one_download)) return true;
  now.read(kConfigFolder);
  pass->may_download = now == before;
  return true;
}

// One file of a reply, on its way into the folder.
class Download {
 public:
  Download(const CfgFileInfo& file, Pass* pass)
      : slow_(pass->slow_servers),
        name_(file.file_name_),
        id_(file.file_id_),
        url_(file.url_),
        target_(get_file_full_name(name_)),
        backup_(get_file_full_name(std::string(".") + name_)),
        file_(target_) {}

  void proc_download_file(KnownFiles* known) {
    const bool fetched = fetch(known);
    if (known->adopt(name_, id_)) return note_overtaken(/*in_lock=*/false);
    if (!fetched) return;

    QOL_LIB::FileInstaller::Steps steps = {.id = id_, .lock_file = kLockFile, .backup = backup_};
    if (target_.ends_with(".zip")) {
      steps.prepare = [known](const std::string& zip) { return uncompress_file_new(zip, known); };
    }
    const InstallResult result = file_.install(steps);
    note(result, strerror(errno));
    if (is_in_place(result)) known->adopt(name_, id_);
  }

 private:
  bool fetch(KnownFiles* known) {
    const std::string source = without_login(url_);
    const std::string server = KytSdkHttpClient::server_of(url_);
    if (slow_.contains(server)) {
      SDK_LOG(kLogInfo, "%s waits for the next pass, as %s is slow", name_, source.c_str());
      return false;
    }
    SDK_LOG(kLogDebug, "begin to download file %s from %s", name_, source.c_str());
    bool timed_out = false;
    const int32_t result = KytSdkHttpClient::download_file(&file_, url_, &timed_out);
    if (timed_out) {
      if (slow_.empty()) known->set_awaited(name_);
      slow_.insert(server);
    }
    if (result != 0) {
      SDK_LOG(kLogError, "fail to download file %s from %s, ret: %d", name_, source.c_str(),
              result);
      count(KytSdkStatId::kDownloadsFailed);
    }
    SDK_LOG(kLogInfo, "%s finish download %s from %s, ret=%d", result == 0 ? "succ" : "fail", name_,
            source.c_str(), result);
    return result == 0;
  }

  void note_overtaken(bool in_lock) const {
    SDK_LOG(kLogInfo,
            "finish download of %s with id %s, but target file %s with id %s is exist, "
            "do not need rename%s",
            name_, id_, target_.c_str(), id_, in_lock ? " in lock" : "");
    count(KytSdkStatId::kDownloadsOvertaken, in_lock ? 2 : 1);
  }

  void note(InstallResult result, const char* error) const {
    const char* const target = target_.c_str();
    const char* const backup = backup_.c_str();
    const char* const new_file = file_.new_file().c_str();
    switch (result) {
      case InstallResult::kInstalled:
        SDK_LOG(kLogInfo, "update file succ, %s|%s|%s", target, backup, new_file);
        return;
      case InstallResult::kAlreadyThere:
        return note_overtaken(/*in_lock=*/true);
      case InstallResult::kNotWritten:
        SDK_LOG(kLogError, "fail to write file %s, error: %s", new_file, error);
        return count(KytSdkStatId::kDownloadsFailed);
      case InstallResult::kWrongId:
        SDK_LOG(kLogError, "donwload unmatched file_id, local: %s, recv: %s",
                file_.new_id().c_str(), id_);
        return count(KytSdkStatId::kWrongFileIds);
      case InstallResult::kNotLocked:
        SDK_LOG(kLogError, "file lock %s open error when write, ret: -1, error: %s", kLockFile,
                error);
        return;
      case InstallResult::kNotPrepared:
        SDK_LOG(kLogError, "fail to uncompress file: %s", target);
        return count(KytSdkStatId::kArchivesNotUnpacked);
      case InstallResult::kBackupNotRemoved:
        SDK_LOG(kLogError, "unlink %s error %s, ret: -1", backup, error);
        break;
      case InstallResult::kBackupNotMade:
        SDK_LOG(kLogError, "rename %s to %s error %s, ret: -1", target, backup, error);
        break;
      case InstallResult::kNotRenamed:
        SDK_LOG(kLogError, "rename %s to %s error %s, ret: -1", new_file, target, error);
        break;
    }
    SDK_LOG(kLogInfo, "rename conf file failed, %s|%s|%s", target, backup, new_file);
    count_failed_swap(result);
  }

  std::set<std::string>& slow_;
  const char* const name_;
  const char* const id_;
  const char* const url_;
  const std::string target_;
  const std::string backup_;
  QOL_LIB::FileInstaller file_;
};

void update_file(const CfgFileInfo& file, Pass* pass, KnownFiles* known) {
  const char* const name = file.file_name_;
  const char* const id = file.file_id_;
  SDK_LOG(kLogDebug, "proc file: %s with id: %s and url: %s", name, id,
          without_login(file.url_).c_str());
  if (!known->is_need_download_file(name, id)) {
    SDK_LOG(kLogDebug, "cfg file %s is not need udpate", name);
    return;
  }
  if (!known->contains(name)) SDK_LOG(kLogInfo, "recv new cfg file %s", name);

  // An earlier run may have left it there, or another process.
  if (known->adopt(name, id) || (wait_for_turn(pass) && known->adopt(name, id))) {
    SDK_LOG(kLogInfo, "need reload and not need download for %s", name);
    return;
  }
  if (QOL_OS::interrupted()) return;  // a release ends the wait, and the reading
  if (!pass->may_download) {
    SDK_LOG(kLogInfo, "%s waits for the next pass, as another process downloads", name);
    return;
  }
  if (const std::string& local_id = known->local_id(name); !local_id.empty())
    SDK_LOG(kLogInfo, "recv file id: %s, local file id: %s", id, local_id.c_str());
  Download(file, pass).proc_download_file(known);
}

void follow(const CfgFileInfo& file, Pass* pass, KnownFiles* known) {
  if (!is_plain_name(file.file_name_)) {
    SDK_LOG(kLogError, "fail to get full name of %s, ret: %d", file.file_name_, kBadArgument);
  } else if (file.file_id_[0] == '\0') {
    SDK_LOG(kLogInfo, "cfg file %s is deleted", file.file_name_);
    known->withdraw(file.file_name_);
  } else {
    guarded([&] { update_file(file, pass, known); });
  }
}

}  // namespace

void do_update_cfg_file(const ConfigQueryRsp& response, KnownFiles* known) {
  const std::span files(response.cfg_file_info_, response.cfg_file_cnt_);
  // Those behind the file that was awaited in vain have had no turn yet.
  size_t next =
      std::ranges::find(files, known->awaited(), &CfgFileInfo::file_name_) - files.begin();
  known->set_awaited("");
  Pass pass;
  for (size_t left = files.size(); left > 0; --left) {
    if (QOL_OS::interrupted()) return;
    next = next + 1 < files.size() ? next + 1 : 0;
    follow(files[next], &pass, known);
  }
  KytSdkVocabularyChoice::set_is_use_enc_by_cfg_rsp(response);
  SDK_LOG(kLogInfo, "after set_is_use_enc is_use_enc_vocabulary_=%d",
          KytSdkVocabularyChoice::is_use_enc_vocabulary());
}

}  // namespace kyt_sdk_impl
