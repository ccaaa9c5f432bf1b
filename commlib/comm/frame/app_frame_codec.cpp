// Packs data into a frame and unpacks them. If the frame is monitored, it is written to the log.
#include <algorithm>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/frame/frame_monitor.h"
#include "commlib/comm/protocol/route.ksb.h"
#include "commlib/comm/result_code.h"
#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/qollib/log.h"

namespace {

// Room for 1023 characters and the final null, so plain bytes show at most 511 whole ones.
constexpr size_t kReadableText = 1024;

void count_failure(FrameMonitor::Failure failure, uint32_t command) {
  // Without an installed monitor, a failure is logged by the caller but not counted.
  if (auto* monitor = FrameMonitor::installed()) monitor->count_failure(failure, command);
}

}  // namespace

// The frame's own mark counts even if no monitor is installed. Without the mark, the monitor
// chooses by uin or by command.
bool Comm_App_Frame::is_monitored() const {
  if (frame_desc_ & DESC_MONITOR_TRACK) return true;
  const auto* monitor = FrameMonitor::installed();
  return monitor &&
         (monitor->is_monitor_uin(frame_uin_) || monitor->is_monitor_cmd(frame_command_));
}

void Comm_App_Frame::dump_monitored(const char* binary_label, const char* readable_label,
                                    const AppData& data) const {
  char text[kReadableText];
  dump_frame_info(binary_label, QOL_LIB::kLogError);
  QOL_LOG(QOL_LIB::kLogError, "%suin:[%u]cmd:[%d]%s", readable_label, frame_uin_,
          static_cast<int>(frame_command_), data.to_string(text, sizeof(text)));
}

int32_t Comm_App_Frame::appdata_encode(uint32_t capacity, const AppData& data, uint32_t offset,
                                       size_t* used, uint32_t version) {
  if (is_monitored()) {
    // The mark stays in the frame's option, so those who decode the frame log it as well.
    frame_desc_ |= DESC_MONITOR_TRACK;
    // The binary line shows the frame without the data, which are packed below.
    dump_monitored("[app_encode_monitor][binary]", "[app_encode_monitor][readable]", data);
  }
  size_t length = 0;
  int32_t result = ksb::kOutputFull;
  // An offset beyond the capacity keeps kOutputFull. Without this check, a capacity of 10 and an
  // offset of 20 would wrap to a huge room.
  if (offset <= capacity)
    result = data.pack(appdata_start() + offset, capacity - offset, &length, version);
  if (result != 0) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError,
                    "[TAG:][framework] %s info pack failed, command:%u uin:%u ret=%d",
                    "Comm_App_Frame::appdata_encode", frame_command_, frame_uin_, result);
    count_failure(FrameMonitor::Failure::kEncode, frame_command_);
    return result;
  }
  if (used) *used = length;
  // `used` leaves out the offset, but frame_len_ includes it: an offset of 8 and 100 packed bytes
  // give 100 and 158.
  frame_len_ = static_cast<uint32_t>(sizeof(*this) + offset + length);
  return 0;
}

// appdata_decode() calls this whatever its result is. A failure is logged and counted even if the
// frame isn't monitored, but its data aren't dumped.
void Comm_App_Frame::report_decode(int32_t result, const AppData& data) const {
  if (result != 0) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError,
                    "[TAG:][framework] %s info unpack failed, command:%u uin:%u ret=%d",
                    "Comm_App_Frame::appdata_decode", frame_command_, frame_uin_, result);
    count_failure(FrameMonitor::Failure::kDecode, frame_command_);
  } else if (is_monitored()) {
    dump_monitored("[app_decode_monitor][binary]", "[app_decode_monitor][readable]", data);
  }
}

int32_t Comm_App_Frame::appdata_write_buf(uint32_t capacity, const void* data, uint32_t length) {
  if (!data) return comm::kMissingArgument;
  // Checked here so that the caller gets kTooLong; appdata_encode() would pack nothing and return
  // kOutputFull.
  if (capacity < length) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError,
                    "[TAG:][framework] %s buffer out of size, command:%u uin:%u",
                    "Comm_App_Frame::appdata_write_buf", frame_command_, frame_uin_);
    count_failure(FrameMonitor::Failure::kEncode, frame_command_);
    return comm::kTooLong;
  }
  return appdata_encode(capacity, std::span(static_cast<const uint8_t*>(data), length));
}

int32_t Comm_App_Frame::fill_routeinfo(size_t room, FrameRouteInfo& route) {
  constexpr size_t kLimit = 65469;  // for the frame with its head, unlike kMaxAppData
  const size_t limit = std::min(room, kLimit);
  // end() moves with frame_len_, so the start of the route is kept before the frame grows.
  uint8_t* const tail = end();
  size_t length = 0;
  const int32_t result =
      route.pack_to_buffer(tail, frame_len_ < limit ? limit - frame_len_ : 0, &length);
  if (result != 0) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][%s] route info decode fail, ret %d",
                    "Comm_App_Frame::fill_routeinfo", result);
    count_failure(FrameMonitor::Failure::kRouteInfo, frame_command_);
    return result;
  }
  frame_len_ += static_cast<uint32_t>(length);
  const size_t whole = frame_len_ + sizeof(uint32_t);
  // The length's four bytes must fit, too, and the whole must stay below 65469. In a large enough
  // block, a frame of 65400 bytes takes a route of 64, which makes 65468, but not one of 65. On
  // this failure frame_len_ already includes the route, though no length follows it.
  if (whole > room || whole >= kLimit) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][%s] not enough data len, frame length %u",
                    "Comm_App_Frame::fill_routeinfo", frame_len_);
    return comm::kTooLong;
  }
  // The number counts the route without these four bytes, as in the account tail.
  ksb::store_big_endian(tail + length, static_cast<uint32_t>(length));
  frame_len_ += sizeof(uint32_t);
  return 0;
}
