/*
 * Puts a packed account and then its length at the end of a frame, and takes them off again. The
 * length comes last, so the reader starts at the frame's end and counts back to the account. Both
 * functions move this end through frame_len_, which must be in host order.
 */
#include "commlib/comm/frame/account_tail.h"

#include "commlib/comm/result_code.h"
#include "commlib/ksb/runtime/byte_order.h"

namespace {

constexpr uint32_t kLengthBytes = sizeof(uint32_t);

}  // namespace

int32_t append_account_tail(Comm_App_Frame& frame, size_t capacity, const AccountRecord& account) {
  // The four bytes of the length are set aside first: with a capacity of 1000 and a frame of 150
  // bytes, the account may take 846.
  const size_t behind = size_t{frame.frame_len_} + kLengthBytes;
  uint8_t* const tail = frame.end();
  AccountRecord copy = account;  // packing ends its texts in place, and others may read it
  size_t length = 0;
  const int32_t result =
      copy.pack_to_buffer(tail, capacity > behind ? capacity - behind : 0, &length);
  if (result != 0) return result;
  ksb::store_big_endian(tail + length, static_cast<uint32_t>(length));
  frame.frame_len_ += static_cast<uint32_t>(length) + kLengthBytes;
  return 0;
}

int32_t remove_account_tail(Comm_App_Frame& frame, AccountRecord* account,
                            uint32_t* announced_length) {
  const auto data = frame.appdata();
  *announced_length = 0;
  if (data.size() < kLengthBytes) return comm::kAccountLengthInvalid;

  const uint32_t length = ksb::load_big_endian<uint32_t>(data.last(kLengthBytes).data());
  *announced_length = length;
  frame.frame_len_ -= kLengthBytes;
  // `data` still covers the frame as it was, with the length in its last four bytes, although
  // frame_len_ is already smaller.
  if (length > data.size() - kLengthBytes) return comm::kAccountLengthInvalid;

  const int32_t result =
      account->unpack_from_buffer(data.last(length + kLengthBytes).data(), length, nullptr);
  if (result == 0) frame.frame_len_ -= length;
  return result;
}
