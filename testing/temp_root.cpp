#include "testing/temp_root.h"

#include <stdlib.h>

#include <filesystem>
#include <stdexcept>

TempRoot::TempRoot() : path_(std::filesystem::temp_directory_path() / "kyt_test_XXXXXX") {
  if (!mkdtemp(path_.data())) throw std::runtime_error("no temporary folder: " + path_);
  setenv("KYT_SDK_ROOT", path_.c_str(), 1);
}

TempRoot::~TempRoot() {
  unsetenv("KYT_SDK_ROOT");
  std::error_code ignored;
  std::filesystem::remove_all(path_, ignored);
}
