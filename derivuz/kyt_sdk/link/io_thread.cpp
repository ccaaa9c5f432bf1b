#include "derivuz/kyt_sdk/link/io_thread.h"

#include <algorithm>
#include <chrono>

#include "commlib/qollib/net/reactor.h"
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/process/thread_start.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/connection/connection_table.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"

namespace kyt_sdk_impl {
namespace {

constexpr int32_t kThreadGroup = 20190415;  // has no effect (thread_start.h)
constexpr uint64_t kStackSize = 1 << 20;

// After so many frames from a pipe, the thread looks after its sockets again.
constexpr size_t kBatch = 4096;

const QOL_Time_Value kLongestSleep(1);

// How often the thread looks whether the receive pipe has room again, and, at its end, whether the
// proxies have got all frames.
const QOL_Time_Value kTimeBetweenLooks(0, 1000);

// When the last byte is confirmed, the backend may still be answering earlier frames. If the
// connection ended then, an answer would fail, and most backends and load balancers hang up without
// reading the rest. So the connections stay open until nothing has come for this time.
constexpr std::chrono::milliseconds kQuietTime(200);

void wake_io_thread() { QOL_Reactor::instance()->interrupt(); }

// Returns whether something has happened on a connection.
bool wait_and_receive(QOL_Time_Value timeout) {
  int ready_count = 0;
  guarded([&] { QOL_Reactor::instance()->handle_events(&timeout, &ready_count); });
  return ready_count > 0;
}

// Until the backend has been reached once, some features refuse the game's calls. So the
// connections are looked after more often.
QOL_Time_Value time_between_checks() {
  return QOL_Time_Value(KytSdkFramework::get_frame_init_network_status() == 0 ? 60 : 1);
}

}  // namespace

KytSdkIOTask& KytSdkIOTask::instance() {
  static auto* const task = new KytSdkIOTask;
  return *task;
}

int32_t KytSdkIOTask::start_task() {
  if (is_thread_run_.exchange(true)) return 0;
  KytSdkBusMgr::instance().set_send_waker(wake_io_thread);
  uint32_t thread_id = 0;
  const int32_t result =
      KytSdkProcessUtility::activate_adapt_thread_stack(this, kThreadGroup, &thread_id, kStackSize);
  if (result == 0) {
    SDK_LOG(kLogDebug, "succ to activate IO thread");
  } else {
    is_thread_run_ = false;
    SDK_LOG(kLogError, "fail to activate thread, ret: %d", result);
  }
  return result;
}

void KytSdkIOTask::finish(std::chrono::nanoseconds patience) {
  patience_ = patience;
  const bool runs = is_thread_run_.exchange(false);
  SDK_LOG(kLogDebug, "I/O thread is_thread_run_=%d", runs);
  if (!runs) return;
  wake_io_thread();
  join_thread();
  SDK_LOG(kLogInfo, "I/O thread stoped");
}

int32_t KytSdkIOTask::svc() {
  const LocalLogScope local_log;  // see log.h: the lines for the backend are sent here
  SDK_LOG(kLogInfo, "I/O thread started");
  QOL_Time_Value last_check = QOL_OS::get_uptime();
  while (is_thread_run_) {
    const QOL_Time_Value now = QOL_OS::get_uptime();
    if (now - last_check >= time_between_checks() &&
        guarded([] { KytSdkEventHandlerMgr::instance().reconnect_if_need(); })) {
      last_check = now;
    }
    wait_and_receive(send_frames());
  }
  send_last_frames();
  return 0;
}

// Sends what the game said last, such as that its players leave. A connection may still be
// connecting or be busy, so this waits, but never longer than patience_. After half of that time,
// it gives up perishable frames, so that the others get through. Frames are also received
// meanwhile: a peer that can't write its answers may stop reading.
void KytSdkIOTask::send_last_frames() {
  const std::chrono::nanoseconds half = patience_.load() / 2;
  const auto half_time = std::chrono::steady_clock::now() + half;
  auto last_event = std::chrono::steady_clock::now();
  for (;;) {
    if (std::chrono::steady_clock::now() >= half_time)
      KytSdkEventHandlerMgr::instance().drop_perishable_frames();
    const QOL_Time_Value timeout = std::min(send_frames(), kTimeBetweenLooks);
    const bool pipe_is_empty = KytSdkBusMgr::instance().is_send_bus_empty();
    const size_t bytes = KytSdkEventHandlerMgr::instance().bytes_under_way();
    const auto now = std::chrono::steady_clock::now();
    const bool is_confirmed = pipe_is_empty && bytes == 0;
    if (!is_confirmed) last_event = now;
    const bool is_over = now >= half_time + half;
    if (is_over && !is_confirmed) {
      SDK_LOG(kLogError, "%zu bytes have not reached the backend at the end%s", bytes,
              pipe_is_empty ? "" : ", and more are in the send bus");
    }
    if (is_over || now - last_event >= kQuietTime) return;
    if (wait_and_receive(timeout)) last_event = std::chrono::steady_clock::now();
  }
}

QOL_Time_Value KytSdkIOTask::send_frames() {
  return guarded([this] { return pop_sendpipe_and_write(); },
                 KytSdkTCPEventHandler::kPauseBetweenTries);
}

QOL_Time_Value KytSdkIOTask::pop_sendpipe_and_write() {
  const QOL_Time_Value now = QOL_OS::get_uptime();
  const size_t taken = KytSdkBusMgr::instance().drain_send_bus(kBatch, [&](const void* frame) {
    return take_frame(*static_cast<const LightFrameHead*>(frame), now);
  });
  const bool all_under_way = KytSdkEventHandlerMgr::instance().write_all_data_to_peers();
  const bool all_are_read = KytSdkEventHandlerMgr::instance().read_on();
  if (taken >= kBatch) return QOL_Time_Value();
  if (!all_are_read) return kTimeBetweenLooks;
  return all_under_way ? kLongestSleep : KytSdkTCPEventHandler::kPauseBetweenTries;
}

// Gives a frame from the pipe to its connection. Returns false if it has to stay in the pipe.
bool KytSdkIOTask::take_frame(const LightFrameHead& head, QOL_Time_Value now) {
  const int32_t result = KytSdkEventHandlerMgr::instance().process_send_data(head, now);
  const Comm_App_Frame& frame = head.app_frame();
  if (result == kNoPoolBuffer) {
    count(KytSdkStatId::kPoolExhausted);
    SDK_LOG_LIMITED(kLogError, "fail to allocate buffer when pop send bus");
    return false;
  }
  if (result == kNoConnection) {
    count(KytSdkStatId::kFramesWithoutConnection, frame.frame_command_);
    SDK_LOG_LIMITED(kLogError,
                    "have not valid connection(%u), drop command:%u, option:%u, uin:%u, appid:%u, "
                    "send:%u|%u, proxy:%u|%u, recv:%u|%u",
                    head.target_service_.services_type_, frame.frame_command_, frame.frame_desc_,
                    frame.frame_uin_, frame.process_handler_, frame.send_service_.services_type_,
                    frame.send_service_.services_id_, frame.proxy_service_.services_type_,
                    frame.proxy_service_.services_id_, frame.recv_service_.services_type_,
                    frame.recv_service_.services_id_);
    return true;
  }
  count(KytSdkStatId::kFramesWritten, frame.frame_command_);
  if (result != 0) {
    count(KytSdkStatId::kWriteFailed);
    SDK_LOG_LIMITED(kLogError, "process send data error, ret: %d", result);
  }
  return true;
}

}  // namespace kyt_sdk_impl
