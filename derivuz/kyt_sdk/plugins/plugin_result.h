// The result codes of the plugins. Codes that the rest of the library returns, too, stand in
// base/result_code.h.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

enum PluginResult : int32_t {
  kPluginNotInited = -1,

  // For a frame from the backend.
  kCommandUnknown = 50431001,
  kBodyInvalid = 50431211,

  // For enciphered packages of a player's protection module.
  kCipherUnknown = 50431002,
  kPacketKeyUnknown = 50431003,
  kChecksumWrong = 50431004,

  // The channel to the game's clients.
  kNoChannelMessage = 50431301,
  kGameRefusedData = 50431318,  // also if the game has given no callback
  kChannelMessageUnknown = 50431319,

  // Users and punishments.
  kNoUserMessage = 50431501,
  kGameFailedNotice = 50431502,
  kUserMessageUnknown = 50431503,
  kUserMessageNotSent = 50431504,
  kNoGameCallback = 50431507,

  // Client packets, and data for clients.
  kClientNotReached = 50431604,
  kClientPacketUnknown = 50431617,

  // Data queries.
  kNoQuery = 50431701,
  kQueryNotSent = 50431703,
  kQueryFrameTooBig = 50431705,
  kNoQueryCallback = 50431706,

  // Data for a business service.
  kNoForwardData = 50431801,
  kForwardNotInited = 50431802,
  kForwardTypeUnknown = 50431803,
  kForwardNotSent = 50431804,
  kForwardFrameTooBig = 50431806,
  kForwardDataTooLong = 50431808,

  // The event log.
  kEventLogNotInited = 50432001,
  kNoEvent = 50432002,
  kEventNotSent = 50432003,

  // Direct transfer.
  kTransferNotInited = 50432101,
  kTransferInvalid = 50432102,
  kTransferHeadNotPacked = 50432103,
  kTransferTooLong = 50432104,
  kTransferNotSent = 50432105,

  // Game sessions, safe mode and sensitive operations. Two different failures have the number
  // 50432605, and games know both by it.
  kSecurityNotInited = 50432601,
  kNoSecurityMessage = 50432602,
  kSensitiveAnswerInvalid = 50432604,
  kNoSensitiveCallback = 50432605,
  kSafeModeNoticeInvalid = 50432605,
  kNoSafeModeCallback = 50432606,

  // Tickets.
  kTicketsNotInited = 50432701,
  kNoTicketRequest = 50432702,
  kTicketNotSent = 50432703,
  kTicketNotGenerated = 50432704,
  kTicketNotPacked = 50432705,
  kTicketNotEncoded = 50432706,
  kPublicKeyUnreadable = 50432707,
  kPublicKeyWithoutBuffer = 50432708,
  kPublicKeyWithoutContext = 50432709,
  kPublicKeyCannotEncrypt = 50432710,
  kPublicKeyWithoutPadding = 50432711,

  // Features that a module carries out.
  kPbcNotInited = -7,
  kNoLightFeature = 50431901,
};

}  // namespace kyt_sdk_impl
