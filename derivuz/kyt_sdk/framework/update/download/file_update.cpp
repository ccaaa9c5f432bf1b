/*
 * Brings the configuration folder to the state that a backend reply lists, one file at a time.
 * do_update_cfg_file() walks the list, follow() sorts out refused names and withdrawn files,
 * update_file() first tries to adopt what already lies in the folder, and a Download fetches the
 * rest. The set of slow servers lives for one pass, while KnownFiles carries the known ids and the
 * awaited file over to the next. A change is announced right after the file that caused it, before
 * the next file is begun.
 */
#include "derivuz/kyt_sdk/framework/update/download/file_update.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <set>
#include <span>
#include <string>

#include "commlib/qollib/install/unzip.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/update/download/http_client.h"
#include "derivuz/kyt_sdk/framework/update/download/shared_download.h"
#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkFileUtility;
using KytSdkHttpClient::without_login;
using QOL_LIB::InstallResult;

// Other results pass without a count, so callers needn't sort them out first. The two rename
// failures share one statistic and differ by sub-id: 1 if the backup couldn't be made, 2 if the
// new file couldn't take its place.
void count_failed_swap(InstallResult result) {
  if (result == InstallResult::kBackupNotRemoved) count(KytSdkStatId::kBackupsNotRemoved);
  if (result == InstallResult::kBackupNotMade) count(KytSdkStatId::kRenamesFailed, 1);
  if (result == InstallResult::kNotRenamed) count(KytSdkStatId::kRenamesFailed, 2);
}

// The download of one file, until it lies in the folder.
class Download {
 public:
  // Members are initialized in the order of their declaration, so url_ must stay before source_
  // and server_, and name_ before target_ and backup_. name_, id_ and url_ point into `file`,
  // which must outlive this object.
  Download(const CfgFileInfo& file, std::set<std::string>* slow_servers, KnownFiles* known)
      : slow_servers_(*slow_servers),
        known_(*known),
        name_(file.file_name_),
        id_(file.file_id_),
        url_(file.url_),
        source_(without_login(url_)),
        server_(KytSdkHttpClient::server_of(url_)),
        target_(get_file_full_name(name_)),
        backup_(get_file_full_name(std::string(".") + name_)) {}

  void proc_download_file() {
    if (!slow_servers_.contains(server_)) {
      // Taken before the next line, which may wait for another process. If "first" lay here,
      // "third" is wanted and "second" has come meanwhile, the ids differ and this pass leaves the
      // file alone.
      const std::string old_id = known_.local_id(name_);
      SharedDownload download(name_);
      if (known_.adopt(name_, id_)) return;  // another process has just installed it
      // Another process has installed another version. The backend's next reply tells which is
      // right.
      if (known_.local_id(name_) != old_id) return;
      if (download.is_ours()) return fetch_and_install(&download);
      ask_no_more();
    }
    SDK_LOG(kLogInfo, "%s waits for the next pass, as %s is slow", name_, source_.c_str());
  }

 private:
  // Leaves out the server's other files until the next pass. Otherwise a silent server would hold
  // up this pass once for each of them.
  void ask_no_more() {
    // The mark stays with the first file of the pass that waited in vain; a second slow server
    // doesn't move it.
    if (slow_servers_.empty()) known_.set_awaited(name_);
    slow_servers_.insert(server_);
  }

  void fetch_and_install(SharedDownload* download) {
    QOL_LIB::FileInstaller file(target_);
    const bool fetched = fetch(&file, download);
    // Asked before `fetched` is looked at, since another process may have installed the right
    // version even while this download failed.
    if (known_.adopt(name_, id_)) return note_overtaken(/*in_lock=*/false);
    if (!fetched) return;

    QOL_LIB::FileInstaller::Steps steps = {.id = id_, .lock_file = kLockFile, .backup = backup_};
    // The case matters: "all.zip" is unpacked, "all.ZIP" is merely stored.
    if (target_.ends_with(".zip"))
      steps.unpack = [this](const std::string& zip) { return uncompress_file_new(zip); };
    const InstallResult result = file.install(steps);
    // errno is read at once, before the log calls in note() can change it.
    note(result, file, strerror(errno));
    if (is_in_place(result)) known_.adopt(name_, id_);
  }

