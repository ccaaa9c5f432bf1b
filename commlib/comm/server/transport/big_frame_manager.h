// Comm_Big_AppFrame_Mgr sends and receives messages of up to 10 MiB. A message that is too long for
// one frame travels in pieces (frame_pieces.h).
//
//   Comm_App_Frame head(kCommand);
//   head.fill_reply_framehead(request);
//   manager.post_msg_to_msgqueue(head, record, bus);
//
//   Comm_App_Frame* whole;
//   if (manager.proc_recv_frame(received, &whole) == 0 && whole) handle(*whole);
//
// Only one thread may use a manager. If the manager receives, that must be the thread that drives
// the process's timer queue: a timer drops messages that stay unfinished.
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

// What accompanies a message to its sink. Both pointers may be null.
struct MessageExtras {
  // Is also appended to the data if the frame's options have kAccountTail.
  const AccountRecord* account = nullptr;
  // Texts for an application's own sink; the bus ignores them. All keys and values together may
  // have 200 bytes.
  const std::map<std::string, std::string>* key_values = nullptr;
};

class FrameSink {
 public:
  // Takes a frame. Returns 0, or a code that tells why the frame was not taken.
  virtual int32_t push_back_sendpipe(const Comm_App_Frame& frame, MessageExtras extras) = 0;

  // Is called before the pieces of a message, which have `length` bytes together. Returns 0, or a
  // code if there is no room for all of them: the first pieces alone would be of no use, and would
  // take the room from the next messages.
  virtual int32_t check_room(const Comm_App_Frame& /*head*/, size_t /*length*/) { return 0; }

 protected:
  ~FrameSink() = default;
};

class Comm_Big_AppFrame_Mgr : public QOL_NON_Copyable {
 public:
  // Sets which types of services understand only an older version of the records. Version 0 stands
  // for the current one.
  void set_proto_versions(const CommonInfo& config);
  uint32_t get_recv_proto_version(ServicesId receiver) const;

  // These push a message into a sink. They return 0, -1 if the data or the key values are too long,
  // or the result of the step that failed: encoding the record, appending the account, or the sink.
  // If the sink refuses a piece, the pieces behind it are not pushed.
  //
  // `head` says where the message goes. Its length is ignored.
  int32_t post_buf_to_msgqueue(const Comm_App_Frame& head, std::span<const uint8_t> data,
                               FrameSink& sink, MessageExtras extras = {});
  int32_t post_msg_to_msgqueue(const Comm_App_Frame& head, const AppData& record, FrameSink& sink,
                               MessageExtras extras = {});

  // Writes a frame to a socket. Returns 0, -1 if the frame is too long, or kSendFailed. Afterwards
  // the frame is the same as before.
  int32_t send_plov_frame_n(Comm_App_Frame& frame, QOL_Tcp_Socket& socket, QOL_Time_Value* timeout);

  // Sets `whole` to the frame itself if the frame is no piece, to the joined message if the frame
  // is its last piece (valid until the next call), and otherwise to null. Returns 0, or -1 for a
  // piece that is refused (see piece_joiner.h).
  int32_t proc_recv_frame(Comm_App_Frame& frame, Comm_App_Frame** whole);
  size_t unfinished_messages() const { return joiner_.unfinished_messages(); }

 private:
  Comm_App_Frame& begin_message(const Comm_App_Frame& head);
  int32_t send_appframe(FrameSink& sink, MessageExtras extras);  // sends `message_`
  int32_t push_pieces(const Comm_App_Frame& head, std::span<const uint8_t> data, FrameSink& sink,
                      MessageExtras extras);

  std::map<uint32_t, uint32_t> proto_versions_;  // by type of service
  std::unique_ptr<Comm_App_Frame> message_;      // messages are built in its kLongestFrame bytes
  frame_pieces::Cutter cutter_;
  PieceJoiner joiner_;
};
