#include "testing/files/temp_root.h"

#include <stdlib.h>

#include <filesystem>
#include <stdexcept>

TempRoot::TempRoot() : path_(std::filesystem::temp_directory_path() / "kyt_test_XXXXXX") {
  if (const char* root = getenv("KYT_SDK_ROOT")) root_before_ = root;
  if (!mkdtemp(path_.data())) throw std::runtime_error("no temporary folder: " + path_);
  setenv("KYT_SDK_ROOT", path_.c_str(), 1);
}

TempRoot::~TempRoot() {
  if (root_before_.empty()) {
    unsetenv("KYT_SDK_ROOT");
  } else {
    setenv("KYT_SDK_ROOT", root_before_.c_str(), 1);
  }
  std::error_code ignored;
  std::filesystem::remove_all(path_, ignored);
}
