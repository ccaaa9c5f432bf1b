#include "commlib/qollib/install/unzip.h"

#include <minizip/unzip.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <memory>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/text/control_character.h"

#define UNZIP_LOG(level, text, ...) QOL_LOG(level, "[QOL_LIB::unzip] " text, __VA_ARGS__)

namespace QOL_LIB {
namespace {

constexpr size_t kLongestName = 255;

using ZipFile = std::unique_ptr<void, decltype(&unzClose)>;

// Returns null if the archive can't be opened, and tells whether the reason is that the file is no
// archive.
ZipFile open_archive(const std::string& path, bool* is_no_archive) {
  zlib_filefunc64_def files;
  fill_fopen64_filefunc(&files);
  files.zopen64_file = [](void*, const void* name, int) -> void* {
    return std::fopen(static_cast<const char*>(name), "rbe");  // no child process inherits it
  };
  errno = 0;
  ZipFile archive(unzOpen2_64(path.c_str(), &files), unzClose);
  // The system had nothing against the file, or only against an offset that the file names.
  *is_no_archive = !archive && (errno == 0 || errno == EINVAL);
  return archive;
}

// Returns an entry's path below the folder, or an empty text if the name is refused. If the entry
// is a folder, the path ends with '/'.
std::string inner_path(std::string name) {
  std::ranges::replace(name, '\\', '/');
  const std::filesystem::path path(name);
  const bool has_drive = name.size() >= 2 && name[1] == ':';
  if (name.size() > kLongestName || path.is_absolute() || has_drive ||
      std::ranges::find(path, "..") != path.end() ||
      std::ranges::any_of(name, is_control_character)) {
    return "";
  }
  const std::string normal = path.lexically_normal();
  return normal == "." ? "./" : normal;
}

bool is_below(const std::string& path, const std::string& folder) {
  return path.starts_with(folder) && path[folder.size()] == '/';
}

std::string backup_of(const std::string& target) { return target + ".bak"; }

// Returns the path itself, or the nearest one above it.
std::string nearest_existing(std::filesystem::path path) {
  while (!path.empty() && QOL_OS::access(path.native(), F_OK) != 0) path = path.parent_path();
  return path;
}

class Unpacker {
 public:
  Unpacker(std::string_view archive, std::string_view folder, std::string_view reserved)
      : archive_(QOL_OS::native_path(archive)),
        folder_(std::filesystem::path(QOL_OS::native_path(folder)) / ""),
        reserved_(reserved),
        zip_(open_archive(archive_, &is_no_archive_)) {}

  Unzipped unpack() {
    unz_global_info64 directory{};
    if (!read_directory(&directory)) return is_no_archive_ ? end_at_bad_part() : outcome_;

    size_t in_place = 0;
    for (uint64_t i = 0; i < directory.number_entry && !QOL_OS::interrupted(); ++i) {
      if ((i > 0 && !go_to_next_entry()) || !read_entry()) return end_at_bad_part();
      InstallResult result = unpack_entry();
      const int error = errno;
      if (is_in_place(result)) {
        ++in_place;
      } else if (is_in_its_own_way()) {
        result = InstallResult::kWrongId;
      } else if (result != InstallResult::kWrongId && outcome_.obstacle.empty()) {
        outcome_.obstacle = obstacle_after(result);
      }
      outcome_.entries.push_back({name_, result, error});
      earlier_paths_.push_back(inner_path_);
    }
    outcome_.whole = in_place == directory.number_entry;
    // A success is logged as an error, too: by default, the log has no lines of a lower level.
    UNZIP_LOG(kLogError, "%s, unzip %zu of %zu files from : %s", outcome_.whole ? "succ" : "failed",
              in_place, static_cast<size_t>(directory.number_entry), archive());
    return outcome_;
  }

 private:
  const char* archive() const { return archive_.c_str(); }

  // Returns whether the archive has a file and a folder of the same name, which exclude each other.
  bool is_in_its_own_way() const {
    return std::ranges::any_of(earlier_paths_, [this](const std::string& earlier) {
      return is_below(inner_path_, earlier) || is_below(earlier, inner_path_);
    });
  }

  std::string obstacle_after(InstallResult failure) const {
    const std::string target = folder_ + inner_path_;
    if (failure == InstallResult::kBackupNotRemoved) return backup_of(target);
    // The new file is written beside the target. If that fails, only the folder can be in the way.
    return failure == InstallResult::kNotWritten ? nearest_existing(QOL_OS::dirname(target))
                                                 : target;
  }

  Unzipped end_at_bad_part() {
    outcome_.entries.push_back({"", InstallResult::kWrongId, 0});
    return outcome_;
  }

  bool succeeded(int result, const char* call) const {
    if (result == UNZ_OK) return true;
    UNZIP_LOG(kLogError, "fail to %s zip file: %s, ret: %d", call, archive(), result);
    return false;
  }

  InstallResult fail(const char* step, const std::string& path) const {
    UNZIP_LOG(kLogError, "fail to %s file: %s from zip file: %s", step, path.c_str(), archive());
    return InstallResult::kNotWritten;
  }

