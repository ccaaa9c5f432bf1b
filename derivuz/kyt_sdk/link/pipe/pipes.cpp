#include "derivuz/kyt_sdk/link/pipe/pipes.h"

#include <algorithm>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "derivuz/kyt_sdk/link/frame/light_frame.h"
#include "derivuz/kyt_sdk/link/frame/perishable.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

constexpr int32_t kNoPipe = -1;
constexpr uint32_t kLargestPipe = 0x500000;

// A setting of 0, or above the largest size, gives the largest size. So does a setting that is too
// small for any frame, such as 5: it was probably meant in megabytes.
uint32_t size_for(uint32_t configured) {
  return configured < kHeadsSize || configured > kLargestPipe ? kLargestPipe : configured;
}

bool open_pipe(KYT_SDK_Thread_Bus_Pipe& pipe, uint32_t size) {
  if (pipe.size() == size || pipe.open(size)) return true;
  SDK_LOG(kLogError, "fail to init pipe, size[%u]", size);
  return false;
}

// Returns how many bytes must stay free when a frame with this command is pushed. For a perishable
// frame, that is a quarter of what the pipe holds beside the longest frame: even in a small pipe,
// each frame can fit. Lines of the log and bills leave half, so that there is always room for
// players' packets.
size_t room_to_leave(const KYT_SDK_Thread_Bus_Pipe& pipe, uint32_t command) {
  if (!is_perishable(command)) return 0;
  const size_t room = std::max(pipe.size(), kLongestFrame) - kLongestFrame;
  return command == commands::kLogRecord ? room / 2 : room / 4;
}

int32_t push(KYT_SDK_Thread_Bus_Pipe& pipe, const void* frame, size_t leave_free, int32_t full) {
  if (pipe.push(frame, leave_free)) return 0;
  if (pipe.size() == 0) return kNoPipe;
  // Log readers know both lines by their text. "ret: 0" is no success there.
  if (full == kSendPipeFull) {
    SDK_LOG_LIMITED(kLogError, "fail to push back send pipe, ret: 0");
  } else {
    SDK_LOG_LIMITED(kLogError, "fail to push back recv pipe, ret: 0");
  }
  return full;
}

int32_t pop(KYT_SDK_Thread_Bus_Pipe& pipe, void* buffer) {
  if (!buffer) return kBadArgument;
  if (pipe.pop(buffer)) return 0;
  return pipe.size() > 0 ? kReceivePipeEmpty : kNoPipe;
}

}  // namespace

KytSdkBusMgr& KytSdkBusMgr::instance() {
  static auto* manager = new KytSdkBusMgr();  // never destroyed: threads of the game may still send
  return *manager;
}

int32_t KytSdkBusMgr::init() {
  const auto settings = config();
  const auto& base = settings->base_config_;
  const uint32_t receive = size_for(base.socket_bus_recv_buf_size_);
  const uint32_t send = size_for(base.socket_bus_send_buf_size_);
  const uint32_t anticheat = size_for(base.anti_cheat_bus_recv_buf_size_);

  if (recv_.size() == receive && data_send_.size() == send && busi_send_.size() == send &&
      anticheat_recv_.size() == anticheat) {
    SDK_LOG(kLogInfo, "not need reload");
    return 0;
  }
  if (!open_pipe(recv_, receive) || !open_pipe(data_send_, send) || !open_pipe(busi_send_, send)) {
    SDK_LOG(kLogError, "sndrcv bus init failed, ret: %d", kPipesNotMade);
    return -1;
  }
  SDK_LOG(kLogInfo, "succ to init bus pipe, recv_buf_size: %u|%u, send_buf_size: %u|%u",
          base.socket_bus_recv_buf_size_, receive, base.socket_bus_send_buf_size_, send);
  if (!open_pipe(anticheat_recv_, anticheat)) {
    SDK_LOG(kLogError, "anti cheat sndrcv bus init failed, ret: %d", kPipesNotMade);
    return -1;
  }
  SDK_LOG(kLogInfo, "succ to init anti cheat bus pipe, recv_buf_size: %u|%u",
          base.anti_cheat_bus_recv_buf_size_, anticheat);
  return 0;
}

