// Locks on files, between processes and between handles of one process. Operations
// return 0, or -1 with errno and a log line.
#pragma once

#include <sys/file.h>
#include <sys/types.h>

#include <string_view>

namespace QOL_OS {

// Opens a file that is nothing but a lock, and makes it when it is missing. Its folder alone
// decides who may take it: any user can who gets at it. A handle, or -1 with errno and no log line.
int open_lock_file(std::string_view path);

// Locks the whole file, also when it is empty or grows: LOCK_SH or LOCK_EX, with
// LOCK_NB to fail at once instead of waiting, or LOCK_UN.
int flock(int file, int operation);

// Lock a range of a file, which flock() takes no notice of. `origin` is SEEK_SET,
// SEEK_CUR or SEEK_END; a length of 0 reaches to the file's end, wherever that moves.
int flock_rdlock(int file, int origin, off_t offset, off_t length);
int flock_wrlock(int file, int origin, off_t offset, off_t length);
int flock_tryrdlock(int file, int origin, off_t offset, off_t length);
int flock_trywrlock(int file, int origin, off_t offset, off_t length);
int flock_unlock(int file, int origin, off_t offset, off_t length);

}  // namespace QOL_OS