  // Returns false if another try may end better.
  bool uncompress_file_new(const std::string& archive) {
    // The lock file's name goes along so that an entry of that name can't replace the file by
    // which the processes lock the folder.
    const auto outcome = QOL_LIB::unzip(archive, kConfigFolder, QOL_OS::basename(kLockFile));
    for (const auto& entry : outcome.entries) {
      count_failed_swap(entry.result);
      if (is_in_place(entry.result)) known_.note_change();  // also if the archive is damaged
    }
    if (!outcome.whole) {
      SDK_LOG(kLogError, "fail to uncompress file: %s", target_.c_str());
      count(KytSdkStatId::kArchivesNotUnpacked);
    }
    // With the obstacle on record, a later pass can notice that it has gone and fetch the archive
    // again.
    if (!outcome.obstacle.empty()) known_.set_blocked(name_, id_, outcome.obstacle);
    return outcome.is_final();
  }

  bool fetch(QOL_LIB::FileInstaller* file, SharedDownload* download) {
    SDK_LOG(kLogDebug, "begin to download file %s from %s", name_, source_.c_str());
    SDK_LOG(kLogDebug, "down file from %s to save as %s", source_.c_str(),
            file->new_file().c_str());
    // If the file takes no more, the false makes write_body() report 0 bytes, and libcurl ends the
    // transfer as failed.
    const auto write = [&](std::string_view piece) {
      download->grow();
      return file->write(piece);
    };
    bool timed_out = false;
    // Without an open file no request is sent. A reply such as 404 still gives 0, as the status
    // isn't looked at; install() then refuses the error page for its wrong id.
    const int32_t result =
        file->good() ? KytSdkHttpClient::download_file(url_, write, &timed_out) : kFileNotOpened;
    if (timed_out) ask_no_more();
    if (result != 0) {
      SDK_LOG(kLogError, "fail to download file %s from %s, ret: %d", name_, source_.c_str(),
              result);
      count(KytSdkStatId::kDownloadsFailed);
    }
    SDK_LOG(kLogInfo, "%s finish download %s from %s, ret=%d", result == 0 ? "succ" : "fail", name_,
            source_.c_str(), result);
    return result == 0;
  }

  // Both ids in the line are the wanted one, since the file in place was found to have it. The
  // sub-id tells when: 1 after the download, 2 during install().
  void note_overtaken(bool in_lock) const {
    SDK_LOG(kLogInfo,
            "finish download of %s with id %s, but target file %s with id %s is exist, "
            "do not need rename%s",
            name_, id_, target_.c_str(), id_, in_lock ? " in lock" : "");
    count(KytSdkStatId::kDownloadsOvertaken, in_lock ? 2 : 1);
  }

  // The cases that return are finished. The three that break have failed in swapping the files,
  // and share the last log line and the count.
  void note(InstallResult result, const QOL_LIB::FileInstaller& file, const char* error) const {
    const char* const target = target_.c_str();
    const char* const backup = backup_.c_str();
    const char* const new_file = file.new_file().c_str();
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
        SDK_LOG(kLogError, "donwload unmatched file_id, local: %s, recv: %s", file.new_id().c_str(),
                id_);
        return count(KytSdkStatId::kWrongFileIds);
      case InstallResult::kNotLocked:
        SDK_LOG(kLogError, "file lock %s open error when write, ret: -1, error: %s", kLockFile,
                error);
        return;
      case InstallResult::kNotUnpacked:
        return;  // uncompress_file_new() has logged the reason
      case InstallResult::kBackupNotRemoved:
      case InstallResult::kBackupNotMade:
      case InstallResult::kNotRenamed:
        SDK_LOG(kLogError, "%s", file.line_about(result, backup_, error).c_str());
        break;
    }
    SDK_LOG(kLogInfo, "rename conf file failed, %s|%s|%s", target, backup, new_file);
    count_failed_swap(result);
  }

  std::set<std::string>& slow_servers_;
  KnownFiles& known_;
  const char* const name_;
  const char* const id_;
  const char* const url_;
  const std::string source_;  // as log lines may show it
  const std::string server_;
  const std::string target_;
  const std::string backup_;
};

