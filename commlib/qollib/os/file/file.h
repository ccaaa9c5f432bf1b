// Files by handle, in the manner of POSIX: a handle or a count, or -1 with errno.
//
//   int file = QOL_OS::open("C:\\TEMP\\kyt_sdk_init", O_WRONLY | O_CREAT | O_TRUNC);
//
// Paths are native or drive paths (see drive_root.h).
#pragma once

#include <fcntl.h>
#include <stdio.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdint>
#include <string>
#include <string_view>

namespace QOL_OS {

// New files are readable by their owner only, and no handle passes to a child process.
int open(std::string_view path, int flags, mode_t mode = 0600);
using ::close;
using ::lseek;
using ::read;
using ::write;

int filesize(int file, uint64_t* size);
int filesize(std::string_view path, uint64_t* size);

// Sets the length. A position beyond the new end moves to it.
int ftruncate(int file, uint64_t length);
int truncate(std::string_view path, uint64_t length);  // makes the file when it is missing

// Until the write that is under way is over, if there is one, whoever makes it.
void wait_for_write(int file);

// Locks the whole file for this handle, as flock() does (flock.h), unless another one
// has it. That is nothing to log about: the log itself asks. Unlock before close(): a
// child that was forked has the handle too, and would keep the lock.
bool try_lock(int file);
bool try_lock_shared(int file);
void unlock(int file);

using ::fstat;
int stat(std::string_view path, struct ::stat* result);
int access(std::string_view path, int mode);  // 0, or the error number

int remove(std::string_view path);
int rename(std::string_view from, std::string_view to);
int link(std::string_view source, std::string_view link_path);  // a symbolic link
int hard_link(std::string_view source, std::string_view second_name);
using ::umask;

// Both log why a file can't be read. read_file() takes at most `size` - 1 bytes
// and ends them with a NUL.
int read_whole_file(std::string_view path, std::string* content);
int read_file(std::string_view path, char* buffer, size_t size, size_t* length);

std::string temp_dir();

// Makes an empty file with a name of its own, in temp_dir() unless a directory is
// given. The result is its path, or empty on failure.
std::string temp_file_name(std::string_view directory, std::string_view prefix);

}  // namespace QOL_OS
