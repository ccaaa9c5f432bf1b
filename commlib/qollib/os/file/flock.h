// Locks on files, between processes and between handles of one process. Operations return 0, or -1
// with errno and a log line.
#pragma once

#include <sys/file.h>
#include <sys/types.h>

#include <string_view>

namespace QOL_OS {

// Opens a file that is nothing but a lock, and makes it if it is missing. Every user who may enter
// its folder can lock it, whoever has made it. Returns a handle, or -1 with errno and no log line.
int open_lock_file(std::string_view path);

// Locks the whole file, also if it is empty or grows: LOCK_SH or LOCK_EX, with LOCK_NB to fail at
// once instead of waiting. LOCK_UN unlocks it. LOCK_SH | LOCK_EX gives a shared lock.
int flock(int file, int operation);

// Lock a range of a file. flock() knows nothing of these locks, and they know nothing of its locks.
// `origin` is SEEK_SET, SEEK_CUR or SEEK_END. A length of 0 reaches to the file's end, also after
// the file has grown.
int flock_rdlock(int file, int origin, off_t offset, off_t length);
int flock_wrlock(int file, int origin, off_t offset, off_t length);
int flock_tryrdlock(int file, int origin, off_t offset, off_t length);
int flock_trywrlock(int file, int origin, off_t offset, off_t length);
int flock_unlock(int file, int origin, off_t offset, off_t length);

}  // namespace QOL_OS