  // Logs the failure, and takes the entry for corrupt unless memory was short.
  InstallResult fail_to_unzip(const char* step, const std::string& path,
                              int error = UNZ_CRCERROR) const {
    fail(step, path);
    const bool is_short_of_memory = error == UNZ_INTERNALERROR || error == Z_MEM_ERROR;
    return is_short_of_memory ? InstallResult::kNotWritten : InstallResult::kWrongId;
  }

  bool read_directory(unz_global_info64* directory) {
    if (zip_) return succeeded(unzGetGlobalInfo64(zip_.get(), directory), "unzGetGlobalInfo64");
    UNZIP_LOG(kLogError, "fail to open zip file: %s", archive());
    return false;
  }

  bool go_to_next_entry() { return succeeded(unzGoToNextFile(zip_.get()), "unzGoToNextFile"); }

  bool read_entry() {
    char name[kLongestName + 1];  // a name that fills it is too long
    const int result =
        unzGetCurrentFileInfo64(zip_.get(), &entry_, name, sizeof(name), nullptr, 0, nullptr, 0);
    if (!succeeded(result, "unzGetCurrentFileInfo64")) return false;
    name_.assign(name, std::min<size_t>(entry_.size_filename, sizeof(name)));
    if (name_.empty()) UNZIP_LOG(kLogError, "invalid file name from zip file: %s", archive());
    return !name_.empty();
  }

  InstallResult unpack_entry() {
    inner_path_ = inner_path(name_);
    if (inner_path_.empty() || inner_path_.substr(0, inner_path_.find('/')) == reserved_) {
      UNZIP_LOG(kLogError, "invalid file name from zip file: %s", archive());
      return InstallResult::kWrongId;
    }
    const std::string target = folder_ + inner_path_;
    UNZIP_LOG(kLogInfo, "succ to unzGetCurrentFileInfo64 zip file: %s|%s, ret: 0", archive(),
              target.c_str());
    if (QOL_OS::mkdir_path(QOL_OS::dirname(target)) != 0) {
      UNZIP_LOG(kLogError, "fail to create dir: %s for zip file: %s", target.c_str(), archive());
      return InstallResult::kNotWritten;
    }
    return target.ends_with('/') ? InstallResult::kInstalled : unpack_file(target);
  }

  InstallResult unpack_file(const std::string& target) {
    if (const int error = unzOpenCurrentFile(zip_.get()); error != UNZ_OK)
      return fail_to_unzip("open", target, error);
    FileInstaller file(target);
    if (!file.good()) return fail("open new", target);

    uint64_t size = 0;
    while (const int got = unzReadCurrentFile(zip_.get(), buffer_.data(), buffer_.size())) {
      if (QOL_OS::interrupted()) return fail("read", target);
      if (got < 0) return fail_to_unzip("read", target, got);
      if (!file.write({buffer_.data(), static_cast<size_t>(got)})) return fail("write", target);
      size += got;
    }
    // Closing compares the CRC, but only if as many bytes came as the archive says.
    if (unzCloseCurrentFile(zip_.get()) != UNZ_OK || size != entry_.uncompressed_size) {
      return fail_to_unzip("read", target);
    }

    const std::string backup = backup_of(target);
    const InstallResult result = file.install({.backup = backup});
    if (result == InstallResult::kNotWritten) return fail("write", target);
    const bool done = is_in_place(result);
    if (!done) UNZIP_LOG(kLogError, "%s", file.line_about(result, backup, strerror(errno)).c_str());
    UNZIP_LOG(done ? kLogInfo : kLogError, "%s to rename file: %s|%s|%s", done ? "succ" : "fail",
              target.c_str(), backup.c_str(), file.new_file().c_str());
    return result;
  }

  const std::string archive_;
  const std::string folder_;  // ends with '/'
  const std::string_view reserved_;
  bool is_no_archive_ = false;
  const ZipFile zip_;
  std::vector<char> buffer_ = std::vector<char>(1 << 20);

  Unzipped outcome_;
  std::vector<std::string> earlier_paths_;  // the inner paths of the entries in outcome_

  // The entry that is being unpacked.
  unz_file_info64 entry_{};
  std::string name_;
  std::string inner_path_;
};

}  // namespace

bool Unzipped::ran_short() const {
  const auto has_run_short = [](const Entry& entry) {
    constexpr int kShortages[] = {ENOSPC, EDQUOT, EFBIG, ENOMEM, EMFILE, ENFILE};
    const bool is_settled = is_in_place(entry.result) || entry.result == InstallResult::kWrongId;
    return !is_settled && std::ranges::count(kShortages, entry.error) > 0;
  };
  return !whole && (entries.empty() || interrupted || std::ranges::any_of(entries, has_run_short));
}

Unzipped unzip(std::string_view archive, std::string_view folder, std::string_view reserved) {
  Unzipped outcome = Unpacker(archive, folder, reserved).unpack();
  outcome.interrupted = QOL_OS::interrupted();
  if (outcome.ran_short()) outcome.obstacle.clear();
  return outcome;
}

}  // namespace QOL_LIB
