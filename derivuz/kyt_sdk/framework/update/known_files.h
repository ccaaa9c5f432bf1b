// KnownFiles: the files of the configuration folder that this process has installed or found there,
// with their ids. A file's id is its MD5. Each query tells the backend about these files.
//
// If another process replaces a known file, the file counts as new, and must be reloaded. This also
// holds if its old text comes back: see QOL_LIB::KnownFile.
//
// At the start no file is known, so each counts as new once, whoever has put it there. Only the
// configuration thread uses this class.
#pragma once

#include <map>
#include <string>

#include "commlib/qollib/install/known_file.h"

namespace kyt_sdk_impl {

class KnownFiles {
 public:
  // The ids, by the files' names. An id is empty if the file is missing or was replaced: the
  // backend then offers the file again.
  std::map<std::string, std::string> ids() const;
  bool contains(const std::string& name) const { return known_.contains(name); }

  // Returns false if the file is known with this id, and nobody has replaced it.
  bool is_need_download_file(const std::string& name, const std::string& id) const;

  // Makes the file a known one if it lies in the folder and has this id. Returns whether that is
  // so.
  bool adopt(const std::string& name, const std::string& id);

  // Makes an archive a known one though it couldn't be unpacked: see QOL_LIB::KnownFile.
  void set_blocked(const std::string& name, const std::string& id, const std::string& obstacle);

  // The id of the file in the folder, or an empty text. It is computed once for each version of the
  // file.
  const std::string& local_id(const std::string& name);

  // Forgets the file. It stays in the folder.
  void withdraw(const std::string& name);

  // The name of the first file for which the last pass waited in vain, or an empty text. The next
  // pass begins with the file after it.
  const std::string& awaited() const { return awaited_; }
  void set_awaited(const std::string& name) { awaited_ = name; }

  // Whether files have changed since the last announcement. adopt() and withdraw() note changes
  // themselves.
  bool changed() const { return changed_; }
  void note_change() { changed_ = true; }

  // Calls `announce` if files have changed. If it throws, the next call announces them again.
  template <class Announce>
  void announce_changes(Announce announce) {
    if (!changed_) return;
    announce();
    changed_ = false;
  }

 private:
  using File = QOL_LIB::KnownFile<std::string>;

  std::map<std::string, File> known_;
  std::map<std::string, File> seen_;  // what lay in the folder at the last look, known or not
  std::string awaited_;
  bool changed_ = false;
};

}  // namespace kyt_sdk_impl
