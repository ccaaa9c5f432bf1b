#include "derivuz/kyt_sdk/base/process/process_name.h"

#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/process.h"
#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl::KytSdkProcessUtility {

std::string get_process_name() {
  std::string path = QOL_OS::get_program_path();
  if (path.empty()) SDK_LOG_LIMITED(kLogError, "fail to get process name.");
  return path;
}

std::string get_process_base_name() { return std::string(QOL_OS::basename(get_process_name())); }

}  // namespace kyt_sdk_impl::KytSdkProcessUtility
