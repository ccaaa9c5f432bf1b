#include "commlib/qollib/os/file/file_replacement.h"

#include <fcntl.h>
#include <ftw.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <ctime>
#include <memory>
#include <utility>

#include "commlib/qollib/os/descriptor.h"
#include "commlib/qollib/os/file/drive_root.h"

namespace QOL_OS {
namespace {

constexpr char kUnfinished[] = ".unfinished-";

// Returns the path of the file that a link leads to: the file is to be replaced, and not the link.
std::string follow_links(const std::string& path) {
  const std::unique_ptr<char, decltype(&std::free)> real(realpath(path.c_str(), nullptr),
                                                         std::free);
  return real ? real.get() : path;
}

// Gives the new file the owner, the group and the rights of the old one, as far as the process may.
void inherit(int new_file, const struct stat& old) {
  mode_t rights = old.st_mode & 0777;
  if (fchown(new_file, old.st_uid, old.st_gid) != 0 && fchown(new_file, -1, old.st_gid) != 0) {
    // The file now belongs to another group, which gets no more rights than all users have.
    rights &= 0707 | (rights & 07) << 3;
  }
  fchmod(new_file, rights);  // comes last, since a change of owner takes some rights away
}

bool write_into(const std::string& target, const std::string& finished_file) {
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> from(
      std::fopen(finished_file.c_str(), "rbe"), std::fclose);
  struct stat text {};
  if (!from || fstat(fileno(from.get()), &text) != 0) return false;
  const int file = away_from_standard_ones(open(target.c_str(), O_WRONLY | O_CLOEXEC));
  if (file < 0) return false;

  // The room is reserved first, so that a full disk leaves the old text as it is.
  bool good = text.st_size == 0 || fallocate(file, FALLOC_FL_KEEP_SIZE, 0, text.st_size) == 0 ||
              errno == EOPNOTSUPP;
  char piece[4096];
  for (ssize_t got; good && (got = std::fread(piece, 1, sizeof(piece), from.get())) > 0;)
    good = write(file, piece, got) == got;
  good = good && !std::ferror(from.get()) && ftruncate(file, text.st_size) == 0 && fsync(file) == 0;
  return close(file) == 0 && good;
}

}  // namespace

FileReplacement::FileReplacement(std::string_view path, Manner manner)
    : waits_for_disk_(manner != kAsPublicFileUnsynced), target_(native_path(path)) {
  if (manner == kAsSameFile) target_ = follow_links(target_);
  struct stat old {};
  const bool inherits = manner == kAsSameFile && stat(target_.c_str(), &old) == 0;
  if (inherits && access(target_.c_str(), W_OK) != 0) return;
  if (inherits && !S_ISREG(old.st_mode)) {
    stream_ = std::fopen(target_.c_str(), "wbe");
    return;
  }
  new_file_ = target_.substr(0, target_.rfind('/') + 1) + kUnfinished + "XXXXXX";
  int file = mkostemp(new_file_.data(), O_CLOEXEC);
  if (file >= 0 && (manner == kAsPublicFile || manner == kAsPublicFileUnsynced)) {
    // mkostemp() always makes a file with the rights 0600. The system takes the umask into account
    // only when a file is made, so the file is made once more.
    close(file);
    unlink(new_file_.c_str());
    file = open(new_file_.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0644);
  }
  if (file < 0) return;
  new_file_exists_ = true;
  file = away_from_standard_ones(file);
  if (file < 0) return;
  if (inherits) inherit(file, old);
  stream_ = fdopen(file, "wb");
  if (!stream_) close(file);
}

FileReplacement::~FileReplacement() {
  if (stream_) std::fclose(stream_);
  if (new_file_exists_) unlink(new_file_.c_str());
}

bool FileReplacement::finish() {
  if (std::FILE* stream = std::exchange(stream_, nullptr)) {
    // Only a finished fsync() tells that the disk had room for everything.
    const bool flushed = std::fflush(stream) == 0 && !std::ferror(stream) &&
                         (!waits_for_disk_ || new_file_.empty() || fsync(fileno(stream)) == 0);
    whole_ = std::fclose(stream) == 0 && flushed;
  }
  return whole_;
}

bool FileReplacement::commit() {
  if (!finish()) return false;
  if (new_file_exists_ && rename(new_file_.c_str(), target_.c_str()) != 0)
    return errno == EBUSY && write_into(target_, new_file_);
  new_file_exists_ = false;
  return true;
}

// Not std::filesystem::recursive_directory_iterator: it ends the process if it finds no memory.
void FileReplacement::remove_leftovers(std::string_view folder) {
  const auto remove_leftover = [](const char* path, const struct stat* file, int, FTW* place) {
    constexpr time_t kLong = 3600;
    const bool is_old = file->st_mtime < std::time(nullptr) - kLong;
    if (is_old && std::string_view(path + place->base).starts_with(kUnfinished)) unlink(path);
    return 0;
  };
  constexpr int kMostOpenFolders = 8;
  nftw(native_path(folder).c_str(), remove_leftover, kMostOpenFolders, FTW_PHYS);
}

}  // namespace QOL_OS
