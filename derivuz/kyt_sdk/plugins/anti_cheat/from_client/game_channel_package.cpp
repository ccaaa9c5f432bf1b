#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/game_channel_package.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/integrate_check_tool.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/anti_data_request.h"

namespace kyt_sdk_impl {
namespace {

using ProcSpecial = int32_t (*)(SpecialPackage& package);

// Null for a package that goes on as it is.
ProcSpecial find_special(uint32_t command) {
  switch (command) {
    case kEncryptedPackage:
      return proc_holmire_encrypt_pkg;
    case kMergedPackages:
      return proc_holmire_merge_pkg;
    case kTransferredPackage:
      return proc_holmire_cstrans_pkg;
    case kPcDataPiece:
      return proc_trans_pc_data;
    default:
      return nullptr;
  }
}

int32_t unwrap(ProcSpecial proc_special, const PacketContext& context,
               std::span<const uint8_t> package, int level) {
  GameChannelPkgHead head;
  KsbReadBuf body(package.data(), package.size());
  const int32_t result = head.unpack(body);
  if (result != 0) return result;

  // What every message of the channel must hold to before its body is read.
  if (head.pkg_len_ > package.size()) return ksb::kInputShort;
  if (head.version_ != 1) return ksb::kVersionUnsupported;

  SpecialPackage special = {context, head, body, level};
  return proc_special(special);
}

}  // namespace

int32_t do_proc_game_channel_proto_data(const PacketContext& context,
                                        std::span<const uint8_t> package, int level) {
  const AccountRecord& account = context.account;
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
  if (!proc_special) {
    KytSdkIntegrateCheckTool::dump_mobile_client_echo_report_if_need(context, package);
    return send_channel_data_to_server(account, package, TransferHead::kAdd);
  }
  result = unwrap(proc_special, context, package, level);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "proc game channel pkg fail, cmd=%u, ret=%d",
                           command, result);
  }
  return result;
}

}  // namespace kyt_sdk_impl
