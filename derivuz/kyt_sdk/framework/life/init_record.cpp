#include "derivuz/kyt_sdk/framework/life/init_record.h"

#include <errno.h>
#include <string.h>

#include <filesystem>
#include <string>

#include "commlib/comm/version.h"
#include "commlib/qollib/log/log_trace.h"
#include "commlib/qollib/os/process.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/json.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/process_name.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/link/address/environment.h"

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

std::string working_folder() {
  constexpr size_t kLongest = 260;  // the record holds no more of the path
  std::error_code ignored;
  return std::filesystem::current_path(ignored).string().substr(0, kLongest);
}

std::string init_info(int32_t init_result) {
  const auto& environment = KytSdkEnvironmentControler::instance();
  JsonBuffer text;
  JsonWriter json(text);
  json.StartObject();
  const auto number = [&](const char* name, int64_t value) {
    json.Key(name);
    json.Int64(value);
  };
  const auto string = [&](const char* name, const std::string& value) {
    json.Key(name);
    json.String(value.c_str());
  };
  number("init_time", QOL_OS::gettimeofday().seconds());
  number("init_ret", init_result);
  number("game_id", get_game_id());
  number("init_interf_version", get_init_interface_version());
  string("sdk_version", kBuildVersion);
  number("environment_type", environment.environment_type());
  number("network_type", environment.network_type());
  string("data_proxy_domain", environment.get_proxy_domain(kDataProxy));
  string("busi_proxy_domain", environment.get_proxy_domain(kBusiProxy));
  number("gamesvr_pid", QOL_OS::getpid());
  string("work_dir", working_folder());
  string("compile_macro", kyt_sdk_get_compile_macro());
  json.EndObject();
  return text.GetString();
}

void write_line(const std::string& info) {
  const auto settings = config();
  QOL_Trace_LogMsg log;
  const QOL_LIB::LogFileOptions file = {.base_path = "C:\\TEMP\\kyt_sdk_init",
                                        .division = QOL_LIB::kLogBySize,
                                        .max_size = settings->log_config_.max_log_file_size_,
                                        .keep_count = settings->log_config_.max_log_file_num_};
  if (log.initialize(QOL_LIB::kLogToFile, file) != 0) {
    SDK_LOG(kLogError, "init_log initialize failed");
    return;
  }
  log.log_printf(kLogDebug, "important_init_log_json=%s", info.c_str());
}

}  // namespace

void dump_important_init_info(int32_t init_result) {
  constexpr char kLockFile[] = "C:\\TEMP\\.kytsdk_init_log.lock";
  SDK_LOG(kLogDebug, "dump init log start");
  QOL_File_Lock lock;
  if (const int result = lock.open(kLockFile); result != 0) {
    SDK_LOG(kLogError, "fail to open %s when read, ret: %d, error: %s", kLockFile, result,
            strerror(errno));
    return;
  }
  // With this lock, a program can keep the record as it is for a moment. If it takes longer, the
  // line is written all the same. Processes that write the record share the lock: each appends its
  // line in one piece, so their lines don't mix.
  lock.lock_read_within(std::chrono::milliseconds(100));
  write_line(init_info(init_result));
  SDK_LOG(kLogDebug, "dump init log end");
}

}  // namespace kyt_sdk_impl::KytSdkFramework
