#include "derivuz/kyt_sdk/framework/update/download/shared_download.h"

#include <cerrno>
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
  if (last.read(sign) != 0) return false;
  for (auto last_growth = QOL_OS::get_uptime(); !QOL_OS::interrupted();) {
    std::this_thread::sleep_for(QOL_OS::kInterruptionLook);
    if (now.read(sign) != 0) return false;
    if (now.size > last.size) {
      last_growth = QOL_OS::get_uptime();
    } else if (now != last) {
      return false;  // it is the sign of another process, which has gone on
    } else if (QOL_OS::get_uptime() - last_growth >= kLongestPause) {
      return true;
    }
    last = now;
  }
  return false;
}

}  // namespace

SharedDownload::SharedDownload(const std::string& name)
    : path_(QOL_OS::native_path(KytSdkFileUtility::kConfigFolder + (".unfinished-" + name))) {
  is_ours_ = make_sign();
  if (is_ours_) return;
  if (is_left_behind(path_)) QOL_OS::remove(path_);
  is_ours_ = make_sign();
}

// Whoever can't make one, as on a full disk, need not wait for anybody.
bool SharedDownload::make_sign() {
  sign_ = QOL_OS::open(path_, O_WRONLY | O_CREAT | O_EXCL);
  return sign_ >= 0 || errno != EEXIST;
}

// In length alone, which takes no room on the disk.
void SharedDownload::grow() { QOL_OS::ftruncate(sign_, ++size_); }

// A successor may have taken our sign for one that was left, and put its own there. QOL_OS::stat()
// and remove() won't do here: they may find no memory for the path.
SharedDownload::~SharedDownload() {
  if (sign_ < 0) return;
  struct stat ours, there;
  const bool is_there = ::fstat(sign_, &ours) == 0 && ::stat(path_.c_str(), &there) == 0 &&
                        ours.st_ino == there.st_ino;
  if (is_there) std::remove(path_.c_str());
  QOL_OS::close(sign_);
}

}  // namespace kyt_sdk_impl
