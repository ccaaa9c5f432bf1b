// What the framework's operations answer besides 0.
#pragma once

#include <cstdint>

namespace comm {

enum ResultCode : int32_t {
  kSendPipeFull = 5014,
  kBadPipeConfig = 5016,
  kTooLong = 5023,  // data, or a frame
  kNoFileName = 5026,
  kBadFrameLength = 5041,
  kAccountLengthInvalid = 5050,
  kNoIpv4Address = 5091,
  kConnectFailed = 5092,
  kSendFailed = 5093,
  kReceiveFailed = 5094,  // also a time-out, and a reply that is malformed or somebody else's
  kUnexpectedCommand = 5095,
  kPeerClosed = 5154,
  kBadStatFileName = 5166,
  kBadStatFileSize = 5175,
  kMissingArgument = 5176,
  kHostUnknown = 5180,
};

}  // namespace comm
