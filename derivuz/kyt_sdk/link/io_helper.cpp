#include "derivuz/kyt_sdk/link/io_helper.h"

#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/frame/received_frame.h"
#include "derivuz/kyt_sdk/link/overload_protection.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"

namespace kyt_sdk_impl::KytSdkIOHelper {
namespace {

// Each thread packs frames in a buffer of its own, so no thread waits for another one. The buffer
// is on the heap: thread-local variables take a part of a thread's stack, and a game's threads may
// have small ones. It has cache lines of its own: otherwise, what the I/O thread writes beside it
// would slow the game's thread down.
struct alignas(64) PackingBuffer {
  uint8_t bytes[kLongestFrame];
};

}  // namespace

int32_t send_data(const FrameHeading& heading, const AppData& data) {
  const LocalLogScope local_log;  // lines for the log service come through here
  const std::span buffer(QOL_LIB::thread_own<PackingBuffer>().bytes);
  int32_t result = KytSdkLightFrameHelper::pack_light_frame(buffer, heading, data);
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "fail to pack light frame, ret: %d", result);
    return result;
  }
  result = KytSdkBusMgr::instance().push_send_bus(buffer.data());
  if (result != 0) {
    const bool is_early = result == -1;  // the pipes aren't open yet
    SDK_LOG_LIMITED(is_early ? kLogInfo : kLogError, "fail to push send buf, ret: %d", result);
    return result;
  }
  count(KytSdkStatId::kFramesQueued, heading.command);
  return 0;
}

int32_t send_data(const FrameHeading& heading, const void* data, uint32_t length) {
  if (!data || length > kMaxPlainBytes) return kBadArgument;
  return send_data(heading, std::span(static_cast<const uint8_t*>(data), length));
}

Comm_App_Frame* get_recv_appframe(void* buffer, uint32_t size, AccountRecord* account,
                                  int32_t* result) {
  if (!buffer || size <= kLongestFrame) {
    SDK_LOG(kLogError, "invalid args, len: %u", size);
    *result = kBadArgument;
    return nullptr;
  }
  *result = KytSdkBusMgr::instance().pop_recv_bus(buffer);
  if (*result != 0) {
    if (*result != kReceivePipeEmpty)
      SDK_LOG_LIMITED(kLogError, "fail to pop recv bus, ret: %d", *result);
    return nullptr;
  }
  Comm_App_Frame* frame =
      KytSdkLightFrameHelper::unpack_light_frame(*static_cast<LightFrameHead*>(buffer), account);
  if (!frame) {
    SDK_LOG_LIMITED(kLogError, "fail to unpack light frame");
    *result = kReceivedFrameInvalid;
    return nullptr;
  }
  SDK_LOG_PLAYER(kLogDebug, *account,
                 "Get a whole frame, FrameLen %u Cmd %u Uin %u, send %u|%u, recv %u|%u proxy "
                 "%u|%u, send_serial_number %u",
                 frame->frame_len_, frame->frame_command_, frame->frame_uin_,
                 frame->send_service_.services_type_, frame->send_service_.services_id_,
                 frame->recv_service_.services_type_, frame->recv_service_.services_id_,
                 frame->proxy_service_.services_type_, frame->proxy_service_.services_id_,
                 frame->transaction_id_);
  return frame;
}

bool overload_protect_for_vaj_yufsdk(uint32_t command, uint32_t frame_length) {
  // The data comes with three commands. The limit of the first one holds for all three together.
  constexpr uint32_t kVajAntiData = 56000000;
  if (command == kVajAntiData || command == 56000001 || command == 56000004)
    return KytSdkOverLoadProTect::instance().stat_and_protect(kVajAntiData, frame_length, 1);
  SDK_LOG(kLogTrace, "not vaj_anti_data, cmd=%u, frame_len=%u", command, frame_length);
  return false;
}

}  // namespace kyt_sdk_impl::KytSdkIOHelper
