/*
 * Puts drive paths in front of the system's file calls, and adds writes with a time limit, locks,
 * whole-file reads and temporary files. Each path that a caller gives goes through native_path(),
 * either directly or by way of open() or stat() here. Functions that open a file for their own use
 * close it before they return, while a handle from open() belongs to the caller.
 */
#include "commlib/qollib/os/file/file.h"

#include <errno.h>
#include <stdlib.h>
#include <sys/file.h>
#include <sys/socket.h>

#include <algorithm>
#include <filesystem>

#include "commlib/qollib/at_scope_end.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/os/descriptor.h"
#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/net/socket_wait.h"

namespace QOL_OS {
namespace {

int open_to_read(std::string_view path) {
  const int file = open(path, O_RDONLY);
  if (file < 0) {
    // A string_view need not end with a NUL, so its length goes along.
    QOL_LOG(QOL_LIB::kLogError, "[TAG:]open file [%.*s]  fail ,error =%d",
            static_cast<int>(path.size()), path.data(), errno);
  }
  return file;
}

// Returns -1, so that a caller can log and fail in one expression. Call it before close(), which
// may change errno.
int log_failed_read(std::string_view path) {
  QOL_LOG(QOL_LIB::kLogError, "[TAG:]read file [%.*s] fail ,error =%d",
          static_cast<int>(path.size()), path.data(), errno);
  return -1;
}

}  // namespace

// The mode counts only if O_CREAT makes the file, and the system takes the umask off it.
int open(std::string_view path, int flags, mode_t mode) {
  return away_from_standard_ones(::open(native_path(path).c_str(), flags | O_CLOEXEC, mode));
}

bool has_room(int file, QOL_Time_Value* patience) {
  return wait_socket_ready(file, patience, kWritable) > 0;
}

bool write_patiently(int file, std::string_view text, QOL_Time_Value* patience) {
  // A terminal also has room if it takes only a part of the text, and a pipe's room may be gone
  // when write() is called. It would then wait. A non-blocking handle prevents that, but the game
  // and other programs share this handle. So the terminal or pipe is opened once more, if this user
  // may do that.
  struct ::stat status {};
  int own = -1;
  // Opening the /proc entry gives a handle with flags of its own, so O_NONBLOCK doesn't reach the
  // shared one. O_NOCTTY keeps a terminal from becoming the process's controlling one. If this
  // fails, `own` stays -1 and the text goes to `file`.
  if (::isatty(file) || (::fstat(file, &status) == 0 && S_ISFIFO(status.st_mode)))
    own = open("/proc/self/fd/" + std::to_string(file), O_WRONLY | O_NONBLOCK | O_NOCTTY);
  const QOL_LIB::AtScopeEnd closing([&] {
    if (own >= 0) close(own);
  });
  while (!text.empty() && has_room(file, patience)) {
    // send() works only on a socket; anything else gives ENOTSOCK and goes to write() below.
    // MSG_DONTWAIT holds for this call alone and leaves the shared handle as it is. MSG_NOSIGNAL
    // turns the SIGPIPE of a closed connection into EPIPE, which ends the loop.
    ssize_t written = ::send(file, text.data(), text.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (written < 0 && errno == ENOTSOCK)
      written = write(own >= 0 ? own : file, text.data(), text.size());
    if (written > 0) {
      // If 4096 of 10000 bytes were taken, the next turn waits for room and offers the other 5904.
      text.remove_prefix(written);
    } else if ((errno != EAGAIN && errno != EINTR) || !patience->is_positive()) {
      break;
    }
  }
  return text.empty();
}

// On failure, `*size` keeps its value. The same holds for the form that takes a path.
int filesize(int file, uint64_t* size) {
  struct ::stat status;
  if (::fstat(file, &status) != 0) return -1;
  *size = static_cast<uint64_t>(status.st_size);
  return 0;
}

int filesize(std::string_view path, uint64_t* size) {
  struct ::stat status;
  if (stat(path, &status) != 0) return -1;
  *size = static_cast<uint64_t>(status.st_size);
  return 0;
}

// With the position at 100, a length of 40 moves it to 40; otherwise the next write would leave a
// gap of zeros behind the new end. A length of 200 leaves it at 100. The position is asked for
// first, so a pipe, which has none, fails before anything changes.
int ftruncate(int file, uint64_t length) {
  const off_t end = static_cast<off_t>(length);
  const off_t position = ::lseek(file, 0, SEEK_CUR);
  if (position < 0 || ::ftruncate(file, end) != 0) return -1;
  return position > end && ::lseek(file, end, SEEK_SET) < 0 ? -1 : 0;
}

// Without O_TRUNC, the text up to `length` is kept. A missing file is made and filled with zeros
// up to that length.
int truncate(std::string_view path, uint64_t length) {
  const int file = open(path, O_RDWR | O_CREAT);
  if (file < 0) return -1;
  const int result = ftruncate(file, length);
  ::close(file);
  return result;
}

// The system lets one call at a time change a file, so this call waits for a write that is under
// way. It changes nothing but the file's times.
void wait_for_write(int file) { ::futimens(file, nullptr); }

bool try_lock(int file) { return ::flock(file, LOCK_EX | LOCK_NB) == 0; }

// Several handles can have the shared lock at once, but not while another has the exclusive one.
bool try_lock_shared(int file) { return ::flock(file, LOCK_SH | LOCK_NB) == 0; }

void unlock(int file) { ::flock(file, LOCK_UN); }

int stat(std::string_view path, struct ::stat* result) {
  return ::stat(native_path(path).c_str(), result);
}

// The system checks the real user here and not the effective one, so in a set-uid program open()
// may decide otherwise.
int access(std::string_view path, int mode) {
  return ::access(native_path(path).c_str(), mode) == 0 ? 0 : errno;
}

int remove(std::string_view path) { return ::remove(native_path(path).c_str()); }

// A file that already has the new name is replaced in one step. Both names must be on the same
// file system.
int rename(std::string_view from, std::string_view to) {
  return ::rename(native_path(from).c_str(), native_path(to).c_str());
}

// The link stores `from` as text. If that is relative, the system resolves it from the link's
// folder and not from the working folder.
int link(std::string_view source, std::string_view link_path) {
  const std::string from = native_path(source), to = native_path(link_path);
  if (::symlink(from.c_str(), to.c_str()) == 0) return 0;
  QOL_LOG(QOL_LIB::kLogError,
          "[TAG:][%s]CreateSymbolicLink fail. src_path=%s dst_path=%s errno=%d ", "QOL_OS::link",
          from.c_str(), to.c_str(), errno);
  return -1;
}

int hard_link(std::string_view source, std::string_view second_name) {
  return ::link(native_path(source).c_str(), native_path(second_name).c_str());
}

// After a failed read, `content` holds what was read until then. If the file can't be opened, it
// is empty.
int read_whole_file(std::string_view path, std::string* content) {
  content->clear();
  const int file = open_to_read(path);
  if (file < 0) return -1;
  const QOL_LIB::AtScopeEnd closing([&] { ::close(file); });  // also if append() throws
  char piece[4096];
  ssize_t got;
  while ((got = ::read(file, piece, sizeof(piece))) > 0) content->append(piece, got);
  return got < 0 ? log_failed_read(path) : 0;
}

// With a `size` of 5, a file "abcdefg" gives "abcd", a NUL and a length of 4. The next read() then
// asks for 0 bytes and gets 0, which ends the loop, so a longer file is cut without an error. If
// the file can't be opened, buffer and length stay as they were.
int read_file(std::string_view path, char* buffer, size_t size, size_t* length) {
  if (size == 0) return -1;
  const int file = open_to_read(path);
  if (file < 0) return -1;
  size_t used = 0;
  ssize_t got;
  while ((got = ::read(file, buffer + used, size - 1 - used)) > 0) used += got;
  const int result = got < 0 ? log_failed_read(path) : 0;
  ::close(file);
  buffer[used] = '\0';
  *length = used;
  return result;
}

std::string temp_dir() {
  // With an error_code, a failure gives an empty path instead of an exception.
  std::error_code error;
  return std::filesystem::temp_directory_path(error).string();
}

std::string temp_file_name(std::string_view directory, std::string_view prefix) {
  std::string path = directory.empty() ? temp_dir() : native_path(directory);
  path.append("/").append(prefix).append("XXXXXX");
  // mkostemp() writes the final name over the six X and makes the file in the same step, so no
  // other process can take the name in between. The file stays, and the caller must remove it.
  const int file = ::mkostemp(path.data(), O_CLOEXEC);
  if (file < 0) return {};
  ::close(file);
  return path;
}

}  // namespace QOL_OS
