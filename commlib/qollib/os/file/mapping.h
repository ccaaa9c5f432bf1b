// Memory that processes share, in the manner of POSIX: -1 (or MAP_FAILED) with errno.
#pragma once

#include <sys/mman.h>
#include <sys/shm.h>

#include <cstdint>
#include <string>
#include <string_view>

#include "commlib/qollib/os/file/file.h"

namespace QOL_OS {

// A named shared memory is a file in this folder (see drive_root.h). A name may begin with it.
inline constexpr std::string_view kShmFolder = "C:\\Temp\\";
std::string shm_path(std::string_view name);

int shm_open(std::string_view name, int flags, mode_t mode = 0600);  // makes the folder
int shm_stat(std::string_view name, struct ::stat* result);
int shm_unlink(std::string_view name);

// Gives an empty file its length, and the disk space for all of it: touching a mapped page that
// the disk has no room for would kill the process. After a failure the file is empty again.
int reserve(int file, uint64_t length);

// The same for the holes in a file that has that length, as a killed process or a copying tool
// leaves them. What it holds stays. -1 only when the disk is full.
int fill_holes(int file, uint64_t length);

// `address` counts only with MAP_FIXED, which needs one (kNotSupported) and never takes the place
// of another mapping. Writing without reading is refused (kOperationNotSupported). File -1 maps
// fresh memory.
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
