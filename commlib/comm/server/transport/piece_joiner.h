// PieceJoiner collects the pieces of messages, from any number of senders, into whole frames.
//
// The pieces of a message must come in order, each once, and make a frame of at most 10 MiB. After
// a piece that breaks this, the message is refused until its first piece comes again. A message that
// isn't whole ten seconds after its first piece is dropped by a timer on the process's queue, so the
// joiner belongs to the thread that drives that queue.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/timer/timer_queue.h"

class PieceJoiner : public QOL_NON_Copyable {
 public:
  // 0, or -1 for a piece that is refused. `whole` is null until a message's last piece has come;
  // the frame is good until the next call.
  int32_t add_recv_cache(const Comm_App_Frame& piece, Comm_App_Frame** whole);

  size_t unfinished_messages() const { return messages_.size(); }

 private:
  struct RecvMsgKey {
    ServicesId req_service_;
    uint32_t req_seq_id_;
    friend auto operator<=>(const RecvMsgKey&, const RecvMsgKey&) = default;
  };

  // A message in the making, which has a timer for as long as it lives.
  class RecvMsgCache : public QOL_Timer_Handler, QOL_NON_Copyable {
   public:
    RecvMsgCache(PieceJoiner* joiner, RecvMsgKey key);
    ~RecvMsgCache() override;
    int handle_timeout(const QOL_Time_Value& now, const void* argument) override;

    // False when the piece is not the one that is due, or an earlier one was not.
    bool append(const Comm_App_Frame& piece);

    std::vector<uint8_t> frame;  // head and data so far
    uint32_t piece_count = 0;

   private:
    bool is_due(const Comm_App_Frame& piece) const;

    PieceJoiner* const joiner_;
    const RecvMsgKey key_;
    int timer_id_ = QOL_Timer_Queue::kNoTimer;
    bool spoilt_ = false;
  };

  void expire(RecvMsgKey key);

  std::map<RecvMsgKey, RecvMsgCache> messages_;
  std::vector<uint8_t> whole_;  // the last frame delivered; its room serves the next message
};
