// Several servers that share the folder, or several threads of one server, may store the same file
// at the same time. cfg.lock lets only one of them write. The next one finds that the file is
// there, and leaves it alone. Readers need no lock: a new version replaces the old one in one step,
// so they open one or the other. If a process is killed, its lock is gone with it, and the file
// that it had begun is removed an hour later.
#include "commlib/comm/server/config_client/config_folder.h"

#include <algorithm>
#include <filesystem>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/config_client/client_log.h"
#include "commlib/qollib/install/file_installer.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/file_replacement.h"

namespace cfgsvr {
namespace {

using QOL_LIB::FileInstaller;
using QOL_LIB::InstallResult;

constexpr char kFolder[] = "cfg/";
constexpr char kLockFile[] = "cfg.lock";
constexpr char kUnpackReport[] = "log/uncompress.txt";

std::string path_of(const std::string& name) { return kFolder + name; }

// The backup lies beside the file. The dot stands in front of the last part of the path, as "./x"
// would otherwise become "../x".
std::string backup_of(const std::string& path) {
  return std::string(QOL_OS::dirname(path)) + "." + std::string(QOL_OS::basename(path));
}

FileInstaller::Steps steps_with_lock(const std::string& name) {
  return {.lock_file = kLockFile, .backup = backup_of(path_of(name)), .backup_may_fail = true};
}

// In the log, each step has the name that operators know. There need not be such a function here.
void log_backup(const std::string& path, const std::string& backup, bool replaced_a_file) {
  constexpr char kCaller[] = "bak_file";
  if (!replaced_a_file) {
    CFGSVR_INFO("%s file bak access fail, %s->%s, ret=-1 %s", kCaller, path.c_str(), backup.c_str(),
                strerror(ENOENT));
  } else if (const int error = QOL_OS::access(backup, F_OK)) {
    CFGSVR_INFO("%s bak file %s failed, ret=-1, will continue, %s", kCaller, path.c_str(),
                strerror(error));
  } else {
    CFGSVR_INFO("%s file bak and updated, %s->%s", kCaller, path.c_str(), backup.c_str());
  }
}

int32_t write_local_file(const char* caller, const std::string& name, std::string_view content,
                         const FileInstaller::Steps& steps) {
  if (!is_safe_name(name)) return comm::kConfigFileFailed;
  const std::string path = path_of(name);
  if (QOL_OS::mkdir_path(QOL_OS::dirname(path)) != 0) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][%s] mkdir cfgdir fail", caller);
    return comm::kConfigFileFailed;
  }
  const bool replaces = QOL_OS::access(path, F_OK) == 0;
  FileInstaller file(path);
  if (!file.good()) {
    CFGSVR_ERROR("%s open %s error: %d|%s", caller, path.c_str(), errno, last_error());
    return comm::kConfigFileFailed;
  }
  file.write(content);
  const InstallResult result = file.install(steps);
  if (result == InstallResult::kNotLocked) {
    CFGSVR_ERROR("%s file lock %s open error when write %s, ret=-1, error:%s", caller, kLockFile,
                 path.c_str(), last_error());
  } else if (result == InstallResult::kInstalled || result == InstallResult::kNotUnpacked) {
    // The old file is no longer there. An old archive is removed before the new one is unpacked, so
    // that is also true if the unpacking has failed.
    if (!steps.backup.empty()) log_backup(path, steps.backup, replaces);
    if (is_in_place(result)) CFGSVR_INFO("%s write %s succ", caller, path.c_str());
  } else if (!is_in_place(result)) {
    CFGSVR_ERROR("%s write %s failed, ret=-1, error: %s", caller, path.c_str(), last_error());
  }
  return is_in_place(result) ? 0 : comm::kConfigFileFailed;
}

