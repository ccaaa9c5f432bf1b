// The callbacks in this file run on the thread that drives proc. The plugins are activated only
// after the game's busi object and the cache of players are in place, so callbacks always find
// both. The cache is never destroyed. The busi object may be replaced by another Initialize() while
// a callback still uses it, so the game has to keep each busi object until the release.
#include "derivuz/kyt_sdk/interface/object/busi_object.h"

#include <atomic>
#include <mutex>
#include <optional>
#include <string>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/proc/proc_loop.h"
#include "derivuz/kyt_sdk/interface/anti_cheat/game_channel.h"
#include "derivuz/kyt_sdk/interface/anti_cheat/players.h"
#include "derivuz/kyt_sdk/interface/anti_cheat/punishment.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/features/reports/data_transfer.h"
#include "derivuz/kyt_sdk/interface/object/dp_proto_adapter.h"

namespace kyt_sdk_impl {
namespace {

using KytSdkDpProtoAdapter::Packet;

constexpr int32_t kNoCache = 2;
constexpr int32_t kBadDpHead = 2;
constexpr int32_t kNotPunished = 1;

std::atomic<IAntibotBusi*> busi_object{nullptr};
std::atomic<AntibotUserStatusMgr*> users{nullptr};

std::optional<Packet> without_dp_head(const AccountRecord& account, Packet packet) {
  bool has_head = false;
  if (KytSdkDpProtoAdapter::is_need_cut_dp_head(account, packet, &has_head) != 0)
    return std::nullopt;
  if (!has_head) return packet;
  const auto payload = KytSdkDpProtoAdapter::cut_dp_pkg_head(packet);
  if (!payload) SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to cut dp head");
  return payload;
}

int32_t kyt_sdk_send_data_to_client_callback(const KytSdkAntiSendDataInfo* packet) {
  const AccountRecord account = KytSdkAccountAdapter::from_public(packet->account);
  uint32_t uin = 0;
  if (KytSdkAccountAdapter::get_jw_uin(account, &uin) != 0) return kInvalidCall;
  const auto data = without_dp_head(account, {packet->anti_data, packet->anti_data_len});
  if (!data) return kBadDpHead;

  const uint32_t game_id = KytSdkFramework::get_game_id();  // also the log's channel_id
  const uint32_t user_id = user_status()->user_id_of(uin);
  const auto length = static_cast<uint16_t>(data->size());
  const int32_t result = busi_object.load()->SendToClient(
      0, game_id, account.world_id_, user_id, reinterpret_cast<const char*>(data->data()), length);
  if (result < 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "fail to send buffer to client, ret=%d, uin=%u|%u, game_id=%u, "
                           "buf_size=%u, channel_id=%u",
                           result, uin, user_id, game_id, length, game_id);
    return kCallFailed;
  }
  SDK_LOG_PLAYER(kLogDebug, account,
                 "send buffer to client, uin=%u|%u, len=%d, , channel_id=%u, ret=%d", uin, user_id,
                 length, game_id, result);
  return 0;
}

int32_t kyt_sdk_punish_user_callback(const KytSdkPunishInfo* order) {
  const AccountRecord account = KytSdkAccountAdapter::from_public(order->account);
  uint32_t uin = 0;
  if (KytSdkAccountAdapter::get_jw_uin(account, &uin) != 0) return kInvalidCall;
  // The order's text may lack a NUL, which the game needs.
  const std::string reason(order->punish_reason, order->punish_reason_len);
  SDK_LOG_PLAYER(kLogDebug, account, "time: %u, mode: %d, reason: %s", order->punish_time,
                 order->punish_mode, reason.c_str());

  const AntibotPunishInfo info = {.game_id = KytSdkFramework::get_game_id(),
                                  .punish_time = order->punish_time,
                                  .reserved = {},
                                  .punish_info_len = order->punish_info_len,
                                  .punish_info = order->punish_info};
  const uint32_t user_id = user_status()->user_id_of(uin);
  SDK_LOG_PLAYER(kLogDebug, account, "uin: %u, trans_uin: %u, punish_info_len_: %u", uin, user_id,
                 info.punish_info_len);
  const int32_t result =
      busi_object.load()->PunishUser(info.game_id, account.world_id_, user_id, order->punish_mode,
                                     &info, reason.empty() ? nullptr : reason.c_str());
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to punish user, ret=%d", result);
  return kNotPunished;
}

// Every pass of the proc loop calls this function.
void check_antibot_user_status() {
  constexpr int32_t kSecondsBetweenLines = 300;
  static int32_t next_line = 0;
  user_status()->expire();
  const int32_t now = QOL_OS::get_uptime().seconds();
  if (now < next_line) return;
  next_line = now + kSecondsBetweenLines;
  // This is no error. But at the default log level, the log has no lower lines.
  SDK_LOG(kLogError, "notice, antibot user cache size: %zu", user_status()->size());
}

bool make_user_status() {
  static std::mutex mutex;
  const std::lock_guard guard(mutex);
  if (!users) users = AntibotUserStatusMgr::make().release();
  if (users) KytSdkFramework::set_user_status_check(check_antibot_user_status);
  return users;
}

}  // namespace

void set_busi_object(IAntibotBusi* busi) { busi_object = busi; }

AntibotUserStatusMgr* user_status() { return users; }

int32_t InitializeCommon() {
  if (!make_user_status()) {
    SDK_LOG(kLogError, "fail to init user status cache, ret: %d", -1);
    return kNoCache;
  }
  static constexpr KytSdkPunishInitInfo kPunishments = {kyt_sdk_punish_user_callback};
  constexpr struct {
    const char* plugin;
    int32_t (*init)();
  } kFeatures[] = {
      {"gs and proto_proc",
       [] { return kyt_sdk_gs_channel_init(kyt_sdk_send_data_to_client_callback); }},
      {"osa", kyt_sdk_osa_init},
      {"punish", [] { return kyt_sdk_punish_init(&kPunishments); }},
      {"data_trans", kyt_sdk_data_trans_plugin_init},
  };
  for (const auto& feature : kFeatures) {
    const int32_t result = feature.init();
    if (result == 0) continue;
    SDK_LOG(kLogError, "fail to init %s plugin, ret: %d", feature.plugin, result);
    return result;
  }
  return 0;
}

}  // namespace kyt_sdk_impl
