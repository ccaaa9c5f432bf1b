// Comm_App_Frame: the message that the services of the backend exchange. It has a head of 50 bytes,
// and the application's data behind it.
//
//   auto frame = Comm_App_Frame::create(4096);
//   frame->fill_framehead(/*length=*/0, /*option=*/0, kCommand, uin);
//   frame->appdata_encode(4096 - sizeof(Comm_App_Frame), record);  // also sets the length
//
// A frame often lies inside a larger buffer. `frame_len_` counts head and data. All operations
// trust it, so check it first if the frame came from outside. In memory the head is in host order.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <memory>
#include <span>

#include "commlib/comm/frame/app_data.h"
#include "commlib/comm/services_id.h"
#include "commlib/ksb/runtime/result.h"

struct FrameRouteInfo;

class __attribute__((packed)) Comm_App_Frame {
 public:
  // Bits of frame_desc_. Most of them mean something only to the peers that receive the frame.
  enum Option : uint32_t {
    DESC_HIGH_PRIORITY = 0x1,
    DESC_SEND_ERROR = 0x2,
    DESC_SEND_FAIL_RECORD = 0x4,
    DESC_SNDPRC_NOTIFY_APP = 0x8,
    DESC_SNDPRC_CLOSE_PEER = 0x10,
    DESC_APPEND_SESSION_KEY = 0x20,
    DESC_APPEND_LOGIN_IP = 0x40,
    DESC_UDP_FRAME = 0x80,
    DESC_TCP_FRAME = 0x100,
    DESC_NO_SEND_FAIL_MONITOR = 0x200,
    DESC_DYNAMIC_ROUTE_FRAME = 0x400,
    DESC_MULTI_CAST_FRAME = 0x800,
    DESC_MONITOR_TRACK = 0x10000,  // all who encode or decode the frame write it to the log
    DESC_HEAD_WITH_SIGNATURE = 0x20000,
    DESC_SESSION_ENCRYPT = 0x40000,
    DESC_SPECIAL_NO_ENCRYPT = 0x80000,
    DESC_MONITOR_TRACK_SPEC = 0x100000,
    kAccountTail = 0x800000,      // the data ends with an account: see account_tail.h
    DESC_V1_VERSION = 0x1000000,  // the top byte is the version of the head
    DESC_V2_VERSION = 0x2000000,
  };

  // The most data that set_appdata() takes. Long messages between servers travel in pieces: see
  // server/transport/frame_pieces.h.
  static constexpr uint32_t kMaxAppData = 65469;

  uint32_t frame_len_;
  uint32_t frame_desc_;
  uint32_t frame_command_;
  uint32_t frame_uin_;  // number of the player whom the message concerns; chooses the route, too
  ServicesId send_service_;
  ServicesId recv_service_;
  ServicesId proxy_service_;  // relays the frame
  // transaction_id_ is the sender's number for the frame. A reply repeats the number of its request
  // there or, after fill_reply_framehead_swap_trans(), in backfill_trans_id_.
  uint32_t transaction_id_;
  uint32_t backfill_trans_id_;
  uint32_t process_handler_;  // a number that the reply must repeat
  uint32_t send_ip_;          // the sender's IPv4 address

  explicit Comm_App_Frame(uint32_t command = 0, uint32_t length = 50,
                          uint32_t option = DESC_V1_VERSION);
  Comm_App_Frame(uint32_t command, uint32_t length, uint32_t uin, ServicesId sender,
                 ServicesId proxy, uint16_t receiver_type, uint32_t option);
  Comm_App_Frame(uint32_t command, uint32_t length, uint32_t uin, uint16_t sender_type,
                 uint16_t receiver_type, uint32_t option);  // the sender's id is the uin
  Comm_App_Frame(uint32_t command, uint32_t length, uint32_t uin, ServicesId sender,
                 ServicesId receiver, uint32_t option);

  // Returns an empty frame that may grow to `capacity` bytes, its head included.
  static std::unique_ptr<Comm_App_Frame> create(size_t capacity);
  // Returns a frame with a copy of the data. Its frame_len_ counts only the head: the caller must
  // set it.
  static std::unique_ptr<Comm_App_Frame> new_frame_with_data(uint32_t length, const void* data);
  std::unique_ptr<Comm_App_Frame> clone_frame() const;
  static void operator delete(void* frame) { ::operator delete(frame); }

