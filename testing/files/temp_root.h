// TempRoot gives a test a drive root of its own, and removes it afterwards. The drive root is the
// folder that stands for C:\ (drive_root.h).
//
//   TempRoot root;
//   write_files("C:\\TEMP\\kytsdk_cfg", {{"kyt_sdk_conf.xml", "<Config/>"}});  // below root.path()
//
// It also sets KYT_SDK_ROOT, for programs that the test starts. Make it before the test starts any
// thread: another thread that reads the environment at this moment could crash.
#pragma once

#include <string>

class TempRoot {
 public:
  TempRoot();
  ~TempRoot();
  TempRoot(const TempRoot&) = delete;
  TempRoot& operator=(const TempRoot&) = delete;

  const std::string& path() const { return path_; }

 private:
  std::string path_;
  std::string root_before_;
  const char* set_before_;
};
