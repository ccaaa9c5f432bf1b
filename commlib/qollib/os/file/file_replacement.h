// FileReplacement writes a new version of a file, which others see whole or not at all.
//
//   QOL_OS::FileReplacement file("cfg/svcid.xml");
//   if (!file.stream()) return;  // no right to write there, no such folder, ...
//   fputs(text, file.stream());
//   if (!file.commit()) ...      // a full disk: the old file is still there, untouched
//
// The new text is written beside the file and takes its place, with its owner and rights, once the
// disk has all of it. A file that is new belongs to its owner alone (0600). What is no file, such
// as a pipe or a device, is written as it is.
#pragma once

#include <cstdio>
#include <string>
#include <string_view>

namespace QOL_OS {

class FileReplacement {
 public:
  explicit FileReplacement(std::string_view path);
  ~FileReplacement();  // without a commit() the old file stays
  FileReplacement(const FileReplacement&) = delete;
  FileReplacement& operator=(const FileReplacement&) = delete;

  std::FILE* stream() { return stream_; }

  // Puts the new file in place. False when a write failed, now or earlier, or there is no stream.
  bool commit();

 private:
  std::string target_;
  std::string new_file_;  // beside the target; empty when that is written as it is
  std::FILE* stream_ = nullptr;
};

}  // namespace QOL_OS
