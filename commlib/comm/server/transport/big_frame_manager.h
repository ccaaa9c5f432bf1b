// Comm_Big_AppFrame_Mgr sends and receives messages of up to 10 MiB, in pieces (frame_pieces.h)
// where one frame does not hold them.
//
//   Comm_App_Frame head(kCommand);
//   head.fill_reply_framehead(request);
//   manager.post_msg_to_msgqueue(head, record, bus);
//
//   Comm_App_Frame* whole;
//   if (manager.proc_recv_frame(received, &whole) == 0 && whole) handle(*whole);
//
// One thread uses it: where it receives, the one that drives the process's timer queue.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/server/transport/frame_pieces.h"
#include "commlib/comm/server/transport/piece_joiner.h"
#include "commlib/qollib/net/tcp_socket.h"

struct AccountRecord;
struct CommonInfo;

// What accompanies a message to its sink. Either may be missing.
struct MessageExtras {
  // Also goes behind the data, when the frame's options announce an account.
  const AccountRecord* account = nullptr;
  // Keys and values may have 200 bytes together.
  const std::map<std::string, std::string>* key_values = nullptr;
};

class FrameSink {
 public:
  // 0, or why the frame was not taken.
  virtual int32_t push_back_sendpipe(const Comm_App_Frame& frame, MessageExtras extras) = 0;

  // Before the pieces of a message, which have `length` bytes together: 0, or why there is no room
  // for all of them. The beginning alone would only take the room from those that come after it.
  virtual int32_t check_room(const Comm_App_Frame& /*head*/, size_t /*length*/) { return 0; }

 protected:
  ~FrameSink() = default;
};

class Comm_Big_AppFrame_Mgr : public QOL_NON_Copyable {
 public:
  // Which types of services understand an older version of the records; 0 is the current one.
  void set_proto_versions(const CommonInfo& config);
  uint32_t get_recv_proto_version(ServicesId receiver) const;

  // These give 0, -1 for data or key values that are too long, or the result of the encode, the
  // account tail or the sink. After a piece that the sink refuses, the rest is not pushed.
  // `head` addresses the message; its length does not matter.
  int32_t post_buf_to_msgqueue(const Comm_App_Frame& head, std::span<const uint8_t> data,
                               FrameSink& sink, MessageExtras extras = {});
  int32_t post_msg_to_msgqueue(const Comm_App_Frame& head, const AppData& record, FrameSink& sink,
                               MessageExtras extras = {});
  // A frame that gets an account needs 108 bytes of room behind it.
  int32_t send_appframe(Comm_App_Frame& frame, FrameSink& sink, MessageExtras extras = {});

  // 0, -1 for a frame that is too long, or kSendFailed. The frame is afterwards what it was before.
  int32_t send_plov_frame_n(Comm_App_Frame& frame, QOL_Tcp_Socket& socket, QOL_Time_Value* timeout);

  // `whole` becomes the frame itself, the message that it completes (good until the next call), or
  // null. 0, or -1 for a piece that is refused: see piece_joiner.h.
  int32_t proc_recv_frame(Comm_App_Frame& frame, Comm_App_Frame** whole);
  size_t unfinished_messages() const { return joiner_.unfinished_messages(); }

 private:
  Comm_App_Frame& begin_message(const Comm_App_Frame& head);
  int32_t push_pieces(const Comm_App_Frame& head, std::span<const uint8_t> data, FrameSink& sink,
                      MessageExtras extras);

  std::map<uint32_t, uint32_t> proto_versions_;  // by type of service
  std::unique_ptr<Comm_App_Frame> message_;      // where the posts build theirs
  frame_pieces::Cutter cutter_;
  PieceJoiner joiner_;
};
