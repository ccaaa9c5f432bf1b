// FileReplacement writes a new version of a file, which others see whole or not at all.
//
//   QOL_OS::FileReplacement file("cfg/svcid.xml");
//   if (!file.stream()) return;  // no right to write there, no such folder, ...
//   fputs(text, file.stream());
//   if (!file.commit()) ...      // a full disk: the old file is still there, untouched
//
// The new text is written into a file beside the old one, under a name that no other process uses.
// That file takes the old one's place once the disk has all of it. Only the owner may read the
// new file (0600), unless its Manner says otherwise.
//
// A container may get a single file as a mount of its own. Such a file can't be replaced, so the
// finished text is written into it. A process that reads it just then may see half of the text.
#pragma once

#include <cstdio>
#include <string>
#include <string_view>

namespace QOL_OS {

class FileReplacement {
 public:
  enum Manner {
    // The file's rights and the symbolic links to it stay as they are. So do its owner and its
    // group, as far as the process may set them: usually, only root may set another owner. If
    // the group can't stay, the new one gets no more rights than all users have. A pipe or a device
    // is not replaced: the text is written into it.
    kAsSameFile,
    // The new file takes the place of whatever has the name, also of a link.
    kAsNewFile,
    // As kAsNewFile, but other users may read the file: 0644 less the umask.
    kAsPublicFile,
    // As kAsPublicFile, for a file that is soon written again. commit() doesn't wait for the disk,
    // which can take seconds. So a power cut may leave the file empty.
    kAsPublicFileUnsynced,
  };

  explicit FileReplacement(std::string_view path, Manner manner = kAsSameFile);
  ~FileReplacement();  // without a commit() the old file stays
  FileReplacement(const FileReplacement&) = delete;
  FileReplacement& operator=(const FileReplacement&) = delete;

  std::FILE* stream() { return stream_; }  // null if the file can't be written

  // Ends the writing, so that new_file() can be read before the commit. Returns false if any write
  // has failed, or there was no stream.
  bool finish();
  const std::string& new_file() const { return new_file_; }

  // Finishes the new file and puts it in place. Returns false if either fails.
  bool commit();

  // Removes the unfinished files that killed processes have left in a folder and the folders below
  // it, once they are an hour old.
  static void remove_leftovers(std::string_view folder);

 private:
  const bool waits_for_disk_;
  std::string target_;
  std::string new_file_;  // beside the target; empty if the text is written into a pipe or a device
  std::FILE* stream_ = nullptr;
  bool whole_ = false;
  bool new_file_exists_ = false;
};

}  // namespace QOL_OS
