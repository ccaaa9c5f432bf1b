#include "derivuz/kyt_sdk/framework/life/child_threads.h"

#include <chrono>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/messages/own_messages.h"
#include "derivuz/kyt_sdk/framework/proc/proc_thread.h"
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "derivuz/kyt_sdk/link/connection/proxy_connection.h"
#include "derivuz/kyt_sdk/link/io_thread.h"
#include "derivuz/kyt_sdk/link/link_start.h"
#include "derivuz/kyt_sdk/link/log_service.h"

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

int32_t start_link() {
  KytSdkTCPEventHandler::set_loss_listener(note_lost_message);
  const int32_t result =
      KytSdkCommService::init(get_game_id(), [] { return KytSdkCfgTask::instance().start_task(); });
  if (result == 0) {
    ship_lines_to_log_service();
  } else {
    SDK_LOG(kLogError, "KytSdkCommService init failed, ret: %d", result);
  }
  return result;
}

int32_t start_own_proc_thread() {
  const int32_t result = KytSdkFrameworkProcTask::instance().start_thread();
  if (result == 0) return 0;
  SDK_LOG(kLogError, "create on_server_msg thread failed, ret: %d", result);
  set_frame_init_thread_status(kThreadNotStarted);
  return result;
}

}  // namespace

// The link comes last, since its last step starts the configuration thread, and
// take_child_threads_back() can't end that one. The proc thread idles until the start is over.
int32_t start_child_threads(bool start_proc_thread) {
  KytSdkFrameworkProcTask::instance();  // made now: the release needs it, and may find no memory
  set_frame_init_thread_status(0);
  if (!start_proc_thread) {
    SDK_LOG(kLogInfo, "skip to start internal proc thread");
  } else if (const int32_t result = start_own_proc_thread(); result != 0) {
    return result;
  }
  return guarded(start_link, -1);
}

void take_child_threads_back() {
  stop_proc_thread();
  KytSdkCommService::take_back();
}

void stop_proc_thread() { KytSdkFrameworkProcTask::instance().fini(); }

bool try_to_stop_proc_thread() { return KytSdkFrameworkProcTask::instance().try_to_end(); }

// A release may take one second, so both threads share a little less. The I/O thread needs nearly
// all of it for the last frames if the line loses packets. It goes on sending while this function
// waits for the configuration thread, which a slow disk may hold up.
void stop_background_threads() {
  const auto deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(900);
  KytSdkCfgTask::instance().fini();
  KytSdkIOTask::instance().finish(deadline - std::chrono::steady_clock::now());
}

}  // namespace kyt_sdk_impl::KytSdkFramework
