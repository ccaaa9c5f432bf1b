/*
 * A blocking TCP client that sends request frames to one server and waits for replies. Requests
 * are built in send_frame_ and go through send_svc_package(), which connects if needed, then
 * addresses, numbers and sends the frame. receive_reply() reads frames into recv_frame_ until one
 * ends the wait, and joins pieces in big_frame_. A time-out covers a whole call, so later steps
 * get what earlier ones left. A failed read or write closes the socket, since the stream may have
 * stopped in the middle of a frame; the next send_svc_package() connects again.
 */
#include "commlib/comm/server/transport/send_recv_package.h"

#include <algorithm>
#include <cerrno>

#include "commlib/comm/result_code.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_error.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/time/clock.h"

namespace {

using QOL_LIB::kLogError;

constexpr QOL_Time_Value kConnectTimeout(10);

using Timeout = Plov_SendRecv_Package::Timeout;

// Sockets take a time-out by its address, and subtract from it the time for which they have waited.
QOL_Time_Value* budget(Timeout& timeout) { return timeout ? &*timeout : nullptr; }

// With 5 seconds given and 2 used, 3 are left; without a time-out there is still none. The result
// can be negative.
Timeout left_of(Timeout timeout, QOL_Time_Value start) {
  return timeout ? Timeout(*timeout - (QOL_OS::get_uptime() - start)) : std::nullopt;
}

bool is_over(Timeout timeout, QOL_Time_Value start) {
  return timeout && QOL_OS::get_uptime() - start >= *timeout;
}

int32_t peer_closed() {
  errno = QOL_OS::kConnectionReset;  // callers log errno, and a peer that closes sets none
  QOL_LOG(QOL_LIB::kLogInfo, "[TAG:][framework] Link is disconnect recv ret =0, error[%d|%s].",
          errno, QOL_OS::error_text(errno));
  return comm::kPeerClosed;
}

int32_t head_not_received() {
  QOL_LOG(kLogError,
          "[TAG:][framework] RECV Comm_App_Frame head error or time out. Ret:-1, error[%d|%s].",
          errno, QOL_OS::error_text(errno));
  return comm::kReceiveFailed;
}

}  // namespace

// The old connection goes first, because connect_server() does nothing while one is open, and
// requests would still go to the old address. If the new address is refused, the new services and
// frame sizes stay in force.
int32_t Plov_SendRecv_Package::set_svcinfo(const char* ip, uint16_t port, ServicesId receiver,
                                           ServicesId sender, ServicesId proxy, size_t frame_size,
                                           size_t big_frame_size) {
  close_socket();
  set_services(receiver, sender, proxy, frame_size, big_frame_size);
  return peer_addr_.set(ip, port) == 0 ? 0 : comm::kNoIpv4Address;
}

int32_t Plov_SendRecv_Package::connect_server(Timeout timeout) {
  if (is_connected()) return 0;
  QOL_Time_Value limit = timeout.value_or(kConnectTimeout);
  if (const int result = QOL_Tcp_Connector().connect_timeout(&socket_, peer_addr_, &limit)) {
    QOL_LOG(kLogError, "[TAG:][framework] connect to %s:%d fail. ret=%d",
            peer_addr_.ip_text().c_str(), peer_addr_.port(), result);
    return comm::kConnectFailed;
  }
  QOL_LOG(QOL_LIB::kLogInfo, "[TAG:][framework] connect to %s:%d succ.",
          peer_addr_.ip_text().c_str(), peer_addr_.port());
  return 0;
}

// The rest of a half-joined frame can't come over a new connection. Its shares must be dropped, or
// the next big frame would be appended to them.
void Plov_SendRecv_Package::close_socket() {
  socket_.close();
  big_frame_len_ = 0;
}

int32_t Plov_SendRecv_Package::close_on_failure(int32_t result) {
  if (result != 0) close_socket();
  return result;
}

