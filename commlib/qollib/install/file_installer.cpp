#include "commlib/qollib/install/file_installer.h"

#include <cerrno>

#include "commlib/qollib/hash/md5.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/text/hex_text.h"
#include "commlib/qollib/text/text.h"
#include "commlib/qollib/thread/locks/file_lock.h"

namespace QOL_LIB {
namespace {

bool copy_file(const std::string& from, const std::string& to) {
  std::string content;
  QOL_OS::FileReplacement copy(to, QOL_OS::FileReplacement::kAsNewFile);
  return copy.stream() && QOL_OS::read_whole_file(from, &content) == 0 &&
         std::fwrite(content.data(), 1, content.size(), copy.stream()) == content.size() &&
         copy.commit();
}

}  // namespace

std::string file_id(std::string_view path) {
  uint8_t digest[kMd5Bytes];
  return md5_file(path, digest) == 0 ? hex_text(digest, sizeof(digest)) : "";
}

bool is_same_id(std::string_view a, std::string_view b) {
  return !a.empty() && a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

FileInstaller::FileInstaller(std::string_view target)
    : target_(target), replacement_(target, QOL_OS::FileReplacement::kAsNewFile) {}

bool FileInstaller::good() { return replacement_.stream() && !std::ferror(replacement_.stream()); }

bool FileInstaller::write(std::string_view bytes) {
  return good() &&
         (bytes.empty() || std::fwrite(bytes.data(), bytes.size(), 1, replacement_.stream()) == 1);
}

InstallResult FileInstaller::install(const Steps& steps) {
  if (!replacement_.finish()) return InstallResult::kNotWritten;
  new_id_ = file_id(new_file());
  if (new_id_.empty()) return InstallResult::kNotWritten;
  if (steps.id && !is_same_id(new_id_, *steps.id)) return InstallResult::kWrongId;

  QOL_File_Lock lock;
  if (!steps.lock_file.empty() &&
      (lock.open(steps.lock_file) != 0 || !lock.lock_write_within(kLockPatience))) {
    return InstallResult::kNotLocked;
  }
  if (is_same_id(file_id(target_), new_id_)) return InstallResult::kAlreadyThere;

  if (!steps.backup.empty()) {
    const InstallResult result = keep_backup(steps.backup);
    if (!is_in_place(result) && !steps.backup_may_fail) return result;
  }
  if (steps.unpack) {
    // The unpacking may end half-way. If the old archive still lay there, it would count as
    // installed, and would not be unpacked again over the new archive's files.
    QOL_OS::remove(target_);
    if (!steps.unpack(new_file())) return InstallResult::kNotUnpacked;
  }
  return replacement_.commit() ? InstallResult::kInstalled : InstallResult::kNotRenamed;
}

std::string FileInstaller::line_about(InstallResult failure, const std::string& backup,
                                      const char* error) const {
  std::string step = "rename " + new_file() + " to " + target_;
  if (failure == InstallResult::kBackupNotRemoved) step = "unlink " + backup;
  if (failure == InstallResult::kBackupNotMade) step = "rename " + target_ + " to " + backup;
  return step + " error " + error + ", ret: -1";
}

// The old file gets a second name. If it were moved instead, the target would be missing for a
// moment, or for good if the process were killed just then.
InstallResult FileInstaller::keep_backup(const std::string& backup) const {
  const bool has_old_file = QOL_OS::access(target_, F_OK) != ENOENT;
  if (!has_old_file) return InstallResult::kInstalled;
  if (QOL_OS::remove(backup) != 0 && errno != ENOENT) return InstallResult::kBackupNotRemoved;
  if (QOL_OS::hard_link(target_, backup) == 0) return InstallResult::kInstalled;
  // Some disks have no hard links, and the system refuses one to another user's file.
  return copy_file(target_, backup) ? InstallResult::kInstalled : InstallResult::kBackupNotMade;
}

}  // namespace QOL_LIB
