/*
 * Reads the command of a channel package and either sends the package to the backend or hands it
 * to the handler for its kind. Handlers come back here through SpecialPackage::proc_inner, so a
 * contained package takes the same path one level deeper. One PackageCounts is passed by reference
 * through this recursion, so its limits hold for the packet as a whole, not for a level.
 */
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/game_channel_package.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/integrate_check_tool.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/anti_data_request.h"

namespace kyt_sdk_impl {
namespace {

using ProcSpecial = int32_t (*)(SpecialPackage& package);

// Returns null for a package that is sent to the backend as it is.
ProcSpecial find_special(uint32_t command) {
  switch (command) {
    case kEncryptedPackage:
      return proc_holmire_encrypt_pkg;
    case kMergedPackages:
      return proc_holmire_merge_pkg;
    case kPackageWithAccount:
      return proc_holmire_cstrans_pkg;
    case kPcDataPiece:
      return proc_trans_pc_data;
    default:
      return nullptr;
  }
}

int32_t unwrap(ProcSpecial proc_special, const PacketContext& context,
               std::span<const uint8_t> package, PackageCounts& counts, int level) {
  // The body starts at the front of the package. Unpacking the head moves it forward, so the
  // handler goes on reading right behind the head.
  SpecialPackage special = {context, {}, KsbReadBuf(package.data(), package.size()), counts, level};
  const int32_t result = special.head.unpack(special.body);
  if (result != 0) return special.refuse(result);

  // Each message of the channel must fulfil this before its body is read.
  if (special.head.pkg_len_ > package.size()) return special.refuse(ksb::kInputShort);
  if (special.head.version_ != 1) return special.refuse(ksb::kVersionUnsupported);
  return proc_special(special);
}

}  // namespace

int32_t SpecialPackage::refuse(int32_t result) const {
  if (head.cmd_ == kPcDataPiece) {
    SDK_LOG_PLAYER_LIMITED(kLogError, context.account, "fail to unpack yq channel pkg, ret : %d",
                           result);
  } else {
    SDK_LOG_PLAYER_LIMITED(kLogError, context.account, "unpack game channel pkg fail, ret=%d",
                           result);
  }
  return result;
}

int32_t do_proc_game_channel_proto_data(const PacketContext& context,
                                        std::span<const uint8_t> package, PackageCounts& counts,
                                        int level) {
  const AccountRecord& account = context.account;
  // Levels start at 0, so the deepest package that passes is on level 8, with eight others around
  // it. Checking before anything is read bounds the recursion.
  if (level > kMostLevels) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "too many game channel pkgs in each other");
    return kBadArgument;
  }
  uint32_t command = 0;
  int32_t result = read_command(package, &command);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to unpack game channel pkg head, ret: %d",
                           result);
    return result;
  }
  SDK_LOG_PLAYER(kLogTrace, account, "recv game channel cmd: %u", command);

  const ProcSpecial proc_special = find_special(command);
  // A piece from a PC is in both counts, because its handler unwraps it and then sends the data
  // itself. A merged package with two plain ones in it adds 1 to unwrapped and 2 to sent.
  const bool goes_up = !proc_special || command == kPcDataPiece;
  counts.sent += goes_up;
  counts.unwrapped += proc_special != nullptr;
  // The package is already counted here, so the 65th one to be sent is refused.
  if (counts.sent > kMostSent || counts.unwrapped > kMostUnwrapped) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "too many game channel pkgs in one packet");
    return kBadArgument;
  }
  if (!proc_special) {
    SDK_LOG_PLAYER(kLogDebug, account, "no need hack the msg, cmd: %u", command);
    KytSdkIntegrateCheckTool::dump_mobile_client_echo_report_if_need(context, package);
    // A plain package has no transfer head yet, unlike the data of a piece, which go with
    // kPresent.
    return send_channel_data_to_server(account, package, TransferHead::kAdd);
  }
  result = unwrap(proc_special, context, package, counts, level);
  SDK_LOG_PLAYER(kLogTrace, account, "proc holmire pkg, ret=%d", result);
  return result;
}

}  // namespace kyt_sdk_impl