void update_file(const CfgFileInfo& file, std::set<std::string>* slow_servers, KnownFiles* known) {
  const char* const name = file.file_name_;
  const char* const id = file.file_id_;
  SDK_LOG(kLogDebug, "proc file: %s with id: %s and url: %s", name, id,
          without_login(file.url_).c_str());
  if (!known->is_need_download_file(name, id)) {
    SDK_LOG(kLogDebug, "cfg file %s is not need udpate", name);
    return;
  }
  if (!known->contains(name)) SDK_LOG(kLogInfo, "recv new cfg file %s", name);

  // The right version may lie there already, from an earlier run or from another process.
  if (known->adopt(name, id)) {
    SDK_LOG(kLogInfo, "need reload and not need download for %s", name);
    return;
  }
  if (const std::string& local_id = known->local_id(name); !local_id.empty())
    SDK_LOG(kLogInfo, "recv file id: %s, local file id: %s", id, local_id.c_str());
  // A release also interrupts the reading of the local file: then nobody knows which version it is.
  if (QOL_OS::interrupted()) return;
  Download(file, slow_servers, known).proc_download_file();
}

// The name is checked first, so that a refused one never becomes part of a path. An empty id
// withdraws the file: KnownFiles drops it, but it stays in the folder.
void follow(const CfgFileInfo& file, std::set<std::string>* slow_servers, KnownFiles* known) {
  if (!is_plain_name(file.file_name_)) {
    SDK_LOG(kLogError, "fail to get full name of %s, ret: %d", file.file_name_, kBadArgument);
  } else if (file.file_id_[0] == '\0') {
    SDK_LOG(kLogInfo, "cfg file %s is deleted", file.file_name_);
    known->withdraw(file.file_name_);
  } else {
    // An exception, for example for want of memory, ends the work on this file but not the pass.
    guarded([&] { update_file(file, slow_servers, known); });
  }
}

}  // namespace

void do_update_cfg_file(const ConfigQueryRsp& response, KnownFiles* known,
                        const std::function<void()>& announce) {
  const auto announce_changes = [&] {
    // This comes before the announcement, so that a switch of vocabulary goes out with it.
    if (KytSdkVocabularyChoice::set_is_use_enc_by_cfg_rsp(response, *known)) known->note_change();
    known->announce_changes(announce);
  };
  const std::span files(response.cfg_file_info_, response.cfg_file_cnt_);
  // If the last pass waited in vain for a file, it may have left out later files of the same
  // server. So this pass begins after that file.
  const auto awaited = std::ranges::find(files, known->awaited(), &CfgFileInfo::file_name_);
  // With files a, b, c, d and b awaited, first is 2 and the order is c, d, a, b. With d awaited,
  // first is 4, which the modulo below turns into 0. An empty list never reaches the modulo.
  const size_t first = awaited == files.end() ? 0 : awaited - files.begin() + 1;
  // Cleared after the search, so that ask_no_more() can set it afresh in this pass.
  known->set_awaited("");
  std::set<std::string> slow_servers;
  for (size_t i = 0; i < files.size(); ++i) {
    if (QOL_OS::interrupted()) return;
    follow(files[(first + i) % files.size()], &slow_servers, known);
    if (known->changed()) announce_changes();
  }
  // Also if no file was new: the backend may now offer the other kind of vocabulary, which lay in
  // the folder already.
  announce_changes();
  SDK_LOG(kLogInfo, "after set_is_use_enc is_use_enc_vocabulary_=%d",
          KytSdkVocabularyChoice::is_use_enc_vocabulary());
}

}  // namespace kyt_sdk_impl
