#include "commlib/qollib/os/file/file_replacement.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <memory>
#include <utility>

#include "commlib/qollib/os/file/drive_root.h"

namespace QOL_OS {
namespace {

// Where the links of a path end: the file is replaced, not the link to it.
std::string follow_links(const std::string& path) {
  const std::unique_ptr<char, decltype(&std::free)> real(realpath(path.c_str(), nullptr),
                                                         std::free);
  return real ? real.get() : path;
}

}  // namespace

FileReplacement::FileReplacement(std::string_view path) : target_(follow_links(native_path(path))) {
  struct stat old {};
  const bool replaces = stat(target_.c_str(), &old) == 0;
  if (replaces && access(target_.c_str(), W_OK) != 0) return;
  if (replaces && !S_ISREG(old.st_mode)) {
    stream_ = std::fopen(target_.c_str(), "wbe");
    return;
  }
  new_file_ = target_ + ".XXXXXX";
  const int file = mkostemp(new_file_.data(), O_CLOEXEC);
  if (file < 0) return;
  // The owner first: a change of owner takes some rights away.
  if (replaces && fchown(file, old.st_uid, old.st_gid) == 0) fchmod(file, old.st_mode & 07777);
  stream_ = fdopen(file, "wb");
  if (stream_) return;
  close(file);
  unlink(new_file_.c_str());
}

FileReplacement::~FileReplacement() {
  if (!stream_) return;
  std::fclose(stream_);
  if (!new_file_.empty()) unlink(new_file_.c_str());
}

bool FileReplacement::commit() {
  std::FILE* stream = std::exchange(stream_, nullptr);
  if (!stream) return false;
  // Only a finished fsync() tells that the disk had room for everything.
  const bool flushed = std::fflush(stream) == 0 && !std::ferror(stream) &&
                       (new_file_.empty() || fsync(fileno(stream)) == 0);
  const bool closed = std::fclose(stream) == 0;
  if (new_file_.empty()) return flushed && closed;
  if (flushed && closed && rename(new_file_.c_str(), target_.c_str()) == 0) return true;
  unlink(new_file_.c_str());
  return false;
}

}  // namespace QOL_OS
