#include "commlib/qollib/os/file/mapping.h"

#include <errno.h>
#include <strings.h>

#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/file/directory.h"

namespace QOL_OS {

std::string shm_path(std::string_view name) {
  const bool has_folder = name.size() >= kShmFolder.size() &&
                          strncasecmp(name.data(), kShmFolder.data(), kShmFolder.size()) == 0;
  return std::string(has_folder ? "" : kShmFolder).append(name);
}

int shm_open(std::string_view name, int flags, mode_t mode) {
  mkdir_path(kShmFolder);
  return open(shm_path(name), flags, mode);
}

int shm_stat(std::string_view name, struct ::stat* result) { return stat(shm_path(name), result); }

int shm_unlink(std::string_view name) { return remove(shm_path(name)); }

int reserve(int file, uint64_t length) {
  // The file gets its length first, in one step: if the process is killed, it is never too short.
  if (ftruncate(file, length) != 0) return -1;
  int error;
  do error = posix_fallocate(file, 0, static_cast<off_t>(length));
  while (error == EINTR);
  if (error != 0) ftruncate(file, 0);
  return posix_result(error);
}

int fill_holes(int file, uint64_t length) {
  // Not posix_fallocate(): on a disk that can't reserve space, it writes a zero into each block,
  // and could overwrite what another process writes there just then.
  if (TEMP_FAILURE_RETRY(::fallocate(file, 0, 0, static_cast<off_t>(length))) == 0) return 0;
  return errno == ENOSPC || errno == EDQUOT ? -1 : 0;
}

void* mmap(void* address, size_t length, int protection, int flags, int file, uint64_t offset) {
  const bool fixed = flags & MAP_FIXED;
  if (fixed && !address) {
    errno = kNotSupported;
    return MAP_FAILED;
  }
  if (protection & PROT_WRITE && !(protection & PROT_READ)) {
    errno = kOperationNotSupported;
    return MAP_FAILED;
  }
  if (fixed) flags = (flags & ~MAP_FIXED) | MAP_FIXED_NOREPLACE;
  if (file == -1) flags |= MAP_ANONYMOUS;
  return ::mmap(fixed ? address : nullptr, length, protection, flags, file,
                static_cast<off_t>(offset));
}

int msync(void* address, size_t length) { return ::msync(address, length, MS_SYNC); }

}  // namespace QOL_OS
