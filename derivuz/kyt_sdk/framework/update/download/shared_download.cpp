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

// Waits for the process that has made the sign. Returns whether its sign has stopped growing,
// and must be removed.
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
      return false;  // this is a new sign: another process has taken over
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

// Returns false only if another process has a sign there. If the sign can't be made for another
// reason, such as a full disk, this process downloads without one.
bool SharedDownload::make_sign() {
  sign_ = QOL_OS::open(path_, O_WRONLY | O_CREAT | O_EXCL);
  return sign_ >= 0 || errno != EEXIST;
}

// Only the length grows. The file takes no room on the disk.
void SharedDownload::grow() { QOL_OS::ftruncate(sign_, ++size_); }

// Removes the sign, unless another process has taken over and put its own sign there.
// QOL_OS::stat() and QOL_OS::remove() won't do: they need memory for the path, and a destructor
// must not throw.
SharedDownload::~SharedDownload() {
  if (sign_ < 0) return;
  struct stat ours, there;
  const bool is_there = ::fstat(sign_, &ours) == 0 && ::stat(path_.c_str(), &there) == 0 &&
                        ours.st_ino == there.st_ino;
  if (is_there) std::remove(path_.c_str());
  QOL_OS::close(sign_);
}

}  // namespace kyt_sdk_impl
