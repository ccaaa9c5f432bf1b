#include "testing/files/temp_root.h"

#include <stdlib.h>

#include <deque>
#include <filesystem>
#include <stdexcept>
#include <vector>

#include "commlib/qollib/os/file/drive_root.h"

namespace {

// Returns a copy of the path that is never freed: a thread that runs longer than its test may still
// ask for the drive root.
const char* kept_forever(const std::string& path) {
  static auto* const paths = new std::deque<std::string>;
  return paths->emplace_back(path).c_str();
}

void remove_folder(const std::string& path) {
  std::error_code ignored;
  std::filesystem::remove_all(path, ignored);
}

// A library that is released while the process ends makes the folder anew, for the last lines of
// its log. So the folders are removed once more, by the very last function that the process runs
// (101 is the lowest priority that a program may give, and destructors run from high to low).
auto* const removed = new std::vector<std::string>;
[[gnu::destructor(101)]] void remove_again() {
  for (const std::string& path : *removed) remove_folder(path);
}

}  // namespace

TempRoot::TempRoot() : path_(std::filesystem::temp_directory_path() / "kyt_test_XXXXXX") {
  if (const char* root = getenv("KYT_SDK_ROOT")) root_before_ = root;
  if (!mkdtemp(path_.data())) throw std::runtime_error("no temporary folder: " + path_);
  setenv("KYT_SDK_ROOT", path_.c_str(), 1);
  set_before_ = QOL_OS::set_drive_root(kept_forever(path_));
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
