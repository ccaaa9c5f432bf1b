#include "derivuz/kyt_sdk/base/settings/log_opening.h"

#include <string.h>

#include "commlib/qollib/os/process.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/net_log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

// The settings that init_configured_log() last used.
LogConfig settings_in_use{};

// Compares the settings for which the log is opened anew. A change of any other setting of the log
// waits until then, or until the next start.
bool same_log(const LogConfig& a, const LogConfig& b) {
  return a.log_level_ == b.log_level_ && strcmp(a.log_path_, b.log_path_) == 0 &&
         a.max_log_file_num_ == b.max_log_file_num_ &&
         a.max_log_file_size_ == b.max_log_file_size_ && a.output_way_ == b.output_way_ &&
         a.is_write_net_ == b.is_write_net_;
}

}  // namespace

int32_t init_log(const std::string& folder, int level) {
  const auto settings = config();
  const LogConfig& log_config = settings->log_config_;

  QOL_LIB::LogFileOptions file;
  file.base_path = folder + "/kyt_sdk";
  if (log_config.log_mode_) file.base_path += "_" + std::to_string(QOL_OS::getpid());
  file.division = log_config.log_div_type_;
  if (file.division == 0) file.division = QOL_LIB::kLogBySize;
  file.max_size = log_config.max_log_file_size_;
  file.keep_count = log_config.max_log_file_num_;

  const int backend = log_config.is_write_net_ ? KytSdkNetLogMsg::kLogToBackend : 0;
  KytSdkNetLogMsg& log = KytSdkNetLogMsg::instance();
  log.set_log_level(level);
  if (log.initialize(log_config.output_way_ | backend, file) != 0) {
    SDK_LOG(kLogError, "init_log initialize failed");
    return -1;
  }
  kyt_sdk_log_msg(kLogDebug, "%s", std::string(64, '-').c_str());
  SDK_LOG(kLogDebug, "init_log initialize succ");
  return 0;
}

int32_t init_configured_log() {
  const auto settings = config();
  const LogConfig& log_config = settings->log_config_;
  const int32_t result = init_log(folder_or_default(log_config.log_path_), log_config.log_level_);
  if (result == 0) settings_in_use = log_config;
  return result;
}

int32_t reopen_changed_log() {
  return same_log(config()->log_config_, settings_in_use) ? 0 : init_configured_log();
}

}  // namespace kyt_sdk_impl::KytSdkFramework
