// Several threads of the game may drive the loop, also beside the library's own thread. ProcPass
// lets only one of them run a pass at a time, so the data that passes keep needs no lock. If
// another thread releases the library during a pass, the pass begins no further frame, and the
// release waits for its end.
#include "derivuz/kyt_sdk/framework/proc/proc_loop.h"

#include <inttypes.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <utility>

#include "commlib/qollib/os/process.h"
#include "commlib/qollib/os/thread/thread.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/messages/own_messages.h"
#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"
#include "derivuz/kyt_sdk/framework/proc/frame_budget.h"
#include "derivuz/kyt_sdk/framework/proc/proc_pass.h"
#include "derivuz/kyt_sdk/framework/proc/server_msg_handler.h"
#include "derivuz/kyt_sdk/framework/update/reload.h"

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

// What one pass keeps for the next. Only a pass uses it.
struct Memory {
  FrameBudget frame_budget;
  int64_t last_second = QOL_OS::gettimeofday().seconds();
  int64_t last_minute = last_second;
  int64_t last_wall_time = 0;
  int64_t last_pass = 0;  // uptime in milliseconds
  int64_t last_keepalive = 0;
  QOL_Time_Value last_frames;  // the uptime at which the last pass began to take frames
};

Memory& memory() {
  static Memory memory;
  return memory;
}

std::atomic<void (*)()> user_status_check{nullptr};

thread_local bool is_own_thread = false;

// Whether `seconds` have passed since `*last`, or the clock was set back to before `*last`. 0
// counts as 1: the work would otherwise be done in each pass.
bool is_due(int64_t now, int64_t seconds, int64_t* last) {
  if (now >= *last && now - *last < std::max<int64_t>(seconds, 1)) return false;
  *last = now;
  return true;
}

// Logs when a second thread drives the loop. The game then gets its callbacks on two threads, which
// it may not expect.
void check_one_thread() {
  static std::atomic<uint32_t> driving_thread{0};
  const uint32_t self = QOL_OS::pthread_self();
  uint32_t first = 0;
  if (driving_thread.compare_exchange_strong(first, self) || first == self) return;
  SDK_LOG_LIMITED(kLogError,
                  "multi-thread call on_server_msg, pid|last thread id|self thread : |%u|%u|%lu",
                  QOL_OS::getpid(), first, static_cast<unsigned long>(self));
}

void do_what_is_due(int64_t now) {
  if (is_due(now, 1, &memory().last_second)) {
    send_auth_token_if_owed();
    reload_changed_files();
  }
  if (is_due(now, 60, &memory().last_minute)) hot_update_changed_key_param();
}

// Returns how long a pass may take frames, also beyond its budget. Each packet of a single client
// can bring 64 frames. If passes were too short for them, everybody's punishments would wait behind
// them. On a thread of the game, this is a fifth of the time since the last pass, and on the
// library's own thread half of it, but at least a millisecond and at most 20.
std::chrono::microseconds time_for_frames(QOL_Time_Value now) {
  using std::chrono::milliseconds;
  constexpr milliseconds kLeast(1), kMost(20);
  const QOL_Time_Value since_last = now - std::exchange(memory().last_frames, now);
  const int part = is_own_thread ? 2 : 5;
  return std::clamp<std::chrono::microseconds>(since_last.duration() / part, kLeast, kMost);
}

// The budget protects a game whose callbacks are slow. If they are quick, the pass goes on beyond
// it. Otherwise, frames would wait until the pipe is full, and later ones would be lost.
//
// What the library itself tells clients takes turns with the frames. A client can cause thousands
// of such packets, and would otherwise hold up everybody's punishments.
void proc_recv_server_data() {
  const QOL_Time_Value start = QOL_OS::get_uptime();
  const QOL_Time_Value end = start + QOL_Time_Value(time_for_frames(start));
  const auto is_quick = [end] { return QOL_OS::get_uptime() < end; };
  const uint32_t budget = memory().frame_budget.get_max_recv_pkg_per_time(
      start.duration(), get_max_proc_pkg_per_second());
  auto& handler = KytSdkServerMsgHandler::instance();
  for (uint32_t taken = 0; taken < budget || is_quick(); ++taken) {
    if (!if_init_succ()) return;  // a callback may release the library
    const bool has_sent = KytSdkCommSvc::send_waiting_data();
    if (!if_init_succ()) return;
    // An exception of a callback costs only its own frame.
    const int32_t result = guarded([&] { return handler.proc_received_server_msg(); }, 0);
    if (result == kNoFrameLeft && !has_sent) return;
    if (result != 0 && result != kNoFrameLeft)
      SDK_LOG_LIMITED(kLogError, "fail to fetch frame and process, ret: %d", result);
  }
}

void check_clock(int64_t now) {
  int64_t& last = memory().last_wall_time;
  if (now < last) {
    count(KytSdkStatId::kClockWentBack);
    kyt_sdk_log_msg(kLogError, "system time goes early");
  }
  last = now;
}

// In spite of its name, the setting proc_call_min_interval_ is a maximum: a longer interval is
// logged and counted.
void check_interval() {
  const int64_t now = QOL_OS::get_uptime().to_msec();
  int64_t& last = memory().last_pass;
  if (last != 0 && std::cmp_greater(now - last, get_proc_call_min_interval())) {
    kyt_sdk_log_msg(kLogError,
                    "proc called interval too long need call it more frequently. "
                    "last_drivig_proc_time = %" PRId64 " ms, now_total_milli_sec = %" PRId64 " ms",
                    last, now);
    count(KytSdkStatId::kProcCalledRarely);
  }
  last = now;
}

void send_keepalives(int64_t now) {
  if (!is_due(now, get_send_keepalive_pkg_interval(), &memory().last_keepalive)) return;
  if (if_data_proxy_keepalive()) KytSdkFrameworkHelper::send_keepalive_pkg(kDataProxy);
  if (if_busi_proxy_keepalive()) KytSdkFrameworkHelper::send_keepalive_pkg(kBusiProxy);
}

void run_pass(QOL_Time_Value callers_time) {
  const int64_t now = QOL_OS::gettimeofday().seconds();
  guarded([now] { do_what_is_due(now); });  // if it fails each time, the frames come through anyway
  proc_recv_server_data();
  KytSdkPluginMgr::instance().proc(callers_time);
  check_clock(now);
  check_interval();
  if (const auto check = user_status_check.load()) check();
  send_keepalives(now);
}

}  // namespace

int32_t proc(const QOL_Time_Value* now) {
  if (!if_init_succ()) {
    SDK_LOG(kLogInfo, "kyt_sdk never init succ");
    return 0;
  }
  SDK_LOG_BARE_LIMITED(kLogInfo, "now the process is driving the proc");
  // Counted under the game id in the frames' heads, which stays the same after a hot update.
  KytSdkReporter::instance().inc_stat(KytSdkStatId::kProcCalls,
                                      KytSdkSelfSvcInfo::instance().game_id(), 0, 1);
  check_one_thread();

  const ProcPass pass;
  if (!pass.begun() || !if_init_succ()) return 0;  // the library may have been released meanwhile
  // An exception ends this pass, but not the thread that drives the loop.
  guarded([&] { run_pass(now ? *now : QOL_OS::gettimeofday()); });
  return 0;
}

void set_user_status_check(void (*check)()) { user_status_check = check; }

void mark_own_thread() { is_own_thread = true; }

int32_t proc_with_lock() { return proc(nullptr); }

}  // namespace kyt_sdk_impl::KytSdkFramework
