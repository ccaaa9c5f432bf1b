// What the framework's operations return when they fail.
#pragma once

#include <cstdint>

namespace comm {

enum ResultCode : int32_t {
  kSendPipeFull = 5014,
  kBadPipeConfig = 5016,
  kTooLong = 5023,  // data or a frame, but also a frame that is too short for an account
  kNoFileName = 5026,
  kBadFrameLength = 5041,
  kPidFileFailed = 5047,
  kAccountLengthInvalid = 5050,
  kNoIpv4Address = 5091,
  kConnectFailed = 5092,
  kSendFailed = 5093,
  kReceiveFailed = 5094,  // also after a time-out, and for a reply that is malformed or not for us
  kUnexpectedCommand = 5095,
  kPeerClosed = 5154,
  kBusConfigNotLoaded = 5155,
  kFrameworkConfigNotLoaded = 5156,
  kServiceTableFailed = 5157,
  kServiceIdRefused = 5160,  // also when the list of deployments is refused
  kAddressRefused = 5161,
  kConfigFileFailed = 5162,
  kNoSlave = 5163,  // no configuration server looks after the service
  kNoServiceType = 5165,
  kBadStatFileName = 5166,
  kBadStatFileSize = 5175,
  kMissingArgument = 5176,
  kServiceUnknown = 5177,
  kReplyAboutAnother = 5178,  // the reply is about something else than the request
  kHostUnknown = 5180,
  kServiceInfoRefused = 5183,
  kMasterUnreachable = 5184,
  kNoConfigServer = 5185,
  kDeploymentNotSaved = 5186,
  kUnknownArgument = 290010018,  // also a number that doesn't fit its option
};

}  // namespace comm
