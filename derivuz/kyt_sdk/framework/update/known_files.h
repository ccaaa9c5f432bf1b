// KnownFiles: the files of the configuration folder that this process has put there or adopted,
// with their ids. A query tells the backend about them.
//
// One that another process has replaced is new (known_file.h), and means a reload.
//
// It is empty at the start, so every file counts as changed once, whoever wrote it. Only the
// configuration thread uses it.
#pragma once

#include <map>
#include <string>

#include "commlib/qollib/install/known_file.h"

namespace kyt_sdk_impl {

class KnownFiles {
 public:
  // By name. The id is empty when the file is missing or was replaced: the backend then lists it.
  std::map<std::string, std::string> ids() const;
  bool contains(const std::string& name) const { return known_.contains(name); }

  // False only for a file that is known by this id, and is still there.
  bool is_need_download_file(const std::string& name, const std::string& id) const;

  // Whether the file that lies there has this id. It is known from then on.
  bool adopt(const std::string& name, const std::string& id);

  // The id of the file that lies there, or an empty one. It is computed once for each version.
  const std::string& local_id(const std::string& name);

  // The file stays in the folder.
  void withdraw(const std::string& name);

  // The file for which the last pass has waited in vain, or an empty name: the next pass begins
  // behind it.
  const std::string& awaited() const { return awaited_; }
  void set_awaited(const std::string& name) { awaited_ = name; }

  // Whether the proc loop has yet to be told. adopt() and withdraw() set it.
  bool changed() const { return changed_; }
  void set_changed(bool changed) { changed_ = changed; }

 private:
  using File = QOL_LIB::KnownFile<std::string>;

  std::map<std::string, File> known_;
  std::map<std::string, File> seen_;  // what lay there at the last look, known or not
  std::string awaited_;
  bool changed_ = false;
};

}  // namespace kyt_sdk_impl