int32_t KytSdkBusMgr::fini() {
  for (auto* pipe : {&recv_, &data_send_, &busi_send_, &anticheat_recv_}) pipe->close();
  return 0;
}

void KytSdkBusMgr::reload() { init(); }

KYT_SDK_Thread_Bus_Pipe& KytSdkBusMgr::send_pipe_of(const LightFrameHead& frame) {
  return frame.target_service_.services_type_ == kBusiProxy ? busi_send_ : data_send_;
}

int32_t KytSdkBusMgr::push_send_bus(const void* frame) {
  if (!frame) return kBadArgument;
  const auto& head = *static_cast<const LightFrameHead*>(frame);
  auto& pipe = send_pipe_of(head);
  const int32_t result =
      push(pipe, frame, room_to_leave(pipe, head.app_frame().frame_command_), kSendPipeFull);
  if (result == 0)
    if (const auto wake = wake_io_thread_.load(std::memory_order_acquire)) wake();
  return result;
}

size_t KytSdkBusMgr::drain_send_bus(size_t most,
                                    const std::function<bool(const void* frame)>& take) {
  return data_send_.drain(most, take) + busi_send_.drain(most, take);
}

bool KytSdkBusMgr::is_in_the_way(const LightFrameHead& frame) {
  const auto& pipe = send_pipe_of(frame);
  const size_t left_to_others = room_to_leave(pipe, frame.app_frame().frame_command_);
  return left_to_others > 0 && pipe.bytes_waiting() + left_to_others > pipe.size();
}

bool KytSdkBusMgr::is_recv_bus_ready(size_t reads) {
  constexpr QOL_Time_Value kPatience(3);
  // One read fills at most a buffer, which is little larger than the longest frame. In the pipe,
  // each frame may take three bytes more. Since frames have at least 100 bytes, a sixteenth more is
  // enough for the larger buffer and for these bytes.
  constexpr size_t kRoomForARead = kLongestFrame + kLongestFrame / 16;
  const size_t room_for_one = kRoomForARead + room_to_leave(recv_, commands::kDataForClient);
  const size_t free = recv_.bytes_free();
  // A small pipe never has room for several reads. If it had to be empty instead, a game that
  // leaves a few frames in it would get nothing new until it calls proc again.
  const bool is_nearly_empty =
      free >= std::min(recv_.size(), std::max(recv_.size() / 4 * 3, room_for_one));
  if (is_nearly_empty) game_behind_since_.reset();
  if (is_nearly_empty || free >= room_for_one + (reads - 1) * kRoomForARead ||
      !KytSdkFramework::if_init_succ()) {
    return true;
  }
  const QOL_Time_Value now = QOL_OS::get_uptime();
  if (!game_behind_since_) game_behind_since_ = now;
  return now - *game_behind_since_ >= kPatience;
}

int32_t KytSdkBusMgr::push_recv_bus(const void* frame) {
  if (!frame) return kBadArgument;
  const uint32_t command = static_cast<const LightFrameHead*>(frame)->app_frame().frame_command_;
  return push(recv_, frame, room_to_leave(recv_, command), kReceivePipeFull);
}

int32_t KytSdkBusMgr::pop_recv_bus(void* buffer) { return pop(recv_, buffer); }

int32_t KytSdkBusMgr::push_anticheat_recv_bus(const void* frame) {
  return frame ? push(anticheat_recv_, frame, 0, kReceivePipeFull) : kBadArgument;
}

int32_t KytSdkBusMgr::drain_anticheat_recv_bus(size_t most,
                                               const std::function<bool(const void* frame)>& take) {
  if (anticheat_recv_.drain(most, take) > 0) return 0;
  return anticheat_recv_.size() > 0 ? kReceivePipeEmpty : kNoPipe;
}

}  // namespace kyt_sdk_impl
