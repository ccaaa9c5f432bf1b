/*
 * Cuts a message into pieces, each with a head of its own, the message's head in network order and
 * a share of the data. begin() must come before next() and keeps only a view of the data, which
 * must live until the last piece. next() reuses one buffer, so a piece must be pushed or copied
 * before the next call.
 */
#include "commlib/comm/server/transport/frame_pieces.h"

#include <algorithm>
#include <cstring>

namespace frame_pieces {

Comm_App_Frame inner_head(const Comm_App_Frame& piece) {
  // The caller must know that the piece is long enough for a second head.
  Comm_App_Frame head = (&piece)[1];
  head.framehead_ntoh();
  return head;
}

Comm_App_Frame outgoing_head(const Comm_App_Frame& head) {
  Comm_App_Frame outgoing = head;
  outgoing.frame_desc_ = (head.frame_desc_ & 0x00FFFFFF) | Comm_App_Frame::DESC_V1_VERSION;
  outgoing.send_ip_ = 0;
  return outgoing;
}

void Cutter::begin(const Comm_App_Frame& head, std::span<const uint8_t> data) {
  if (!piece_) piece_ = Comm_App_Frame::create(kLongestUncut);
  head_ = outgoing_head(head);
  rest_ = data;
  index_ = 0;
  ++messages_;
}

Comm_App_Frame* Cutter::next() {
  if (rest_.empty()) return nullptr;
  // 70000 bytes become pieces of 63862 and 6138.
  const auto length = static_cast<uint32_t>(std::min<size_t>(rest_.size(), kLongestUncut - kHeads));

  *piece_ = head_;
  piece_->frame_len_ = kHeads + length;
  piece_->frame_command_ = length == rest_.size() ? kLastPieceCommand : kPieceCommand;
  piece_->transaction_id_ = messages_ - 1;
  piece_->backfill_trans_id_ = index_++;

  Comm_App_Frame inner = head_;
  inner.frame_len_ = sizeof(inner) + length;
  inner.framehead_hton();
  memcpy(piece_->appdata_start(), &inner, sizeof(inner));
  memcpy(piece_->appdata_start() + sizeof(inner), rest_.data(), length);
  rest_ = rest_.subspan(length);
  return piece_.get();
}

}  // namespace frame_pieces
