// Packages of the game's channel on their way from a client to the backend. Most are sent as they
// are. Four kinds contain other packages or a piece of one. These are unwrapped first, and each
// kind has a file of its own.
//
// A player may have changed every byte of a package. So each length in it is compared with the
// number of bytes that are really there. Only enciphered packages are copied before they are sent.
#pragma once

#include <cstdint>
#include <span>

#include "commlib/ksb/runtime/buffers.h"
#include "commlib/ksb/runtime/result.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_package.h"

namespace kyt_sdk_impl {

// A package can contain one that contains another one, and so on, up to this number of levels.
inline constexpr int kMostLevels = 8;

// At most this many packages of one packet are sent to the backend, on whatever level they are.
// Each of them becomes a frame, which may be many times as long as the package. Without a limit,
// one player could fill the pipe that all players share.
inline constexpr int kMostSent = 64;

// At most this many packages of one packet are unwrapped. Each of them takes time and leaves lines
// in the log, even if there is nothing in it. An honest packet may merge 64 enciphered packages,
// each with a package with an account in it, and a piece in that. A few more may be around them.
inline constexpr int kMostUnwrapped = 3 * kMostSent + kMostLevels;

// The packages of one packet that were handled so far.
struct PackageCounts {
  int sent = 0;
  int unwrapped = 0;
  int module_starts = 0;
};

// Sends the package, or the packages in it. `level` is the number of packages around this one.
// Returns 0 or the first error. Packages that were sent before the error stay sent.
int32_t do_proc_game_channel_proto_data(const PacketContext& context,
                                        std::span<const uint8_t> package, PackageCounts& counts,
                                        int level = 0);

// A package that has to be unwrapped.
struct SpecialPackage {
  const PacketContext& context;
  GameChannelPkgHead head;
  KsbReadBuf body;
  PackageCounts& counts;
  int level;

  // Processes a package that was found in this one.
  int32_t proc_inner(std::span<const uint8_t> package) const {
    return do_proc_game_channel_proto_data(context, package, counts, level + 1);
  }

  // Logs that the package can't be read, and returns `result`, which is the reason.
  int32_t refuse(int32_t result) const;
};

int32_t proc_holmire_encrypt_pkg(SpecialPackage& package);
int32_t proc_holmire_merge_pkg(SpecialPackage& package);
int32_t proc_holmire_cstrans_pkg(SpecialPackage& package);
int32_t proc_trans_pc_data(SpecialPackage& package);

// Takes the next `length` bytes out of `body`. Returns an error if there are fewer, or if `length`
// is above `most`.
inline int32_t take_bytes(KsbReadBuf& body, size_t length, size_t most,
                          std::span<const uint8_t>* bytes) {
  if (length > most) return ksb::kCountTooLarge;
  if (length > body.rest()) return ksb::kInputShort;
  *bytes = {body.data + body.position, length};
  body.position += length;
  return 0;
}

}  // namespace kyt_sdk_impl
