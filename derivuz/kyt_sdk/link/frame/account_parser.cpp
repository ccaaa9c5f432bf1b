#include "derivuz/kyt_sdk/link/frame/account_parser.h"

#include "commlib/comm/frame/account_tail.h"
#include "commlib/comm/result_code.h"
#include "commlib/ksb/runtime/result.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"

namespace kyt_sdk_impl::KytSdkFrameAcountParser {
namespace {

// Every frame with an account tail is longer: its head has 50 bytes, and the tail at least 44.
constexpr uint32_t kShortestFrame = 93;

}  // namespace

int32_t pack_account_to_frame(Comm_App_Frame& frame, size_t room, const AccountRecord* account) {
  if (!account || !(frame.frame_desc_ & Comm_App_Frame::kAccountTail)) return 0;
  if (room < frame.frame_len_) {
    SDK_LOG_LIMITED(kLogError, "invalid frame len: %u|%zu", frame.frame_len_, room);
    return kAppLengthInvalid;
  }
  const int32_t result = append_account_tail(frame, room, *account);
  if (result == ksb::kOutputFull) {
    SDK_LOG_LIMITED(kLogError, "left buf is too short, frame len: %u|%zu", frame.frame_len_, room);
    return kNoRoomForAccount;
  }
  if (result != 0) SDK_LOG_LIMITED(kLogError, "fail to pack account info, ret=%d", result);
  return result;
}

int32_t unpack_account_from_frame(Comm_App_Frame& frame, AccountRecord* account) {
  if (!account) return kBadArgument;
  if (frame.frame_len_ < kShortestFrame) {
    SDK_LOG_LIMITED(kLogError, "unpack account error, frame len: %u", frame.frame_len_);
    return kFrameTooShortForAccount;
  }
  uint32_t announced_length = 0;
  const int32_t result = remove_account_tail(frame, account, &announced_length);
  if (result == 0) return 0;
  if (result == comm::kAccountLengthInvalid) {
    SDK_LOG_LIMITED(kLogError, "recv invalid account len(%u), frame len: %u", announced_length,
                    frame.frame_len_);
    return kBadArgument;
  }
  SDK_LOG_LIMITED(kLogError, "account info unpack fail, account_len: %u, ret: %d", announced_length,
                  result);
  return kAccountInvalid;
}

}  // namespace kyt_sdk_impl::KytSdkFrameAcountParser
