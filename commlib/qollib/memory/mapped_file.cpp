// If several processes open a new file at the same time and keep its data, each may find the file
// empty and give it its length. They share the file, so they all ask for the same length. On a disk
// that can't reserve space, each of them also writes a zero into each block, perhaps over what
// another one has just written there.
#include "commlib/qollib/memory/mapped_file.h"

#include <cerrno>
#include <cinttypes>
#include <utility>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/error_number.h"

using QOL_LIB::kLogError;

// Turns the options into flags for the other open(). With `read_only` the access flags are just
// O_RDONLY, so `keep_data` has no effect. A non-null `fixed_address` adds MAP_FIXED, which
// replaces whatever this process has mapped at that address.
int QOL_Mmap_File::open(std::string_view name, size_t size, const MappingOptions& options) {
  // O_TRUNC brings an old file to length 0, and make_room() then treats it like a new one. This
  // happens with `shared` = false too: only later writes are private.
  const int to_write = O_RDWR | O_CREAT | (options.keep_data ? 0 : O_TRUNC);
  return open(name, size, options.read_only ? O_RDONLY : to_write, 0600, options.fixed_address,
              options.read_only ? PROT_READ : PROT_READ | PROT_WRITE,
              (options.shared ? MAP_SHARED : MAP_PRIVATE) | (options.fixed_address ? MAP_FIXED : 0),
              options.offset);
}

int QOL_Mmap_File::open(std::string_view name, size_t size, int open_flags, mode_t mode,
                        void* fixed_address, int protection, int map_flags, uint64_t offset) {
  // The object can be opened again. The old mapping goes first, so after a failure nothing is
  // mapped, not even the former file.
  close();
  name_ = name;
  // Without this check the sum below could wrap: offset 2^64 - 1 and size 2 would ask for a file
  // of 1 byte.
  if (size > UINT64_MAX - offset) return QOL_OS::posix_result(QOL_OS::kInvalid);
  const bool may_write = (open_flags & O_ACCMODE) != O_RDONLY;
  // POSIX leaves O_TRUNC with O_RDONLY undefined, and Linux does truncate then, so the flag is
  // taken out.
  if (!open_file(may_write ? open_flags : open_flags & ~O_TRUNC, mode)) return -1;

  // The length is settled before mapping, because touching a page beyond the file's end raises
  // SIGBUS.
  if (make_room(handle_, size + offset, may_write) &&
      map(handle_, size, fixed_address, protection, map_flags, offset)) {
    return 0;
  }
  close();
  return -1;
}

// `handle` is not stored in handle_, so neither close() nor the destructor closes it.
int QOL_Mmap_File::attach(int handle, std::string_view name, size_t size) {
  close();
  name_ = name;
  if (!make_room(handle, size, /*may_write=*/true)) return -1;
  return map(handle, size, nullptr, PROT_READ | PROT_WRITE, MAP_SHARED, 0) ? 0 : -1;
}

bool QOL_Mmap_File::open_file(int open_flags, mode_t mode) {
  handle_ =
      named_ ? QOL_OS::shm_open(name_, open_flags, mode) : QOL_OS::open(name_, open_flags, mode);
  if (handle_ >= 0) return true;
  if (named_) {
    QOL_LOG(kLogError,
            "[TAG:][qollib] Posix memory open fail, name=%s ,QOL_OS::shm_open fail. last error =%d",
            name_.c_str(), errno);
  } else {
    QOL_LOG(kLogError,
            "[TAG:][qollib] Mmap(file map) memory open fail ,QOL_OS::shm_open fail. last error =%d",
            errno);
  }
  return false;
}

// Examples for `needed` = 200 with writing allowed: length 0 is reserved, 100 is refused, and 300
// is kept and has its holes filled. A missing block is thus an error here, not a SIGBUS at some
// later write to the memory.
bool QOL_Mmap_File::make_room(int file, uint64_t needed, bool may_write) {
  uint64_t length = 0;
  if (QOL_OS::filesize(file, &length) != 0) {
    QOL_LOG(
        kLogError,
        "[TAG:][qollib] Posix memory open fail, name=%s ,QOL_OS::filesize ret =%d last error=%d",
        name_.c_str(), -1, errno);
    return false;
  }
  const bool is_new = length == 0 && may_write;
  if (length < needed && !is_new) {
    QOL_LOG(kLogError,
            "[TAG:][qollib] Posix memory open fail%sold file size(%" PRIu64
            ") < request file size(%" PRIu64 "). ",
            named_ ? (", name=" + name_ + ", ").c_str() : " ,", length, needed);
    // Set after the log call, which might change errno itself.
    errno = QOL_OS::kInvalid;
    return false;
  }
  // A file that is only read needs no more than the length check above.
  if (!may_write || (is_new ? QOL_OS::reserve : QOL_OS::fill_holes)(file, needed) == 0) return true;
  QOL_LOG(kLogError, "[TAG:][qollib] no room for %" PRIu64 " bytes, name=%s, last error =%d",
          needed, name_.c_str(), errno);
  return false;
}

bool QOL_Mmap_File::map(int file, size_t size, void* fixed_address, int protection, int flags,
                        uint64_t offset) {
  void* address = QOL_OS::mmap(fixed_address, size, protection, flags, file, offset);
  if (address == MAP_FAILED) {
    QOL_LOG(kLogError, "[TAG:][qollib] QOL_OS::mmap fail, name=%s, last error =%d", name_.c_str(),
            errno);
    return false;
  }
  // Stored only on success. MAP_FAILED is not null, so close() would otherwise try to unmap it.
  address_ = address;
  size_ = size;
  return true;
}

int QOL_Mmap_File::flush() { return address_ ? QOL_OS::msync(address_, size_) : -1; }

int QOL_Mmap_File::close() {
  // The members are reset as they are read, so a second close() returns -1 and unmaps nothing.
  // Only the result of munmap is reported.
  const int result = address_ ? QOL_OS::munmap(std::exchange(address_, nullptr), size_) : -1;
  size_ = 0;
  if (handle_ >= 0) QOL_OS::close(std::exchange(handle_, -1));
  return result;
}

// name_ outlasts close(), so the file can be removed afterwards.
int QOL_Mmap_File::remove() { return named_ ? QOL_OS::shm_unlink(name_) : QOL_OS::remove(name_); }
