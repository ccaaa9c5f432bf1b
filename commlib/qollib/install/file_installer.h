// FileInstaller puts a file that has come from elsewhere into a folder that several processes
// share. Whichever of them dies, and whenever: what lies there is a whole, checked file.
//
//   QOL_LIB::FileInstaller file("cfg/words.txt");
//   while (more) file.write(piece);
//   const auto result = file.install({.id = md5, .lock_file = "cfg.lock", .backup = "cfg/.words"});
//
// The steps: write beside the target, check, lock, check again, keep a backup, swap. The file
// belongs to its owner alone (0600). Unless it is installed, nothing of it stays.
//
// An archive is also unpacked. The old one goes before that, and the new one comes last: if one
// lies there, all that is good in it was unpacked, and no other version since.
#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "commlib/qollib/os/file/file_replacement.h"

namespace QOL_LIB {

// A file's id is its MD5 in hexadecimal digits. Empty when the file can't be read.
std::string file_id(std::string_view path);

// Whole, and in either letter case. An empty id is no file's.
bool is_same_id(std::string_view a, std::string_view b);

// How long an installer waits for the folder's lock: a process that hangs must not hold up all.
inline constexpr std::chrono::seconds kLockPatience(10);

enum class InstallResult {
  kInstalled,
  kAlreadyThere,  // another process was faster

  // The old file stays. After those that the system refused, errno says why.
  kNotWritten,
  kWrongId,
  kNotLocked,
  kBackupNotRemoved,
  kBackupNotMade,
  kNotUnpacked,  // here the old archive has gone
  kNotRenamed,
};

constexpr bool is_in_place(InstallResult result) { return result <= InstallResult::kAlreadyThere; }

class FileInstaller {
 public:
  // What is left out is not done.
  struct Steps {
    std::optional<std::string> id = {};  // that the new file must have
    std::string lock_file = {};  // made when missing; held for writing from the second check on

    std::string backup = {};  // the name under which the old file stays
    bool backup_may_fail = false;

    // Unpacks the file, which is an archive: see unzip.h. False when another try may end better.
    std::function<bool(const std::string& archive)> unpack = {};
  };

  explicit FileInstaller(std::string_view target);

  // False once the file could not be made or written.
  bool good();
  bool write(std::string_view bytes);

  // Once.
  InstallResult install(const Steps& steps);

  // Where the bytes go; and their id, after install().
  const std::string& new_file() const { return replacement_.new_file(); }
  const std::string& new_id() const { return new_id_; }

 private:
  InstallResult keep_backup(const std::string& backup) const;

  const std::string target_;
  QOL_OS::FileReplacement replacement_;
  std::string new_id_;
};

}  // namespace QOL_LIB
