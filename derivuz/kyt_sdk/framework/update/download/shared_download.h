// SharedDownload: of the processes that share the configuration folder, one downloads a file for
// all.
//
//   SharedDownload download("words");  // waits while another process downloads the file
//   if (is_there("words")) return;     // that process has brought it
//   if (!download.is_ours()) return;   // that process has failed, and a third one tries now
//   while (write(next_piece())) download.grow();
//
// A process that downloads a file keeps a sign in the folder: the file .unfinished-words, which
// gets longer with each piece that arrives. The other processes wait as long as the sign grows. One
// of them takes over when the sign is gone, or hasn't grown for ten seconds: then its process was
// killed or hangs, or the web server is silent.
//
// This needs no lock. Some disks don't know locks, and a frozen process would keep its lock.
#pragma once

#include <cstdint>
#include <string>

#include "commlib/qollib/non_copyable.h"

namespace kyt_sdk_impl {

class SharedDownload : public QOL_NON_Copyable {
 public:
  explicit SharedDownload(const std::string& name);
  ~SharedDownload();

  // Returns false if another process still has a sign there after the wait.
  bool is_ours() const { return is_ours_; }

  // Makes the sign longer. To be called for each piece that arrives.
  void grow();

 private:
  bool make_sign();

  const std::string path_;
  int sign_ = -1;
  uint64_t size_ = 0;
  bool is_ours_ = false;
};

}  // namespace kyt_sdk_impl