  // Copy the head and the data. The target's block must have room for them.
  void copy_frame_from(const Comm_App_Frame& other) { other.copy_frame_to(*this); }
  void copy_frame_to(Comm_App_Frame& other) const;

  void copy_framehead_to(Comm_App_Frame& other) const { other = *this; }

  // Sets these four fields, and version 1 in the option. All other fields become 0.
  void fill_framehead(uint32_t length, uint32_t option, uint32_t command, uint32_t uin);
  void set_frame_services(ServicesId receiver, ServicesId sender, ServicesId proxy);
  void set_send_service(uint16_t type, uint32_t id) { send_service_.set(type, id); }
  void set_recv_service(uint16_t type, uint32_t id) { recv_service_.set(type, id); }
  void set_proxy_service(uint16_t type, uint32_t id) { proxy_service_.set(type, id); }
  void exchange_rcvsnd_service();

  // Fills the head of a reply. Takes the uin, the three services (with sender and receiver
  // exchanged), both transaction ids and the process handler from the request. The second function
  // also exchanges the two transaction ids. Use it if the reply has to name the request's
  // transaction_id_ as its backfill_trans_id_. Nothing in this project needs it.
  void fill_reply_framehead(const Comm_App_Frame& request);
  void fill_reply_framehead_swap_trans(const Comm_App_Frame& request);

  // Change the head from host order to network order, and back.
  void framehead_hton();
  void framehead_ntoh() { framehead_hton(); }

  std::span<const uint8_t> appdata() const;
  uint8_t* appdata_start() { return reinterpret_cast<uint8_t*>(this) + sizeof(*this); }
  uint8_t* end() { return reinterpret_cast<uint8_t*>(this) + frame_len_; }

  // Copies plain bytes behind the head, and sets the length. Returns 0, or kTooLong if there are
  // more than kMaxAppData bytes. The frame's block must have room for them: appdata_write_buf()
  // checks that.
  int32_t set_appdata(uint32_t length, const void* data);

  // Packs `data` behind the head, and sets the length. `capacity` is the room behind the head. The
  // first `offset` bytes of it are left to the caller. Returns the result of AppData::pack(). After
  // a failure the frame has its old length.
  int32_t appdata_encode(uint32_t capacity, const AppData& data, uint32_t offset = 0,
                         size_t* used = nullptr, uint32_t version = 0);

  // Reads a record or a protobuf message, which begins `offset` bytes behind the head. Returns the
  // result of unpack_app_data().
  template <class Record>
  int32_t appdata_decode(Record& record, uint32_t offset = 0, size_t* used = nullptr) const {
    const size_t head = sizeof(*this) + size_t{offset};
    int32_t result = ksb::kInputShort;
    if (frame_len_ >= head) result = unpack_app_data(record, appdata().subspan(offset), used);
    report_decode(result, record);
    return result;
  }

  // Copies plain bytes behind the head, and sets the length. `capacity` is the room there. Returns
  // 0, kTooLong, or kMissingArgument if `data` is null.
  int32_t appdata_write_buf(uint32_t capacity, const void* data, uint32_t length);

  // Appends the route, which tells the bus daemon where the frame must go. `room` is the size of
  // the frame's block, from the frame's start. Returns 0, why the route can't be packed, or
  // kTooLong if the route fitted but not the length behind it. Don't send a frame after a failure.
  int32_t fill_routeinfo(size_t room, FrameRouteInfo& route);

  // Write the frame as readable text to a stream or, with a label and a level, to the log.
  void dump_framehead_text(std::ostream& out) const;
  void dump_appdata_text(std::ostream& out) const;
  void dump_frame_text(std::ostream& out) const;
  void dump_option_names(std::ostream& out) const;
  void dump_frame_head(const char* label, int level) const;
  void dump_frame_info(const char* label, int level) const;

 private:
  bool is_monitored() const;
  void dump_monitored(const char* binary_label, const char* readable_label,
                      const AppData& data) const;
  void report_decode(int32_t result, const AppData& data) const;
};
static_assert(sizeof(Comm_App_Frame) == 50);
