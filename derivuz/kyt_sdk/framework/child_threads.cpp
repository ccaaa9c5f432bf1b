#include "derivuz/kyt_sdk/framework/child_threads.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/proc/proc_thread.h"
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "derivuz/kyt_sdk/link/io_thread.h"
#include "derivuz/kyt_sdk/link/link_start.h"
#include "derivuz/kyt_sdk/link/log_service.h"

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

void start_link() {
  uint32_t network_status = static_cast<uint32_t>(get_frame_init_network_status());
  const int32_t result = KytSdkCommService::init(
      get_game_id(), &network_status, [] { return KytSdkCfgTask::instance().start_task(); });
  if (result != 0) SDK_LOG(kLogError, "KytSdkCommService init failed, ret: %d", result);
  set_frame_init_network_status(static_cast<int32_t>(network_status));
  ship_lines_to_log_service();
}

}  // namespace

int32_t start_child_threads(bool start_proc_thread) {
  start_link();
  if (!start_proc_thread) {
    SDK_LOG(kLogInfo, "skip to start internal proc thread");
    return 0;
  }
  const int32_t result = KytSdkFrameworkProcTask::instance().start_thread();
  if (result == 0) return 0;
  SDK_LOG(kLogError, "create on_server_msg thread failed, ret: %d", result);
  set_frame_init_thread_status(kThreadNotStarted);
  return result;
}

void stop_proc_thread() { KytSdkFrameworkProcTask::instance().fini(); }

void stop_background_threads() {
  KytSdkIOTask::instance().finish();
  KytSdkCfgTask::instance().fini();
}

}  // namespace kyt_sdk_impl::KytSdkFramework
