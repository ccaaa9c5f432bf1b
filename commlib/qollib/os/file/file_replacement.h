// FileReplacement writes a new version of a file, which others see whole or not at all.
//
//   QOL_OS::FileReplacement file("cfg/svcid.xml");
//   if (!file.stream()) return;  // no right to write there, no such folder, ...
//   fputs(text, file.stream());
//   if (!file.commit()) ...      // a full disk: the old file is still there, untouched
//
// The new text is written beside the file, under a name that no other process has, and takes its
// place once the disk has all of it. A file that is new belongs to its owner alone (0600).
//
// A file that is a mount of its own, as a container may get it, can't be replaced. The finished
// text is written into it, and who reads just then may see half of it.
#pragma once

#include <cstdio>
#include <string>
#include <string_view>

namespace QOL_OS {

class FileReplacement {
 public:
  enum Manner {
    // Links to the file, its owner and its rights stay. What is no file, such as a pipe or a
    // device, is written as it is.
    kAsSameFile,
    // Whatever had the name gives way.
    kAsNewFile,
    // The same, and other users may read it: 0644 less the umask.
    kAsPublicFile,
    // The same, for figures that are soon written anew. It doesn't wait for the disk, which may
    // take seconds; a power cut can leave the file empty.
    kAsPublicFigures,
  };

  explicit FileReplacement(std::string_view path, Manner manner = kAsSameFile);
  ~FileReplacement();  // without a commit() the old file stays
  FileReplacement(const FileReplacement&) = delete;
  FileReplacement& operator=(const FileReplacement&) = delete;

  std::FILE* stream() { return stream_; }

  // Ends the writing, for who wants to look at new_file() before the commit. False when a write
  // failed, now or earlier, or there never was a stream.
  bool finish();
  const std::string& new_file() const { return new_file_; }

  // Finishes the new file and puts it in place.
  bool commit();

  // Removes, from a folder and those in it, what killed processes had begun over an hour ago.
  static void remove_leftovers(std::string_view folder);

 private:
  const bool waits_for_disk_;
  std::string target_;
  std::string new_file_;  // beside the target; empty when that is written as it is
  std::FILE* stream_ = nullptr;
  bool whole_ = false;
  bool waits_beside_ = false;
};

}  // namespace QOL_OS
