// The server and the bus daemon share the file. The daemon pushes into the pipe from which the
// server pops, and the server into the other one, so each pipe has one writer and one reader. Each
// process may replace the file when it starts. The other process notices that within a second and
// maps the new file; the frames in the old file are lost. A frame comes from another process, so
// its length is checked before anything else.
#include "commlib/comm/server/transport/bus_pipe.h"

#include <algorithm>

#include "commlib/comm/frame/frame_monitor.h"
#include "commlib/comm/result_code.h"
#include "commlib/comm/server/statistics/stat_monitor.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/thread/process_wide.h"

namespace {

using QOL_LIB::kLogError;

// Counts twice: under the frame's process handler, and under 0, which stands for all of them.
void count(comm::StatId id, const Comm_App_Frame& frame, uint64_t number) {
  Comm_Stat_Monitor& statistics = Comm_Stat_Monitor::instance();
  statistics.increase_counter(id, frame.process_handler_, frame.frame_command_, number);
  if (frame.process_handler_ != 0) statistics.increase_counter(id, 0, frame.frame_command_, number);
}

bool has_frame_length(const Comm_App_Frame& frame) {
  if (frame.frame_len_ >= sizeof(frame) &&
      frame.frame_len_ <= QOL_LIB::shm_dequechunk::kLongestFrame) {
    return true;
  }
  QOL_LOG_LIMITED(kLogError,
                  "[TAG:][framework] Frame Len is error ,frame length :%u ,Please check your code.",
                  frame.frame_len_);
  return false;
}

int32_t encode_failed(const char* what, int32_t result) {
  QOL_LOG(kLogError,
          "[TAG:][framework] [%s]%s encode fail.ret =%d,Please check your code and buffer len.",
          "Brak_MMAP_BusPipe::pipe_sendbuf_to_service", what, result);
  return result;
}

}  // namespace

Brak_MMAP_BusPipe& Brak_MMAP_BusPipe::instance() {
  return QOL_LIB::ProcessWide<Brak_MMAP_BusPipe>::get();
}

void Brak_MMAP_BusPipe::set_instance(std::unique_ptr<Brak_MMAP_BusPipe> pipe) {
  QOL_LIB::ProcessWide<Brak_MMAP_BusPipe>::replace(std::move(pipe));
}

int32_t Brak_MMAP_BusPipe::pop_front_recvpipe(Comm_App_Frame* frame) {
  do {
    if (pop_front_bus(kReceivePipe, frame) != 0) return -1;
  } while (!has_frame_length(*frame));
  count(comm::kStatFramesReceived, *frame, 1);
  count(comm::kStatBytesReceived, *frame, frame->frame_len_);

  const FrameMonitor* monitor = FrameMonitor::installed();
  if (monitor && monitor->is_monitor_uin(frame->frame_uin_)) {
    frame->frame_desc_ |= Comm_App_Frame::DESC_MONITOR_TRACK;
  }
  if (frame->frame_desc_ & Comm_App_Frame::DESC_MONITOR_TRACK) {
    frame->dump_frame_info("[TRACK MONITOR][Recv]", kLogError);
  }
  return 0;
}

int32_t Brak_MMAP_BusPipe::push_back_sendpipe(const Comm_App_Frame& frame, MessageExtras) {
  if (!has_frame_length(frame)) return comm::kBadFrameLength;
  if (frame.frame_desc_ & Comm_App_Frame::DESC_MONITOR_TRACK) {
    frame.dump_frame_info("[TRACK MONITOR][Send]", kLogError);
  }
  if (push_back_sendpipe_raw(frame) != 0) {
    count(comm::kStatSendFailed, frame, 1);
    return comm::kSendPipeFull;
  }
  count(comm::kStatFramesSent, frame, 1);
  count(comm::kStatBytesSent, frame, frame.frame_len_);
  return 0;
}

int32_t Brak_MMAP_BusPipe::check_room(const Comm_App_Frame& head, size_t length) {
  const QOL_LIB::shm_dequechunk* const room = pipe(kSendPipe);
  if (!room || length > send_pipe_len_ || length <= room->free_bytes()) return 0;
  count(comm::kStatSendFailed, head, 1);
  return comm::kSendPipeFull;
}

int32_t Brak_MMAP_BusPipe::push_back_sendpipe_raw(const Comm_App_Frame& frame) {
  return push_back_bus(kSendPipe, &frame);
}

int32_t Brak_MMAP_BusPipe::pipe_sendbuf_to_service(const Comm_App_Frame& head,
                                                   std::span<const uint8_t> data,
                                                   FrameRouteInfo& route) {
  if (!routed_frame_) routed_frame_ = Comm_App_Frame::create(kMaxNodeLen);
  Comm_App_Frame& frame = *routed_frame_ = frame_pieces::outgoing_head(head);
  // set_appdata() refuses what is too long. A length beyond 32 bits must not be cut to a valid one.
  const auto length = static_cast<uint32_t>(std::min(data.size(), kMaxNodeLen));
  if (const int32_t result = frame.set_appdata(length, data.data())) {
    return encode_failed("KSB", result);
  }
  if (const int32_t result = frame.fill_routeinfo(kMaxNodeLen, route)) {
    return encode_failed("route info", result);
  }
  return push_back_sendpipe(frame);
}
