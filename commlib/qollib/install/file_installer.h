// FileInstaller puts a file that has come from elsewhere into a folder that several processes
// share. Even if one of these processes is killed at any moment, readers never find half a file.
//
//   QOL_LIB::FileInstaller file("cfg/words.txt");
//   while (more) file.write(piece);
//   const auto result = file.install({.id = md5, .lock_file = "cfg.lock", .backup = "cfg/.words"});
//
// The new file is written beside the target. install() then compares its id, locks the folder,
// looks whether another process has installed the same file meanwhile, keeps a backup of the old
// file, and puts the new file in its place. Only the owner can read an installed file (0600). A
// file that isn't installed is removed.
//
// An archive is also unpacked. The old archive is removed before that, and the new one is put in
// place after it. So if an archive lies in the folder, its good entries have been unpacked, and no
// other version of it has been unpacked since.
#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "commlib/qollib/os/file/file_replacement.h"

namespace QOL_LIB {

// Returns the file's MD5 in hexadecimal digits, or an empty text if the file can't be read.
std::string file_id(std::string_view path);

// Compares two ids, in either letter case. An empty id equals no other id, not even an empty one.
bool is_same_id(std::string_view a, std::string_view b);

// How long an installer waits for the folder's lock. Without a limit, a process that hangs while it
// holds the lock would hold up all others.
inline constexpr std::chrono::seconds kLockPatience(10);

enum class InstallResult {
  kInstalled,
  kAlreadyThere,  // the target is the same file already

  // The new file is not installed, and the old file stays. But an old archive is gone after
  // kNotUnpacked and kNotRenamed. errno says why, except after kWrongId and kNotUnpacked.
  kNotWritten,
  kWrongId,
  kNotLocked,
  kBackupNotRemoved,
  kBackupNotMade,
  kNotUnpacked,
  kNotRenamed,
};

constexpr bool is_in_place(InstallResult result) { return result <= InstallResult::kAlreadyThere; }

class FileInstaller {
 public:
  // A step that is left out here is not done.
  struct Steps {
    std::optional<std::string> id = {};  // the id that the new file must have
    std::string lock_file = {};          // guards the folder, and is made if it is missing

    std::string backup = {};       // the name under which the old file is kept
    bool backup_may_fail = false;  // then the new file is installed without a backup

    // Unpacks the new file, which is an archive (unzip.h). If it returns false, the archive is not
    // installed, so that a later try unpacks it again. For a corrupt archive it has to return true,
    // since another try would end the same.
    std::function<bool(const std::string& archive)> unpack = {};
  };

  explicit FileInstaller(std::string_view target);

  // Both return false once the new file could not be made or written.
  bool good();
  bool write(std::string_view bytes);

  InstallResult install(const Steps& steps);  // call it once

  // Returns the log's line for kBackupNotRemoved, kBackupNotMade and kNotRenamed. `error` is the
  // text of the errno that install() has left.
  std::string line_about(InstallResult failure, const std::string& backup, const char* error) const;

  const std::string& new_file() const { return replacement_.new_file(); }  // beside the target
  const std::string& new_id() const { return new_id_; }                    // known after install()

 private:
  InstallResult keep_backup(const std::string& backup) const;

  const std::string target_;
  QOL_OS::FileReplacement replacement_;
  std::string new_id_;
};

}  // namespace QOL_LIB
