// SharedDownload: of the processes that share the folder, one downloads a file for all.
//
//   SharedDownload download("words");
//   if (is_there("words")) return;  // another one has just brought it
//   if (!download.is_ours()) return;
//   while (write(next_piece())) download.grow();
//
// While it lives, the others find its sign in the folder, .unfinished-words, which grows with the
// download. They wait for as long as it does, and then one of them goes on: when it is gone, or has
// stood still for ten seconds, since its process was killed or hangs. That needs no lock, which a
// disk may not know, and which a frozen process would keep.
#pragma once

#include <cstdint>
#include <string>

#include "commlib/qollib/non_copyable.h"

namespace kyt_sdk_impl {

class SharedDownload : public QOL_NON_Copyable {
 public:
  explicit SharedDownload(const std::string& name);
  ~SharedDownload();

  // False when another process has gone on.
  bool is_ours() const { return is_ours_; }

  // A piece has come.
  void grow();

 private:
  bool make_sign();

  const std::string path_;
  int sign_ = -1;
  uint64_t size_ = 0;
  bool is_ours_ = false;
};

}  // namespace kyt_sdk_impl
