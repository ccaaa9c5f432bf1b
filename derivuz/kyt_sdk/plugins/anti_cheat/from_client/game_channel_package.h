// Packages of the game's channel on their way from a client to the backend. Most go on as
// they are. Some hide, carry or cut others: these are unwrapped first, each kind in a file of
// its own.
//
// All that stands in a package was written by a player. It's read where it lies, and each
// length is held against the bytes that are there.
#pragma once

#include <cstdint>
#include <span>

#include "commlib/ksb/runtime/buffers.h"
#include "commlib/ksb/runtime/result.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_package.h"

namespace kyt_sdk_impl {

// Packages may lie in each other this deep.
inline constexpr int kMostLevels = 8;

// One package merges at most this many others, and one packet brings no more up, however they lie
// in each other: each becomes a frame that may be many times its size, and takes room from the
// others'.
inline constexpr int kMostMerged = 64;

// Sends the package, or what is in it. `level` is the number of packages around it, and
// `brought_up` that of the packages which the packet has brought up. 0, or the first error; what
// was sent before it stays sent.
int32_t do_proc_game_channel_proto_data(const PacketContext& context,
                                        std::span<const uint8_t> package, int& brought_up,
                                        int level = 0);

// A package that is more than it seems, and its body.
struct SpecialPackage {
  const PacketContext& context;
  GameChannelPkgHead head;
  KsbReadBuf body;
  int& brought_up;
  int level;

  // Goes on with one that was in here.
  int32_t proc_inner(std::span<const uint8_t> package) const {
    return do_proc_game_channel_proto_data(context, package, brought_up, level + 1);
  }

  // Tells the log that the package can't be read, and returns `result`, which says why.
  int32_t refuse(int32_t result) const;
};

int32_t proc_holmire_encrypt_pkg(SpecialPackage& package);
int32_t proc_holmire_merge_pkg(SpecialPackage& package);
int32_t proc_holmire_cstrans_pkg(SpecialPackage& package);
int32_t proc_trans_pc_data(SpecialPackage& package);

// Takes `length` bytes off `body`, at most `most`. 0, or why there are none.
inline int32_t take_bytes(KsbReadBuf& body, size_t length, size_t most,
                          std::span<const uint8_t>* bytes) {
  if (length > most) return ksb::kCountTooLarge;
  if (length > body.rest()) return ksb::kInputShort;
  *bytes = {body.data + body.position, length};
  body.position += length;
  return 0;
}

}  // namespace kyt_sdk_impl
