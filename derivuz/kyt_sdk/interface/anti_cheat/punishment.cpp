#include "derivuz/kyt_sdk/interface/anti_cheat/punishment.h"

#include <atomic>
#include <cstring>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/feature_activation.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/user_control_plugin.h"

namespace kyt_sdk_impl {
namespace {

// The game gets the lower 16 bits of the backend's punish mode. If the backend has put a 2 into the
// upper 16 bits, the log says that the mode is exact. The library makes no other use of that.
constexpr uint32_t kModeBits = 16;
constexpr uint32_t kExact = 2;

// In this mode, the punish info has to be a uint32_t: the level of the punishment.
constexpr uint32_t kSanctionMode = 21;
constexpr uint32_t kHighestLevel = 100;

// Set right before the plugin is activated, and never changed afterwards.
std::atomic<int32_t (*)(const KytSdkPunishInfo*)> punish_user{nullptr};

bool check_punish_info(const PunishNotice& notice, uint32_t punish_mode) {
  if (punish_mode != kSanctionMode) return true;
  uint32_t level = 0;
  if (notice.punish_info_len != sizeof(level) || !notice.punish_info) {
    SDK_LOG_PLAYER_LIMITED(kLogError, notice.account, "invalid punish info, len=%d, addr=%p",
                           notice.punish_info_len, static_cast<const void*>(notice.punish_info));
    return false;
  }
  memcpy(&level, notice.punish_info, sizeof(level));
  if (level > kHighestLevel) {
    SDK_LOG_PLAYER_LIMITED(kLogError, notice.account, "invalid sanction level %d", level);
    return false;
  }
  SDK_LOG_PLAYER(kLogDebug, notice.account, "sanction level %d", level);
  return true;
}

int32_t punish(const PunishNotice& notice) {
  const AccountRecord& account = notice.account;
  const uint32_t punish_mode = notice.punish_mode & ((1u << kModeBits) - 1);
  SDK_LOG_PLAYER(kLogDebug, account, "exact_punish_mode = %d",
                 (notice.punish_mode >> kModeBits) == kExact);
  if (!check_punish_info(notice, punish_mode)) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "punish info invalid, punish_mode = %d, punish_time = %d, "
                           "punish_reason_len = %u, punish_info_len = %u",
                           punish_mode, notice.punish_time, notice.punish_reason_len,
                           notice.punish_info_len);
    return kInvalidCall;
  }
  const KytSdkPunishInfo order = {
      .account = KytSdkAccountAdapter::to_public(account),
      .punish_mode = punish_mode,
      .punish_time = notice.punish_time,
      .punish_reason_len = static_cast<uint16_t>(notice.punish_reason_len),
      .punish_reason = reinterpret_cast<const char*>(notice.punish_reason),
      .punish_info_len = static_cast<uint16_t>(notice.punish_info_len),
      .punish_info = notice.punish_info,
  };
  SDK_LOG_PLAYER(kLogDebug, account,
                 "punish_mode = %d, punish_time = %d, punish_reason = %.*s, "
                 "punish_reason_len = %d, punish_info_len = %d",
                 punish_mode, notice.punish_time, order.punish_reason_len, order.punish_reason,
                 notice.punish_reason_len, notice.punish_info_len);
  const int32_t result = call_game(punish_user.load(), &order);
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "g_punish_init_info_.punish_user_ call failed, ret: %d", result);
  return kCallFailed;
}

int32_t user_control_callback(void* record) {
  const auto& notice = *static_cast<const UserNotice*>(record);
  SDK_LOG(kLogDebug, "recv cmd %u", notice.type);
  if (notice.type == UserNotice::kPunish) return punish(static_cast<const PunishNotice&>(notice));
  SDK_LOG_LIMITED(kLogError, "unknown pkg->head_.msg_id_: %d", notice.type);
  return kNoGameFunction;
}

}  // namespace

int32_t kyt_sdk_punish_init(const KytSdkPunishInitInfo* callbacks) {
  if (!callbacks || !callbacks->punish_user_) {
    SDK_LOG_LIMITED(kLogError, "invalid param, init_data addr: %p",
                    static_cast<const void*>(callbacks));
    return kInvalidCall;
  }
  static FeatureActivation activation;
  const int32_t result =
      activation.activate({{KytSdkPluginId::kUserControl, user_control_callback}},
                          [&] { punish_user = callbacks->punish_user_; });
  if (result == 0)
    SDK_LOG(kLogInfo, "init success, punish_user_=%p", reinterpret_cast<void*>(punish_user.load()));
  return result;
}

}  // namespace kyt_sdk_impl

int32_t kyt_sdk_init_punish_inf(const KytSdkPunishInitInfo* callbacks) {
  using namespace kyt_sdk_impl;
  return at_edge([&]() -> int32_t {
    // kyt_sdk_punish_init() checks the same. But here, the line in the log names the export.
    if (!callbacks || !callbacks->punish_user_) {
      SDK_LOG_LIMITED(kLogError, "punish init: invalid args");
      return kInvalidCall;
    }
    const int32_t result = kyt_sdk_punish_init(callbacks);
    if (result != 0) SDK_LOG_LIMITED(kLogError, "punish init fail, ret=%d", result);
    return result;
  });
}
