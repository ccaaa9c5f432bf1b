#include "derivuz/kyt_sdk/link/bus_mgr.h"

#include "derivuz/kyt_sdk/base/configuration.h"
#include "derivuz/kyt_sdk/base/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"

namespace kyt_sdk_impl {
namespace {

constexpr int32_t kNoPipe = -1;
constexpr uint32_t kLargestPipe = 0x500000;

// A size of 0 or beyond the largest means the largest.
int32_t open_pipe(KYT_SDK_Thread_Bus_Pipe& pipe, const char* name, uint32_t configured_size) {
  const uint32_t size =
      configured_size == 0 || configured_size > kLargestPipe ? kLargestPipe : configured_size;
  if (pipe.size() == size) {
    SDK_LOG(kLogInfo, "not need reload");
    return 0;
  }
  if (!pipe.open(size)) {
    SDK_LOG(kLogError, "fail to init %s pipe, buf_size: %u|%u", name, configured_size, size);
    return kPipesNotMade;
  }
  SDK_LOG(kLogInfo, "succ to init %s pipe, buf_size: %u|%u", name, configured_size, size);
  return 0;
}

int32_t push(KYT_SDK_Thread_Bus_Pipe& pipe, const void* frame, int32_t full) {
  if (!frame) return kBadArgument;
  if (pipe.push(frame)) return 0;
  return pipe.size() > 0 ? full : kNoPipe;
}

int32_t pop(KYT_SDK_Thread_Bus_Pipe& pipe, void* buffer, int32_t empty) {
  if (!buffer) return kBadArgument;
  if (pipe.pop(buffer)) return 0;
  return pipe.size() > 0 ? empty : kNoPipe;
}

}  // namespace

KytSdkBusMgr& KytSdkBusMgr::instance() {
  static auto* manager = new KytSdkBusMgr();  // threads of the game may still send at exit
  return *manager;
}

int32_t KytSdkBusMgr::init() {
  const auto settings = config();
  const auto& base = settings->base_config_;
  const bool opened =
      open_pipe(recv_, "receive", base.socket_bus_recv_buf_size_) == 0 &&
      open_pipe(send_, "send", base.socket_bus_send_buf_size_) == 0 &&
      open_pipe(anticheat_recv_, "anti-cheat", base.anti_cheat_bus_recv_buf_size_) == 0;
  return opened ? 0 : -1;
}

int32_t KytSdkBusMgr::fini() {
  for (auto* pipe : {&recv_, &send_, &anticheat_recv_}) pipe->close();
  return 0;
}

void KytSdkBusMgr::reload() { init(); }

int32_t KytSdkBusMgr::push_send_bus(const void* frame) {
  const int32_t result = push(send_, frame, kSendPipeFull);
  if (result == 0)
    if (const auto wake = wake_sender_.load(std::memory_order_acquire)) wake();
  return result;
}

int32_t KytSdkBusMgr::pop_send_bus(void* buffer) { return pop(send_, buffer, kSendPipeEmpty); }

int32_t KytSdkBusMgr::front_send_frame_len(uint32_t* length) {
  *length = send_.front_length();
  if (*length > 0) return 0;
  return send_.size() > 0 ? kSendPipeEmpty : kNoPipe;
}

int32_t KytSdkBusMgr::push_recv_bus(const void* frame) {
  return push(recv_, frame, kReceivePipeFull);
}

int32_t KytSdkBusMgr::pop_recv_bus(void* buffer) { return pop(recv_, buffer, kReceivePipeEmpty); }

int32_t KytSdkBusMgr::push_anticheat_recv_bus(const void* frame) {
  return push(anticheat_recv_, frame, kReceivePipeFull);
}

int32_t KytSdkBusMgr::pop_anticheat_recv_bus(void* buffer) {
  return pop(anticheat_recv_, buffer, kReceivePipeEmpty);
}

}  // namespace kyt_sdk_impl
