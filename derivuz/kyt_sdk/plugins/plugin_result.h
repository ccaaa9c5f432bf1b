// What the plugins answer besides 0 and the core's own codes (base/result_code.h).
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

enum PluginResult : int32_t {
  kPluginNotInited = -1,

  // Packages that a player's protection module hides.
  kCipherUnknown = 50431002,
  kPacketKeyUnknown = 50431003,
  kChecksumWrong = 50431004,

  // The channel to the game's clients.
  kNoChannelMessage = 50431301,
  kGameRefusedData = 50431318,  // or gave no callback
  kChannelMessageUnknown = 50431319,

  // Users and punishments.
  kUserCommandUnknown = 50431001,
  kNoUserMessage = 50431501,
  kGameFailedNotice = 50431502,
  kUserMessageUnknown = 50431503,
  kUserMessageNotSent = 50431504,
  kNoGameCallback = 50431507,

  // Client packets, and data for clients.
  kBodyInvalid = 50431211,
  kNoDataForClient = 50431601,
  kClientNotReached = 50431604,
  kClientPacketUnknown = 50431617,

  // What modules do.
  kPbcNotInited = -7,
  kNoLightFeature = 50431901,
};

}  // namespace kyt_sdk_impl
