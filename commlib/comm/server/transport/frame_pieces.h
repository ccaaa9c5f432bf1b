// A frame that is too long for its receiver travels in pieces. Each piece is a frame of its own:
//
//   piece head   has the message's number in transaction_id_, and the piece's index in
//                backfill_trans_id_
//   inner head   the head of the whole frame, but its length is that of this head and the share;
//                in network order
//   share        a part of the whole frame's data
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "commlib/comm/frame/app_frame.h"

namespace frame_pieces {

inline constexpr uint32_t kPieceCommand = 300000001;
inline constexpr uint32_t kLastPieceCommand = 300000003;

inline constexpr uint32_t kHeads = 2 * sizeof(Comm_App_Frame);
inline constexpr uint32_t kLongestUncut = 63962;  // peers take no longer frames and pieces
inline constexpr uint32_t kLongestFrame = 10485760;
inline constexpr uint32_t kLongestData = kLongestFrame - sizeof(Comm_App_Frame);

inline bool is_piece(const Comm_App_Frame& frame) {
  return frame.frame_command_ == kPieceCommand || frame.frame_command_ == kLastPieceCommand;
}

// These two functions need a piece that is longer than its two heads. inner_head() returns the head
// in host order.
Comm_App_Frame inner_head(const Comm_App_Frame& piece);
inline std::span<const uint8_t> share(const Comm_App_Frame& piece) {
  return piece.appdata().subspan(sizeof(Comm_App_Frame));
}

// Returns the total length of the pieces that carry `data` bytes, heads included.
constexpr size_t length_in_pieces(size_t data) {
  constexpr size_t kMost = kLongestUncut - kHeads;
  return data + (data + kMost - 1) / kMost * kHeads;
}

// Returns `head` as it is sent: with version 1, and without the sender's address.
Comm_App_Frame outgoing_head(const Comm_App_Frame& head);

// Cutter cuts one message after another into pieces, and numbers the messages from 0.
//
//   cutter.begin(frame, frame.appdata());
//   while (Comm_App_Frame* piece = cutter.next()) send(*piece);
class Cutter {
 public:
  // Begins a message. The data are not copied: they must stay valid until the last piece is made.
  void begin(const Comm_App_Frame& head, std::span<const uint8_t> data);

  // Returns the next piece, with its piece head in host order, or null after the last piece. A
  // piece is valid until the next call.
  Comm_App_Frame* next();

 private:
  Comm_App_Frame head_;
  std::span<const uint8_t> rest_;
  uint32_t messages_ = 0;
  uint32_t index_ = 0;
  std::unique_ptr<Comm_App_Frame> piece_;
};

}  // namespace frame_pieces
