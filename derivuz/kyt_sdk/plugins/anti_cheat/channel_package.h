// The packages of the game's channel, in which the protection module of a client and the backend
// talk to each other: what all that touches one has to know.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "commlib/comm/protocol/account.ksb.h"
#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/ksb/runtime/result.h"
#include "derivuz/kyt_sdk/config/kyt_sdk_conf.ksb.h"
#include "derivuz/kyt_sdk/protocol/heads.ksb.h"

namespace kyt_sdk_impl {

// What packages are, where the library has to know.
enum ChannelCommand : uint32_t {
  kEncryptedPackage = 0x010A0009,
  kMergedPackages = 0x010A001B,
  kTransferredPackage = 0x010A0023,
  kModuleStarted = 0x010A0033,
  kNoticeOfGameServer = 0x010A0050,
  kPcDataPiece = 0x10000000,
};

// What the package is: all that is read of most. -2 for one that is shorter than its head.
inline int32_t read_command(std::span<const uint8_t> package, uint32_t* command) {
  if (package.size() < sizeof(GameChannelPkgHead)) return ksb::kInputShort;
  *command = ksb::load_big_endian<uint32_t>(package.data() + offsetof(GameChannelPkgHead, cmd_));
  return 0;
}

// What holds for a packet on all of its road: whose it is, and the settings that were in force
// when it came.
struct PacketContext {
  const AccountRecord& account;
  const Config& settings;
};

}  // namespace kyt_sdk_impl
