// SharedDownload: of the processes that share the folder, one downloads a file for all.
//
//   const SharedDownload download("words", file.new_file());
//   if (is_there("words")) return;  // another one has just brought it
//   if (download.is_ours()) fetch(&file);
//
// While it lives, the unfinished file has a second name that the others find: .unfinished-words.
// They wait for as long as it grows, and then one of them goes on: when it is gone, or has stood
// still for ten seconds, since its process was killed or hangs. That needs no lock, which a disk
// may not know, and which a frozen process would keep.
#pragma once

#include <string>

#include "commlib/qollib/non_copyable.h"

namespace kyt_sdk_impl {

class SharedDownload : public QOL_NON_Copyable {
 public:
  SharedDownload(const std::string& name, const std::string& unfinished_file);
  ~SharedDownload();

  // False when another process has gone on.
  bool is_ours() const { return is_ours_; }

 private:
  const std::string sign_;
  bool is_ours_ = true;
};

}  // namespace kyt_sdk_impl
