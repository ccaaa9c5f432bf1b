#include "derivuz/kyt_sdk/framework/update/download/shared_download.h"

#include <cstdio>
#include <thread>

#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/file/file_version.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"

namespace kyt_sdk_impl {
namespace {

// Waits for the process that has made the sign. Whether it has left its download unfinished.
bool is_left_behind(const std::string& sign) {
  constexpr QOL_Time_Value kLongestPause(10);
  QOL_OS::FileVersion last, now;
  if (last.read(sign) != 0) return true;  // the disk knows no second names: all download
  for (auto last_growth = QOL_OS::get_uptime(); !QOL_OS::interrupted();) {
    std::this_thread::sleep_for(QOL_OS::kInterruptionLook);
    if (now.read(sign) != 0 || now.file != last.file) return false;
    if (now != last) last_growth = QOL_OS::get_uptime();
    if (QOL_OS::get_uptime() - last_growth >= kLongestPause) return true;
    last = now;
  }
  return false;
}

}  // namespace

SharedDownload::SharedDownload(const std::string& name, const std::string& unfinished_file)
    : sign_(QOL_OS::native_path(KytSdkFileUtility::kConfigFolder + (".unfinished-" + name))) {
  if (QOL_OS::hard_link(unfinished_file, sign_) == 0) return;
  const bool is_left = is_left_behind(sign_);
  if (is_left) QOL_OS::remove(sign_);
  is_ours_ = QOL_OS::hard_link(unfinished_file, sign_) == 0 || is_left;
}

// Here QOL_OS::remove() won't do: it may find no memory for the path.
SharedDownload::~SharedDownload() {
  if (is_ours_) std::remove(sign_.c_str());
}

}  // namespace kyt_sdk_impl
