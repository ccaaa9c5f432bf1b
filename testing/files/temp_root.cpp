#include "testing/files/temp_root.h"

#include <stdlib.h>

#include <deque>
#include <filesystem>
#include <stdexcept>
#include <vector>

#include "commlib/qollib/os/file/drive_root.h"

namespace {

// Threads that outlast a test may still ask for its root.
const char* kept(const std::string& path) {
  static auto* const paths = new std::deque<std::string>;
  return paths->emplace_back(path).c_str();
}

void remove_folder(const std::string& path) {
  std::error_code ignored;
  std::filesystem::remove_all(path, ignored);
}

// The log of a library that ends with the process makes the folder anew for its last lines.
auto* const removed = new std::vector<std::string>;
[[gnu::destructor(101)]] void remove_again() {  // after all that ends with the process
  for (const std::string& path : *removed) remove_folder(path);
}

}  // namespace

TempRoot::TempRoot() : path_(std::filesystem::temp_directory_path() / "kyt_test_XXXXXX") {
  if (const char* root = getenv("KYT_SDK_ROOT")) root_before_ = root;
  if (!mkdtemp(path_.data())) throw std::runtime_error("no temporary folder: " + path_);
  setenv("KYT_SDK_ROOT", path_.c_str(), 1);
  set_before_ = QOL_OS::set_drive_root(kept(path_));
}

TempRoot::~TempRoot() {
  QOL_OS::set_drive_root(set_before_);
  if (root_before_.empty()) {
    unsetenv("KYT_SDK_ROOT");
  } else {
    setenv("KYT_SDK_ROOT", root_before_.c_str(), 1);
  }
  remove_folder(path_);
  removed->push_back(path_);
}
