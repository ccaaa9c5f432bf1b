/*
 * Builds, copies and readdresses frames. The data lie directly behind the head in the same block,
 * so the functions find them by address from `this` and rely on frame_len_ for their end. The
 * block's size is stored nowhere: the caller has to know it. For a reply, call fill_framehead()
 * before fill_reply_framehead(), because the former resets the services and numbers that the
 * latter takes from the request.
 */
#include "commlib/comm/frame/app_frame.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <utility>

#include "commlib/comm/result_code.h"
#include "commlib/ksb/runtime/byte_order.h"

Comm_App_Frame::Comm_App_Frame(uint32_t command, uint32_t length, uint32_t option)
    : frame_len_(length),
      frame_desc_(option),
      frame_command_(command),
      frame_uin_(0),
      transaction_id_(0),
      backfill_trans_id_(0),
      process_handler_(0),
      send_ip_(0) {}

Comm_App_Frame::Comm_App_Frame(uint32_t command, uint32_t length, uint32_t uin, ServicesId sender,
                               ServicesId proxy, uint16_t receiver_type, uint32_t option)
    : Comm_App_Frame(command, length, uin, sender, ServicesId(receiver_type, 0), option) {
  proxy_service_ = proxy;
}

Comm_App_Frame::Comm_App_Frame(uint32_t command, uint32_t length, uint32_t uin,
                               uint16_t sender_type, uint16_t receiver_type, uint32_t option)
    : Comm_App_Frame(command, length, uin, ServicesId(sender_type, uin),
                     ServicesId(receiver_type, 0), option) {}

Comm_App_Frame::Comm_App_Frame(uint32_t command, uint32_t length, uint32_t uin, ServicesId sender,
                               ServicesId receiver, uint32_t option)
    : Comm_App_Frame(command, length, option) {
  frame_uin_ = uin;
  send_service_ = sender;
  recv_service_ = receiver;
}

std::unique_ptr<Comm_App_Frame> Comm_App_Frame::create(size_t capacity) {
  // The constructor writes a whole head, so even a smaller capacity gets 50 bytes. The class has
  // its own operator delete, which frees the block without a size, as 50 would be wrong for a
  // larger one.
  void* block = ::operator new(std::max(capacity, sizeof(Comm_App_Frame)));
  return std::unique_ptr<Comm_App_Frame>(new (block) Comm_App_Frame());
}

std::unique_ptr<Comm_App_Frame> Comm_App_Frame::new_frame_with_data(uint32_t length,
                                                                    const void* data) {
  auto frame = create(sizeof(Comm_App_Frame) + size_t{length});
  if (length > 0) memcpy(frame->appdata_start(), data, length);
  return frame;
}

std::unique_ptr<Comm_App_Frame> Comm_App_Frame::clone_frame() const {
  // The clone's block ends where its data end, so nothing can be appended to it.
  auto frame = create(frame_len_);
  copy_frame_to(*frame);
  return frame;
}

void Comm_App_Frame::copy_frame_to(Comm_App_Frame& other) const {
  // memcpy() forbids overlapping blocks, so a copy onto itself is skipped.
  if (&other != this) memcpy(static_cast<void*>(&other), this, frame_len_);
}

// Version 1 replaces the option's top byte: 0x02800001 becomes 0x01800001, which keeps
// kAccountTail. The data behind the head stay as they are.
void Comm_App_Frame::fill_framehead(uint32_t length, uint32_t option, uint32_t command,
                                    uint32_t uin) {
  *this = Comm_App_Frame(command, length, (option & 0x00FFFFFF) | DESC_V1_VERSION);
  frame_uin_ = uin;
}

void Comm_App_Frame::set_frame_services(ServicesId receiver, ServicesId sender, ServicesId proxy) {
  recv_service_ = receiver;
  send_service_ = sender;
  proxy_service_ = proxy;
}

void Comm_App_Frame::exchange_rcvsnd_service() { std::swap(send_service_, recv_service_); }

void Comm_App_Frame::fill_reply_framehead(const Comm_App_Frame& request) {
  set_frame_services(request.send_service_, request.recv_service_, request.proxy_service_);
  frame_uin_ = request.frame_uin_;
  transaction_id_ = request.transaction_id_;
  backfill_trans_id_ = request.backfill_trans_id_;
  process_handler_ = request.process_handler_;
}

// Ids 7 and 9 become 9 and 7. `request` must be another frame, or the first assignment would
// overwrite the number that the second one reads.
void Comm_App_Frame::fill_reply_framehead_swap_trans(const Comm_App_Frame& request) {
  fill_reply_framehead(request);
  transaction_id_ = request.backfill_trans_id_;
  backfill_trans_id_ = request.transaction_id_;
}

// Swapping the bytes twice restores them, so this serves both directions. While the head is in
// network order, frame_len_ is no usable length, so don't call end(), appdata() or the copying
// functions.
void Comm_App_Frame::framehead_hton() {
  frame_len_ = ksb::big_endian(frame_len_);
  frame_desc_ = ksb::big_endian(frame_desc_);
  frame_command_ = ksb::big_endian(frame_command_);
  frame_uin_ = ksb::big_endian(frame_uin_);
  send_service_ = send_service_.in_network_order();
  recv_service_ = recv_service_.in_network_order();
  proxy_service_ = proxy_service_.in_network_order();
  transaction_id_ = ksb::big_endian(transaction_id_);
  backfill_trans_id_ = ksb::big_endian(backfill_trans_id_);
  process_handler_ = ksb::big_endian(process_handler_);
  send_ip_ = ksb::big_endian(send_ip_);
}

std::span<const uint8_t> Comm_App_Frame::appdata() const {
  const auto* begin = reinterpret_cast<const uint8_t*>(this) + sizeof(*this);
  // A frame_len_ below 50 counts as 50, so the data are empty and the subtraction can't wrap.
  return {begin, std::max<size_t>(frame_len_, sizeof(*this)) - sizeof(*this)};
}

int32_t Comm_App_Frame::set_appdata(uint32_t length, const void* data) {
  // Checked before anything is written, so a refused call leaves the frame unchanged.
  if (length > kMaxAppData) return comm::kTooLong;
  if (length > 0) memcpy(appdata_start(), data, length);
  frame_len_ = sizeof(*this) + length;
  return 0;
}