// Writes a head without data over that of the last request. Callers then add their data and its
// length, and address_request() sets the services and the number later.
void Plov_SendRecv_Package::begin_request(uint32_t uin, uint32_t command, uint32_t process_handler,
                                          uint32_t backfill_trans_id, uint32_t option) {
  *send_frame_ = Comm_App_Frame(command, sizeof(Comm_App_Frame), option);
  send_frame_->frame_uin_ = uin;
  send_frame_->process_handler_ = process_handler;
  send_frame_->backfill_trans_id_ = backfill_trans_id;
}

int32_t Plov_SendRecv_Package::send_svc_package(uint32_t uin, uint32_t command,
                                                const AppData& record, Timeout timeout,
                                                uint32_t process_handler,
                                                uint32_t backfill_trans_id, uint32_t option,
                                                uint32_t version) {
  begin_request(uin, command, process_handler, backfill_trans_id, option);
  const int32_t result = send_frame_->appdata_encode(data_room(), record, 0, nullptr, version);
  return result != 0 ? result : send_svc_package(timeout);
}

int32_t Plov_SendRecv_Package::send_buf(std::span<const uint8_t> data, uint32_t uin,
                                        uint32_t command, Timeout timeout, uint32_t process_handler,
                                        uint32_t backfill_trans_id, uint32_t option) {
  if (data.size() > data_room()) return comm::kTooLong;
  begin_request(uin, command, process_handler, backfill_trans_id, option);
  std::ranges::copy(data, send_frame_->appdata_start());
  send_frame_->frame_len_ += static_cast<uint32_t>(data.size());
  return send_svc_package(timeout);
}

int32_t Plov_SendRecv_Package::send_svc_package(Timeout timeout) {
  if (send_frame_->frame_len_ < sizeof(Comm_App_Frame)) return comm::kBadFrameLength;
  if (send_frame_->frame_len_ > frame_size_) return comm::kTooLong;
  const QOL_Time_Value start = QOL_OS::get_uptime();
  if (const int32_t result = connect_server(timeout)) return result;
  timeout = left_of(timeout, start);

  // Comes after connecting, so that a failed attempt uses up no request number.
  address_request();
  const int32_t result = big_frame_mgr_.send_plov_frame_n(*send_frame_, socket_, budget(timeout));
  if (result != 0) {
    QOL_LOG(kLogError, "[TAG:][framework] [%s] send frame error, ret:%d",
            "Plov_SendRecv_Package::send_svc_package", result);
  }
  return close_on_failure(result);
}

// Sends the bytes as they are: it adds no head and doesn't connect, so the socket must be open
// already. If only a part could be sent, that is a failure too.
int32_t Plov_SendRecv_Package::send_raw_buf(std::span<const uint8_t> bytes, Timeout timeout) {
  if (socket_.send_n(bytes.data(), bytes.size(), budget(timeout)) == std::ssize(bytes)) return 0;
  QOL_LOG(kLogError, "[TAG:][framework] SEND buffer bytes[%zu] To Svr fail errno=%d, error [%s]",
          bytes.size(), errno, QOL_OS::error_text(errno));
  return close_on_failure(comm::kSendFailed);
}

// On success `reply` points to recv_frame_ or big_frame_, which later receives overwrite. On
// failure it may point to a frame that isn't the answer, so callers must look at the result first.
int32_t Plov_SendRecv_Package::receive_reply(uint32_t command, bool skip_others, Timeout timeout,
                                             const Comm_App_Frame** reply) {
  const QOL_Time_Value start = QOL_OS::get_uptime();
  do {
    if (const int32_t result = recv_frame(left_of(timeout, start))) return result;
    *reply = recv_frame_.get();
    if (frame_pieces::is_piece(*recv_frame_)) {
      const uint32_t piece_command = recv_frame_->frame_command_;
      if (const int32_t result = append_big_frame_piece(piece_command))
        return close_on_failure(result);
      // `continue` jumps to the loop's condition, so the time-out is tested between pieces as
      // well.
      if (piece_command != frame_pieces::kLastPieceCommand) continue;
      *reply = big_frame_.get();
    }
    // A plain frame that comes between pieces gives up the half-joined one.
    big_frame_len_ = 0;
    const uint32_t received = (*reply)->frame_command_;
    if (received == command) return 0;
    if (!skip_others) {
      QOL_LOG(kLogError,
              "[TAG:][framework] recv a error or unexpect frame,expect cmd =%u,recv cmd =%u.",
              command, received);
      return close_on_failure(comm::kUnexpectedCommand);
    }
    // A read times out only while it waits. If the peer sends without a pause, no read ever waits.
  } while (!is_over(timeout, start) && !QOL_OS::interrupted());
  // No read has failed here, so errno must be set for the log and the caller. An interruption ends
  // the loop too, and is reported as a time-out.
  errno = QOL_OS::kTimedOut;
  return close_on_failure(head_not_received());
}

