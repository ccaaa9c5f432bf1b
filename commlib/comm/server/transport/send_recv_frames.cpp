// Morvish_SendRecv_Package: the part of the blocking client that knows no socket.
#include <algorithm>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/transport/send_recv_package.h"
#include "commlib/qollib/log.h"

namespace {

uint32_t frame_capacity(size_t wanted) {
  return static_cast<uint32_t>(
      std::clamp<size_t>(wanted, sizeof(Comm_App_Frame), frame_pieces::kLongestFrame));
}

}  // namespace

void Morvish_SendRecv_Package::set_services(ServicesId receiver, ServicesId sender,
                                            ServicesId proxy, size_t frame_size,
                                            size_t big_frame_size) {
  // Both frames are made before the old ones go. If there is no memory for one of them, the old
  // frames must stay as long as frame_size_ says.
  auto send_frame = Comm_App_Frame::create(frame_capacity(frame_size));
  auto recv_frame = Comm_App_Frame::create(frame_capacity(frame_size));
  send_frame_ = std::move(send_frame);
  recv_frame_ = std::move(recv_frame);
  frame_size_ = frame_capacity(frame_size);
  big_frame_.reset();
  big_frame_room_ = frame_capacity(big_frame_size) - sizeof(Comm_App_Frame);
  big_frame_len_ = 0;
  recv_svc_ = receiver;
  send_svc_ = sender;
  proxy_svc_ = proxy;
}

void Morvish_SendRecv_Package::address_request() {
  send_frame_->set_frame_services(recv_svc_, send_svc_, proxy_svc_);
  // Servers know the requests of this client by the numbers 2, 4, 6 and so on. After the highest
  // number come 1, 3, 5 and so on, as no request has the number 0.
  trans_id_ += 2;
  if (trans_id_ == 0) trans_id_ = 1;
  send_frame_->transaction_id_ = trans_id_;
}

// Tells whether the received frame is addressed to this client.
bool Morvish_SendRecv_Package::accept_receiver() {
  const ServicesId receiver = recv_frame_->recv_service_;
  if (send_svc_.services_id_ == kUnknownId) send_svc_.services_id_ = receiver.services_id_;
  if (receiver == send_svc_) return true;
  QOL_LOG(QOL_LIB::kLogError,
          "[TAG:][framework] plov recv a error or unexpect frame,cmd %u. snd svc id [%u|%u] recv "
          "svc id[%u|%u].",
          recv_frame_->frame_command_, send_svc_.services_type_, send_svc_.services_id_,
          receiver.services_type_, receiver.services_id_);
  return false;
}

int32_t Morvish_SendRecv_Package::append_big_frame_piece(uint32_t piece_command) {
  const Comm_App_Frame& piece = *recv_frame_;
  if (piece.frame_len_ <= frame_pieces::kHeads) {
    QOL_LOG(QOL_LIB::kLogFatal, "[TAG:][framework] wrong frame.");
    return comm::kReceiveFailed;
  }
  const auto share = frame_pieces::share(piece);
  if (share.size() > big_frame_room_ - big_frame_len_) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][framework] data is too long, busi cmd: %u, max: %zu.",
            frame_pieces::inner_head(piece).frame_command_, big_frame_room_);
    return comm::kReceiveFailed;
  }
  if (!big_frame_) big_frame_ = Comm_App_Frame::create(sizeof(Comm_App_Frame) + big_frame_room_);
  std::ranges::copy(share, big_frame_->appdata_start() + big_frame_len_);
  big_frame_len_ += share.size();
  if (piece_command != frame_pieces::kLastPieceCommand) return 0;

  *big_frame_ = frame_pieces::inner_head(piece);
  big_frame_->frame_len_ = static_cast<uint32_t>(sizeof(Comm_App_Frame) + big_frame_len_);
  big_frame_len_ = 0;
  QOL_LOG(QOL_LIB::kLogDebug, "[TAG:][framework] recv a whole big frame, cmd; %u, len: %u",
          big_frame_->frame_command_, big_frame_->frame_len_);
  return 0;
}
