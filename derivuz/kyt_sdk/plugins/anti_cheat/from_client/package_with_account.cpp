// A package that carries another one, together with the account that the client believes it has.
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/from_client/game_channel_package.h"
#include "derivuz/kyt_sdk/protocol/channel/client_packages.ksb.h"

namespace kyt_sdk_impl {
namespace {

// Logs where the client's account differs from the one that the game has given us. Such a line
// helps to find a game server that passes wrong accounts. The package is passed on all the same. In
// these packages, the client writes its platform into service_id_.
void check_mbgame_account_info(const SpecialPackage& package, const ChannelTransDataHead& body) {
  const AccountRecord& account = package.context.account;
  const GameChannelPkgHead& head = package.head;
  SDK_LOG(kLogInfo,
          "[CheckPoint] svr_openid=[%.65s], cli_openid=[%.64s], svr_platid=%hu, cli_platid=%hu, "
          "svr_worldid(uint32)=%u, cli_worldid(uint16)=%hu",
          account.account_id_.account_, reinterpret_cast<const char*>(body.openid_),
          account.plat_id_, static_cast<uint16_t>(head.service_id_), account.world_id_,
          head.world_id_);
  if (head.service_id_ != account.plat_id_) {
    SDK_LOG(kLogInfo, "platid unmatch, svr_platid=%hu, cli_platid=%hu", account.plat_id_,
            static_cast<uint16_t>(head.service_id_));
  }
  if (head.world_id_ != account.world_id_) {
    SDK_LOG(kLogInfo, "worldid unmatch, svr_worldid(uint32)=%u, cli_worldid(uint16)=%hu",
            account.world_id_, head.world_id_);
  }
}

}  // namespace

int32_t proc_holmire_cstrans_pkg(SpecialPackage& package) {
  constexpr size_t kMostBytes = sizeof(ChannelTransData::buff_);
  ChannelTransDataHead body;
  std::span<const uint8_t> carried;
  int32_t result = body.unpack(package.body);
  if (result == 0) result = take_bytes(package.body, body.buff_len_, kMostBytes, &carried);
  if (result != 0) return package.refuse(result);
  check_mbgame_account_info(package, body);
  result = package.proc_inner(carried);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, package.context.account, "proc up msg fail, ret=%d", result);
  } else {
    SDK_LOG_PLAYER(kLogDebug, package.context.account, "proc up msg succ, ret=%d", result);
  }
  return result;
}

}  // namespace kyt_sdk_impl
