// Several processes may start at the same time and open the same path. The first one that gets the
// file's lock makes the file, and the others then find it complete. The file is only reached
// through the handle of the lock, since another process may put a new file at the path at any
// moment. The head is written last. So a file whose head is empty comes from a process that was
// killed, and is made again.
#include "commlib/qollib/memory/bus/bus_file.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

#include "commlib/qollib/log.h"
#include "commlib/qollib/thread/locks/file_lock.h"

namespace {

using QOL_LIB::kLogError;

// Long enough for another process to make a large file.
constexpr std::chrono::seconds kLockPatience(10);

bool lock_file(QOL_File_Lock& lock, const std::string& path, int flags) {
  // On a disk without locks, lock_write_within() succeeds, but try_lock() fails. Two peers that
  // start at once could each empty the other's file there.
  if (lock.open(path, flags, 0600) == 0 && lock.lock_write_within(kLockPatience) &&
      QOL_OS::try_lock(lock.get_handle()))
    return true;
  QOL_LOG(kLogError, "[TAG:][%s], file lock %s open error, ret=%d, error:%s",
          "QOL_Bus_MMAPPipe::check_same_bus_file", path.c_str(), -1, strerror(errno));
  return false;
}

// Returns the length of the file, or 0 if it is too short for a bus file.
uint64_t bus_length(const QOL_File_Lock& lock) {
  uint64_t length = 0;
  QOL_OS::filesize(lock.get_handle(), &length);
  return length > sizeof(QOL_BUS_PIPE_HEAD) ? length : 0;
}

}  // namespace

std::unique_ptr<BusFile> BusFile::open(const Settings& settings, const QOL_BUS_PIPE_HEAD& layout) {
  QOL_File_Lock lock;
  if (!lock_file(lock, settings.path, O_RDWR | O_CREAT)) return nullptr;
  auto file = std::make_unique<BusFile>();
  file->head_ = layout;

  bool restore = false;
  if (bus_length(lock) > 0) {
    if (!file->map(lock.get_handle(), settings.path, sizeof(layout), /*keep_data=*/true))
      return nullptr;
    restore = !file->is_blank();
    if (restore && !layout.matches(file->head_in_file(), settings.path.c_str())) return nullptr;
  }
  if (!file->map(lock.get_handle(), settings.path, layout.file_size(), restore)) return nullptr;
  if (!file->make_pipes(settings, restore)) return nullptr;
  if (!restore) file->head_in_file() = layout;
  return file;
}

std::unique_ptr<BusFile> BusFile::attach(const Settings& settings) {
  QOL_File_Lock lock;
  if (!lock_file(lock, settings.path, O_RDWR)) return nullptr;
  auto file = std::make_unique<BusFile>();
  const uint64_t length = bus_length(lock);
  if (length == 0) return nullptr;
  if (!file->map(lock.get_handle(), settings.path, length, /*keep_data=*/true)) return nullptr;

  file->head_ = file->head_in_file();
  if (!file->head_.is_sound(length)) {
    QOL_LOG(kLogError, "[TAG:][qollib] the head of bus file %s is damaged", settings.path.c_str());
    return nullptr;
  }
  return file->make_pipes(settings, /*restore=*/true) ? std::move(file) : nullptr;
}

bool BusFile::map(int handle, const std::string& path, size_t size, bool keep_data) {
  struct stat status;
  if ((keep_data || QOL_OS::ftruncate(handle, 0) == 0) &&
      mapping_.attach(handle, path, size) == 0 && QOL_OS::fstat(handle, &status) == 0) {
    inode_ = status.st_ino;
    return true;
  }
  QOL_LOG(kLogError,
          "[TAG:][qollib] MMAP map a file (%s) to share memory fail,ret =%d, last error=%d|%s.",
          path.c_str(), -1, errno, strerror(errno));
  return false;
}

bool BusFile::is_blank() {
  const auto bytes = std::as_bytes(std::span(&head_in_file(), 1));
  return std::ranges::all_of(bytes, [](std::byte byte) { return byte == std::byte{0}; });
}

bool BusFile::make_pipes(const Settings& settings, bool restore) {
  for (size_t index = 0; index < head_.number_of_pipes; ++index) {
    char* room = static_cast<char*>(mapping_.addr()) + head_.offset_of_pipe(index);
    pipes_.push_back(QOL_LIB::shm_dequechunk::initialize(
        head_.size_of_pipe[index], settings.max_node_len, room, restore, settings.single_thread));
    if (!pipes_.back()) {
      QOL_LOG(kLogError,
              "[TAG:][qollib] QOL_Bus_MMAPPipe::initialize pipe[%zu] size[%zu] room[%zu] fail.",
              index, head_.size_of_pipe[index], head_.size_of_room[index]);
      return false;
    }
  }
  return true;
}
