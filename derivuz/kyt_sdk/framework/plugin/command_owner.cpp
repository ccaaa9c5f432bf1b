#include "derivuz/kyt_sdk/framework/plugin/command_owner.h"

#include <span>

#include "commlib/ksb/runtime/byte_order.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

constexpr int32_t number(KytSdkPluginId id) { return static_cast<int32_t>(id); }

// Anti-cheat data tells which business it is for: see SendToSdkHead::to_busi_id_. The businesses 1
// and 10 are players' clients.
int32_t get_plugin_id_from_anti_busi_id(std::span<const uint8_t> body) {
  constexpr size_t kBusinessOffset = 8;
  if (body.size() < kBusinessOffset + sizeof(uint16_t)) {
    SDK_LOG_LIMITED(kLogError, "no busi id in %zu bytes", body.size());
    return kNoPlugin;
  }
  const auto business = ksb::load_big_endian<uint16_t>(body.data() + kBusinessOffset);
  if (business == 1 || business == 10) return number(KytSdkPluginId::kProtoProc);

  SDK_LOG_LIMITED(kLogError, "invalid busi id %u", business);
  count(KytSdkStatId::kUnknownAntiBusiness, business);
  return kNoPlugin;
}

}  // namespace

int32_t get_plugin_id(const Comm_App_Frame& frame) {
  switch (frame.frame_command_) {
    case commands::kDataForClient:
    case commands::kMoreDataForClient:
      return get_plugin_id_from_anti_busi_id(frame.appdata());
    case commands::kPunishClient:
      return number(KytSdkPluginId::kUserControl);
    case commands::kSafeModeStatus:
    case commands::kSafeModePageReply:
    case commands::kSafeModeResult:
      return number(KytSdkPluginId::kSafeMode);
    case commands::kForTextModule:
    case commands::kMultiTextReply:
    case commands::kTextReply:
    case commands::kMoreForTextModule:
      return number(KytSdkPluginId::kUserInputCheck);
    case commands::kVerifyResult:
    case commands::kManageUrlReply:
    case commands::kVerifyMethodsReply:
      return number(KytSdkPluginId::kSecoptVerify);
    case commands::kDataQueryReply:
      return number(KytSdkPluginId::kDataQuery);
    case commands::kProfileReply:
      return number(KytSdkPluginId::kUserProfile);
    case commands::kPictureReply:
      return number(KytSdkPluginId::kPictureCheck);
    default:
      SDK_LOG_LIMITED(kLogError, "invalid cmd %u", frame.frame_command_);
      return kNoPlugin;
  }
}

}  // namespace kyt_sdk_impl
