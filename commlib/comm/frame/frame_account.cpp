#include "commlib/comm/frame/frame_account.h"

#include "commlib/comm/frame/account_tail.h"
#include "commlib/comm/result_code.h"
#include "commlib/qollib/log.h"

namespace CommFrameAcountParser {
namespace {

// An account packs to 40 to 104 bytes, and its length takes 4.
constexpr uint32_t kShortestTail = 40 + 4;
constexpr size_t kLongestTail = 104 + 4;

}  // namespace

int32_t pack_account_to_frame(Comm_App_Frame* frame, size_t room, const AccountRecord* account) {
  constexpr char kName[] = "CommFrameAcountParser::pack_account_to_frame";
  if (!frame || !account || !(frame->frame_desc_ & Comm_App_Frame::kAccountTail)) return 0;
  if (frame->frame_len_ + kLongestTail >= room) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][framework][%s] pack account error, frame len:%u",
                    kName, frame->frame_len_);
    return comm::kTooLong;
  }
  const int32_t result = append_account_tail(*frame, room, *account);
  if (result != 0)
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][framework] %s account info pack failed, ret=%d",
                    kName, result);
  return result;
}

int32_t unpack_account_from_frame(Comm_App_Frame* frame, AccountRecord* account) {
  constexpr char kName[] = "CommFrameAcountParser::unpack_account_from_frame";
  if (!frame || !account) return 0;
  if (!(frame->frame_desc_ & Comm_App_Frame::kAccountTail)) return account->construct();
  if (frame->frame_len_ < sizeof(Comm_App_Frame) + kShortestTail) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][framework][%s] unpack account error, frame len:%u",
                    kName, frame->frame_len_);
    return comm::kTooLong;
  }
  uint32_t announced_length = 0;
  const int32_t result = remove_account_tail(*frame, account, &announced_length);
  if (result == comm::kAccountLengthInvalid) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError,
                    "[TAG:][framework][%s] invalid acount info len, account_len:%u frame_length:%u",
                    kName, announced_length, frame->frame_len_);
  } else if (result != 0) {
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:][framework] %s account info unpack failed, ret=%d",
                    kName, result);
  }
  return result;
}

}  // namespace CommFrameAcountParser