int32_t Plov_SendRecv_Package::recv_frame(Timeout timeout) {
  const int32_t result = read_frame(budget(timeout));
  if (result != 0) recv_frame_->frame_len_ = sizeof(Comm_App_Frame);  // the data may be incomplete
  return close_on_failure(result);
}

int32_t Plov_SendRecv_Package::read_frame(QOL_Time_Value* timeout) {
  Comm_App_Frame& frame = *recv_frame_;
  ssize_t count = socket_.recv_n(&frame, sizeof(frame), timeout);
  if (count <= 0) return count == 0 ? peer_closed() : head_not_received();
  frame.framehead_ntoh();
  // Must be checked before the data are read: recv_frame_ has room for frame_size_ bytes, and the
  // size of appdata() follows from this length.
  if (frame.frame_len_ < sizeof(frame) || frame.frame_len_ > frame_size_) {
    QOL_LOG(kLogError,
            "[TAG:][framework] Receive Comm_App_Frame head len error ,frame len:%d,error[%d|%s].",
            static_cast<int>(frame.frame_len_), errno, QOL_OS::error_text(errno));
    return comm::kReceiveFailed;
  }

  // A frame may be a head alone. Then nothing is read, as a count of 0 would be taken for a closed
  // peer.
  if (const size_t length = frame.appdata().size(); length > 0) {
    count = socket_.recv_n(frame.appdata_start(), length, timeout);
    if (count == 0) return peer_closed();
    if (count < 0) {
      QOL_LOG(kLogError,
              "[TAG:][framework] RECV Comm_App_Frame body data error. Ret:%zd, error[%d|%s].",
              count, errno, QOL_OS::error_text(errno));
      return comm::kReceiveFailed;
    }
  }
  QOL_LOG(QOL_LIB::kLogDebug, "[TAG:][framework] Recv cmd [%u] bytes [%u] Frame From Svr Succ. ",
          frame.frame_command_, frame.frame_len_);
  // A frame for another receiver has been read in full but still fails, so recv_frame() closes the
  // connection.
  return accept_receiver() ? 0 : comm::kReceiveFailed;
}

// Reports pieces as they come, without joining them. `command` is left alone on failure.
int32_t Plov_SendRecv_Package::recv_frame_cmd(uint32_t* command, Timeout timeout) {
  const int32_t result = recv_frame(timeout);
  if (result == 0) *command = recv_frame_->frame_command_;
  return result;
}

// `length` holds the room in `buffer` on entry and the size of the data on success. After a wrong
// command or with too small a buffer, the frame is lost but the connection stays open, as the
// stream stands at the next head.
int32_t Plov_SendRecv_Package::recv_frame_to_buf(uint32_t command, void* buffer, size_t* length,
                                                 Timeout timeout) {
  if (const int32_t result = recv_frame(timeout)) return result;
  if (recv_frame_->frame_command_ != command) {
    QOL_LOG(kLogError,
            "[TAG:][framework] recv a error or unexpect frame, expect cmd =%u,recv cmd =%u.",
            command, recv_frame_->frame_command_);
    return comm::kUnexpectedCommand;
  }
  const auto data = recv_frame_->appdata();
  if (data.size() > *length) {
    QOL_LOG(kLogError, "[TAG:][framework] frame data overflow, datalen=%zu, buflen=%zu",
            data.size(), *length);
    return comm::kReceiveFailed;
  }
  std::ranges::copy(data, static_cast<uint8_t*>(buffer));
  *length = data.size();
  return 0;
}
