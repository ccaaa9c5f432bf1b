// Reads a .ksb file with all that it imports.
#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "commlib/ksb/compiler/declaration.h"

namespace ksbc {

class Loader {
 public:
  // Paths in imports start at `root`.
  explicit Loader(std::filesystem::path root) : root_(std::move(root)) {}

  // Reads and checks the file. Returns null if it can't be read or imports itself. faults() tells
  // what is wrong. `from` is the place of the import that names the file.
  std::shared_ptr<File> load(const std::string& path, const Place& from = {});

  const std::vector<std::string>& faults() const { return faults_; }

  // Every file read so far.
  std::vector<std::string> paths() const;

 private:
  std::filesystem::path root_;
  std::map<std::string, std::shared_ptr<File>> files_;  // null while it is being read
  std::vector<std::string> faults_;
};

}  // namespace ksbc
