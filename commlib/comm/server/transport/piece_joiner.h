// PieceJoiner joins the pieces of messages, which come from any number of senders, into whole
// frames.
//
// The pieces of a message must come in order, each once, and make a frame of at most 10 MiB. After
// a wrong piece, the whole message is refused until its first piece comes again. A message that
// isn't whole ten seconds after its first piece is dropped by a timer on the process's queue, so
// the joiner belongs to the thread that drives that queue.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/timer/timer_queue.h"

class PieceJoiner : public QOL_NON_Copyable {
 public:
  // Takes a piece. Returns 0, or -1 if the piece is refused. Sets `whole` to the joined frame if
  // this was the last piece of its message (valid until the next call), and otherwise to null.
  int32_t add_recv_cache(const Comm_App_Frame& piece, Comm_App_Frame** whole);

  size_t unfinished_messages() const { return messages_.size(); }

 private:
  struct RecvMsgKey {
    ServicesId req_service_;
    uint32_t req_seq_id_;
    friend auto operator<=>(const RecvMsgKey&, const RecvMsgKey&) = default;
  };

  // A message of which some pieces have come. Its timer runs as long as the object lives.
  class RecvMsgCache : public QOL_Timer_Handler, QOL_NON_Copyable {
   public:
    RecvMsgCache(PieceJoiner* joiner, RecvMsgKey key);
    ~RecvMsgCache() override;
    int handle_timeout(const QOL_Time_Value& now, const void* argument) override;

    // Appends a piece. Returns false if it is not the next one, or if an earlier piece was wrong.
    bool append(const Comm_App_Frame& piece);

    std::vector<uint8_t> frame;  // the head, and the data that have come
    uint32_t piece_count = 0;

   private:
    bool is_next(const Comm_App_Frame& piece) const;

    PieceJoiner* const joiner_;
    const RecvMsgKey key_;
    int timer_id_ = QOL_Timer_Queue::kNoTimer;
    bool spoilt_ = false;
  };

  void expire(RecvMsgKey key);

  std::map<RecvMsgKey, RecvMsgCache> messages_;
  std::vector<uint8_t> whole_;  // the last joined frame; the next message reuses its memory
};
