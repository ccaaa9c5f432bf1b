// The results of failed operations, as games, log lines and statistics show them. 0 is success.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

enum ResultCode : int32_t {
  kNoRoomForAccount = 5023,

  // The link to the backend.
  kBackendUnreachable = 5043001,
  kReactorRefused = 5043002,
  kSendError = 5043003,
  kReceiveError = 5043004,
  kPeerClosed = 5043005,
  kSendQueueFull = 5043006,
  kWriteFailed = 5043007,  // and the connection was closed
  kFrameLengthInvalid = 5043008,
  kAppLengthInvalid = 5043009,
  kExtensionInvalid = 5043010,
  kBadArgument = 5043011,
  kEncodeFailed = 5043012,
  kFrameTooShortForAccount = 5043013,
  kAccountInvalid = 5043014,
  kNoPoolBuffer = 5043015,
  kNoConnection = 5043017,
  kNoRemoteAddress = 5043028,  // no earlier address to reconnect to
  kReceivePipeEmpty = 5043037,
  kReceivePipeFull = 5043038,
  kSendPipeFull = 5043039,
  kPipesNotMade = 5043040,
  kReceivedFrameInvalid = 5043045,

  // A question and its answer, on a connection of their own.
  kConnectFailed = 5043018,
  kRequestNotSent = 5043019,
  kRequestPeerClosed = 5043020,
  kReplyHeadFailed = 5043021,
  kReplyLengthInvalid = 5043022,
  kReplyBodyFailed = 5043023,
  kReplyCutShort = 5043024,
  kNoReply = 5043025,
  kUnexpectedReply = 5043026,
  kPeerAddressInvalid = 5043027,

  // Addresses and configuration.
  kNoProxyAddress = 5043030,  // no address of the proxy is known
  kHostNotFound = 5043031,
  kLockFileFailed = 5043047,
  kNoUsableAddress = 5043049,  // see link/address/dns_parser.h

  // Files from a web server or a database.
  kFileNotOpened = 5043042,
  kHttpNotStarted = 5043043,
  kDownloadFailed = 5043044,
  kWriteLockFailed = 5043048,
  kRowDeleted = 50431218,
  kRowChanged = 50431219,
  kFileNotWritten = 50431221,
  kFileNotRenamed = 50431222,

  // The framework and its plugins.
  kNoChannelPlugin = 50431105,
  kChannelPluginFailed = 50431106,
  kInvalidInitArgument = 50431201,
  kPluginInitFailed = 50431202,
  kPluginServerMsgFailed = 50431204,
  kPluginClientMsgFailed = 50431205,
  kPluginNotActive = 50431207,
  kNoPluginForFrame = 50431209,
  kPluginNotRegistered = 50431212,
  kPluginIdInvalid = 50431213,
  kPluginIdRepeated = 50431214,
  kThreadNotStarted = 5043055,
  kNeverInitialised = 50431223,  // not started yet, or released for good
  kNoFrameLeft = 50431310,
  kFetchFailed = 50431313,  // of a frame from the receive pipe

  // Processing modules.
  kModuleMissing = 50431250,
  kModuleRefused = 50431251,
  kModuleNotUnloaded = 50431253,
  kModuleNotLoaded = 50431256,
  kModuleWithoutEntry = 50431257,
  kModuleRefusedConfiguration = 50431258,
  kModuleDataNotSent = 50431260,
};

}  // namespace kyt_sdk_impl
