// WatchedFile tells when a file in the configuration folder was replaced.
//
//   if (file.check_update(name) && load(name) == 0) file.commit_update();
//
// Until then it tells so again: what could not be loaded is tried once more.
#pragma once

#include <string>

#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/file_version.h"

namespace kyt_sdk_impl {

class WatchedFile {
 public:
  bool check_update(const std::string& name) {
    seen_ = {name, {}};
    missing_ = seen_.version.read(KytSdkFileUtility::kConfigFolder + name) != 0;
    return !missing_ && seen_ != loaded_;
  }
  bool was_missing() const { return missing_; }  // at the last check
  void commit_update() { loaded_ = seen_; }

 private:
  struct File {
    std::string name;
    FileVersion version;
    bool operator==(const File&) const = default;
  };
  File seen_;
  File loaded_;
  bool missing_ = false;
};

}  // namespace kyt_sdk_impl