void write_unpack_report(const std::string& archive, const QOL_LIB::Unzipped& outcome) {
  QOL_OS::mkdir_path(QOL_OS::dirname(kUnpackReport));
  FileInstaller report(kUnpackReport);
  report.write(archive + (outcome.whole ? ": unpacked\n" : ": NOT unpacked whole\n"));
  for (const auto& [name, result, error] : outcome.entries) {
    report.write(is_in_place(result) ? "  ok      " : "  failed  ");
    report.write((name.empty() ? "what can't be read: it is no archive, or damaged" : name) + "\n");
  }
  report.install({});
}

QOL_LIB::Unzipped unpack(const std::string& file, const std::string& name) {
  constexpr char kCaller[] = "uncompress_file";
  const std::string archive = path_of(name);
  const QOL_LIB::Unzipped outcome = QOL_LIB::unzip(file, kFolder);
  write_unpack_report(archive, outcome);
  if (outcome.whole) {
    CFGSVR_INFO("%s succ, cmd=unzip %s", kCaller, archive.c_str());
  } else {
    CFGSVR_ERROR("%s ret=-1, error=[see %s] cmd=unzip %s", kCaller, kUnpackReport, archive.c_str());
  }
  return outcome;
}

}  // namespace

bool is_safe_name(std::string_view name) {
  const std::filesystem::path path(name);
  const auto is_bad = [](unsigned char c) { return c < ' ' || c == 0x7f || c == '\\'; };
  return path.is_relative() && path.has_filename() && path.filename() != "." &&
         std::ranges::find(path, "..") == path.end() && std::ranges::none_of(name, is_bad);
}

Digest caculate_config_md5(const std::string& name) {
  Digest digest{};
  if (is_safe_name(name)) QOL_LIB::md5_file(path_of(name), digest.data());
  return digest;
}

Digest caculate_config_md5_with_lock(const std::string& name) {
  if (!is_safe_name(name)) return {};
  QOL_File_Lock lock;
  if (lock_for_reading(lock, path_of(name))) return caculate_config_md5(name);
  CFGSVR_INFO("%s file lock open error, %s, ret=-1, error:%s", __func__, path_of(name).c_str(),
              last_error());
  return {};
}

KnownFile look_at(const std::string& name) {
  const std::string path = path_of(name);
  return {path, QOL_OS::FileVersion::of(path), caculate_config_md5_with_lock(name)};
}

Digest digest_now(const std::string& name, const KnownFile& file) {
  const std::string path = path_of(name);
  const bool is_added_to = path == kDeploymentFile || path == kServiceTableFile;
  return is_added_to && QOL_OS::access(path, F_OK) == 0 ? file.id : file.id_now();
}

int32_t write_local_file_with_lock(const std::string& name, std::string_view content) {
  return write_local_file(__func__, name, content, steps_with_lock(name));
}

int32_t write_local_file_no_lock(const std::string& name, std::string_view content) {
  return write_local_file(__func__, name, content, {});
}

int32_t uncompress_file(const std::string& name) {
  QOL_File_Lock lock;
  if (!is_safe_name(name) || !lock_folder(lock)) return comm::kConfigFileFailed;
  return unpack(path_of(name), name).whole ? 0 : comm::kConfigFileFailed;
}

int32_t write_and_uncompress_file(const std::string& name, std::string_view content,
                                  std::optional<QOL_LIB::Unzipped>* unpacked) {
  FileInstaller::Steps steps = steps_with_lock(name);
  steps.unpack = [&](const std::string& new_file) {
    *unpacked = unpack(new_file, name);
    return (*unpacked)->is_final();
  };
  return write_local_file("write_local_file_with_lock", name, content, steps);
}

void remove_leftovers() { QOL_OS::FileReplacement::remove_leftovers(kFolder); }

bool lock_folder(QOL_File_Lock& lock) {
  return QOL_OS::mkdir(kFolder) == 0 && lock.open(kLockFile) == 0 &&
         lock.lock_write_within(QOL_LIB::kLockPatience);
}

bool lock_for_reading(QOL_File_Lock& lock, std::string_view path) {
  return lock.open(path, O_RDONLY, 0) == 0 && lock.lock_read_within(QOL_LIB::kLockPatience);
}

}  // namespace cfgsvr
