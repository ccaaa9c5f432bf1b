#include "derivuz/kyt_sdk/framework/messages/version_info.h"

#include <string.h>

#include <mutex>

#include "commlib/comm/version.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/process_name.h"
#include "derivuz/kyt_sdk/link/address/environment.h"

namespace kyt_sdk_impl::KytSdkFrameworkHelper {
namespace {

constexpr uint8_t kVersionUnknown = 2;

std::mutex mutex;
bool filled = false;
SdkInitInfoV3 info{};

}  // namespace

const char* get_kyt_sdk_version_info() {
  SDK_LOG(kLogInfo, "Server Version: %s", kBuildVersion);
  const char* const version = strrchr(kBuildVersion, '-') + 1;
  SDK_LOG(kLogInfo, "[CheckPoint], succ get kyt_sdk version: %s", version);
  return version;
}

void init_sdk_version_info_v3(uint32_t game_id, int32_t interface_version) {
  const std::lock_guard guard(mutex);
  if (filled) return;
  SDK_LOG(kLogDebug, "Server Version: %s", kBuildVersion);
  const auto& environment = KytSdkEnvironmentControler::instance();
  info.construct();
  info.game_id_ = game_id;
  QOL_LIB::bounded_strcpy(info.sdk_version_info_, kBuildVersion);
  QOL_LIB::bounded_strcpy(info.data_proxy_domain_,
                          environment.get_proxy_domain(kDataProxy).c_str());
  QOL_LIB::bounded_strcpy(info.busi_proxy_domain_,
                          environment.get_proxy_domain(kBusiProxy).c_str());
  info.init_interf_version_ = static_cast<uint8_t>(interface_version);
  info.os_type_ = 2;  // a fixed number: it doesn't tell which system this is
  // The report has fields for a version of Windows only. On Linux they stay 0.
  info.windows_version_info_.init_status_ = kVersionUnknown;
  QOL_LIB::bounded_strcpy(info.compile_macro_info_, kyt_sdk_get_compile_macro().c_str());
  filled = true;
}

SdkInitInfoV3 get_sdk_init_info() {
  const std::lock_guard guard(mutex);
  return info;
}

std::string get_sdk_version() { return get_sdk_init_info().sdk_version_info_; }

std::string get_os_type_name() {
  const std::lock_guard guard(mutex);
  return filled ? "WindowsServer" : "NotInit";
}

std::string get_os_version_info() {
  const WindowsVersionInfo system = get_sdk_init_info().windows_version_info_;
  return get_os_type_name() + " version " + std::to_string(system.major_version_) + "." +
         std::to_string(system.minor_version_) + " 64bits";
}

}  // namespace kyt_sdk_impl::KytSdkFrameworkHelper
