// QOL_File_Lock: a lock between processes, on a file.
//
//   QOL_File_Lock lock;
//   if (lock.open("cfg/.lock") != 0) return -1;
//   lock.lock_write();                    // until close(), unlock() or the end of `lock`
//
// It also works between several objects of one process, each with its own handle.
#pragma once

#include <chrono>
#include <string_view>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/file/file.h"

class QOL_File_Lock : public QOL_NON_Copyable {
 public:
  QOL_File_Lock() = default;
  explicit QOL_File_Lock(int handle) : handle_(handle) {}  // the caller closes the handle
  ~QOL_File_Lock();

  // Opens a file that is nothing but a lock, and makes it if it is missing. Every user who may
  // enter its folder can lock it. Returns 0, or -1 with errno.
  int open(std::string_view path);
  // Opens a file that also has a content.
  int open(std::string_view path, int flags, int mode);
  int close();

  // Wait without a limit. If the lock can't be had at all, they write a log line and return.
  void lock_read();
  void lock_write();
  // Return false, and write a log line, if the lock can't be had at once.
  bool try_lock_read();
  bool try_lock_write();
  // Return false, without a log line, if the lock can't be had in time or the thread is interrupted
  // (interruption.h). With a patience of 0, they try once.
  //
  // They also return true on a disk that has no locks, such as a network disk whose lock service
  // doesn't run. Files that are always replaced whole can be read and updated there all the same.
  // Where two holders at once would do harm, call QOL_OS::try_lock(), which fails on such a disk.
  bool lock_read_within(std::chrono::milliseconds patience);
  bool lock_write_within(std::chrono::milliseconds patience);
  void unlock();

  int get_handle() const { return handle_; }

 private:
  int keep(int handle);

  int handle_ = -1;
  bool opened_here_ = false;
};
