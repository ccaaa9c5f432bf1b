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

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// By default, only its owner may use a new file. Programs that the process starts get no handle.
int open(std::string_view path, int flags, mode_t mode = 0600);
using ::close;
using ::lseek;
using ::read;
using ::write;

// Waits until a pipe, a terminal or a socket takes some text: a pipe then takes 4096 bytes. A file
// always does. The time spent waiting is taken off `patience`. Returns false if there is still no
// room when nothing is left of it.
bool has_room(int file, QOL_Time_Value* patience);

// Writes the text, and returns whether all of it was taken. The time spent waiting for room is
// taken off `patience`, and the rest of the text is lost when nothing is left of it. write() could
// wait for a reader for ever. So can this function, but only at a pipe or a terminal that the
// process can't open once more: it may belong to another user.
bool write_patiently(int file, std::string_view text, QOL_Time_Value* patience);

int filesize(int file, uint64_t* size);
int filesize(std::string_view path, uint64_t* size);

// Set the length. If the handle's position is beyond the new end, it moves to the end.
int ftruncate(int file, uint64_t length);
int truncate(std::string_view path, uint64_t length);  // makes the file when it is missing

// If a thread or process is just writing to the file, waits until that write has ended. Also sets
// the file's times to now.
void wait_for_write(int file);

// Lock the whole file for this handle, as flock() does (flock.h). They return false, with errno, if
// the lock can't be had: EWOULDBLOCK if another handle has it. They write no log line, since the
// log itself calls them. Call unlock() before close(): a forked child has the handle, too, and
// would keep the lock.
bool try_lock(int file);
bool try_lock_shared(int file);
void unlock(int file);

using ::fstat;
int stat(std::string_view path, struct ::stat* result);
int access(std::string_view path, int mode);  // returns 0 or the error number, and not -1

int remove(std::string_view path);
int rename(std::string_view from, std::string_view to);
int link(std::string_view source, std::string_view link_path);  // a symbolic link
int hard_link(std::string_view source, std::string_view second_name);
using ::umask;

// Both return 0, or -1 with a log line that tells why the file can't be read. read_file() reads at
// most `size` - 1 bytes, and puts a NUL behind them.
int read_whole_file(std::string_view path, std::string* content);
int read_file(std::string_view path, char* buffer, size_t size, size_t* length);

std::string temp_dir();

// Makes an empty file with a name that no other file has, in `directory`, or in temp_dir() if that
// is empty. Returns its path, or an empty text on failure.
std::string temp_file_name(std::string_view directory, std::string_view prefix);

}  // namespace QOL_OS
