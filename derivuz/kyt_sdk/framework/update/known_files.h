// KnownFiles: the files of the configuration folder that this process has put there or adopted,
// with their ids. A query tells the backend about them.
//
// It is empty at the start, so every file counts as changed once, whoever wrote it. Only the
// configuration thread uses it.
#pragma once

#include <map>
#include <string>

namespace kyt_sdk_impl {

class KnownFiles {
 public:
  const std::map<std::string, std::string>& ids() const { return ids_; }  // by name

  // False only for a file that is known by this id, and is still there.
  bool is_need_download_file(const std::string& name, const std::string& id) const;

  // Once the file is in place.
  void update_cfg_item(const std::string& name, const std::string& id);

  // The file stays in the folder.
  void withdraw(const std::string& name);

  // The file for which the last pass has waited in vain, or an empty name: the next pass begins
  // behind it.
  const std::string& awaited() const { return awaited_; }
  void set_awaited(const std::string& name) { awaited_ = name; }

  // Whether the proc loop has yet to be told. update_cfg_item() and withdraw() set it.
  bool changed() const { return changed_; }
  void set_changed(bool changed) { changed_ = changed; }

 private:
  std::map<std::string, std::string> ids_;
  std::string awaited_;
  bool changed_ = false;
};

}  // namespace kyt_sdk_impl
