// Memory that processes share, in the manner of POSIX: -1 (or MAP_FAILED) with errno.
#pragma once

#include <sys/mman.h>
#include <sys/shm.h>

#include <cstdint>
#include <string>
#include <string_view>

#include "commlib/qollib/os/file/file.h"

namespace QOL_OS {

// A named shared memory is a file in this folder (drive_root.h). A name may include the folder.
inline constexpr std::string_view kShmFolder = "C:\\Temp\\";
std::string shm_path(std::string_view name);

int shm_open(std::string_view name, int flags, mode_t mode = 0600);  // makes the folder
int shm_stat(std::string_view name, struct ::stat* result);
int shm_unlink(std::string_view name);

// Gives an empty file its length, and reserves the disk space for all of it. If the disk had no
// room for a mapped page, touching that page would kill the process. After a failure the file is
// empty again.
int reserve(int file, uint64_t length);

// Reserves the disk space for the holes in a file that has its length already. A killed process or
// a copying tool may have left such holes. The file's content stays as it is. Returns -1 only if
// the disk is full.
int fill_holes(int file, uint64_t length);

// Without MAP_FIXED, `address` is ignored. With MAP_FIXED, the call fails if `address` is null
// (errno is then kNotSupported) or belongs to another mapping. A mapping for writing must also be
// for reading, or errno is kOperationNotSupported. File -1 maps fresh memory.
void* mmap(void* address, size_t length, int protection, int flags, int file, uint64_t offset);
int msync(void* address, size_t length);
using ::mprotect;
using ::munmap;

// System V shared memory, which has no file.
using ::shmat;
using ::shmctl;
using ::shmdt;
using ::shmget;

}  // namespace QOL_OS
