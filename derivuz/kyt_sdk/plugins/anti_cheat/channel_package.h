// The protection module of a player's client and the backend exchange packages through the game's
// channel. This file has what all code that handles such a package needs.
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

// The commands of those packages that the library treats in a special way.
enum ChannelCommand : uint32_t {
  kEncryptedPackage = 0x010A0009,
  kMergedPackages = 0x010A001B,
  kPackageWithAccount = 0x010A0023,
  kModuleStarted = 0x010A0033,
  kNoticeOfGameServer = 0x010A0050,
  kPcDataPiece = 0x10000000,
};

// Reads the package's command. Most packages are passed on with nothing else read. Returns 0, or
// ksb::kInputShort if the package is shorter than its head. A record has no gaps in memory, so the
// size of the head and the place of the command are those in the package, too.
inline int32_t read_command(std::span<const uint8_t> package, uint32_t* command) {
  if (package.size() < sizeof(GameChannelPkgHead)) return ksb::kInputShort;
  *command = ksb::load_big_endian<uint32_t>(package.data() + offsetof(GameChannelPkgHead, cmd_));
  return 0;
}

// What every step on a packet's way needs: the player who has sent it, and the settings that were
// in force when it came.
struct PacketContext {
  const AccountRecord& account;
  const Config& settings;
};

}  // namespace kyt_sdk_impl
