// Start, proc and release of include/kyt_sdk/server_api.h.
#include <atomic>
#include <string>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/interface/server_api/game_records.h"
#include "derivuz/kyt_sdk/interface/start/start.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/server_calls.h"

namespace kyt_sdk_impl {
namespace {

constexpr StartWay kByRegion = {14, StartWay::kLibrary};
constexpr StartWay kByRegionWithoutProc = {14, StartWay::kGame};
constexpr StartWay kCustomized = {15, StartWay::kLibrary};

// Whether __yuf_sdk_server_proc() drives the library. This may stay true after the release, since a
// pass does nothing then.
std::atomic<bool> game_drives_proc{false};

int32_t start_server(const StartWay& way, const YufSdkServerAuthInfo& game,
                     const BackendChoice& backend) {
  const int32_t result = start(way, game.game_id, std::string(text_in(game.auth_token)), backend);
  if (runs_after(result)) {
    SDK_LOG(kLogInfo, "[CheckPoint], yuf server sdk init successful, game_id=%u", game.game_id);
  } else {
    SDK_LOG(kLogError, "yuf server sdk init failed, ret: %d", result);
  }
  return result;
}

int32_t start_by_region(const StartWay& way, const YufSdkServerAuthInfo* game,
                        const YufSdkServerDeploymentInfo* place) {
  if (!game || !place) {
    SDK_LOG(kLogError, "auth_info=%p or deployment_info=%p invalid", static_cast<const void*>(game),
            static_cast<const void*>(place));
    return kBadRecord;
  }
  const RegionDomains* const region =
      KytSdkEnvironmentControler::find_domain_by_region(place->region, place->distributor);
  if (!region) {
    SDK_LOG(kLogError, "region(%d) or distributor(%d) not supported.", place->region,
            place->distributor);
    return kBadRecord;
  }
  const ProxyDomains& names = region->domains;
  const KytSdkProxyDomainInfo domains = {names.data_proxy_domain_, names.busi_proxy_domain_,
                                         names.exp_data_proxy_domain_,
                                         names.exp_busi_proxy_domain_};
  const int32_t result =
      start_server(way, *game, {&domains, region->network_type, kProductEnvironment});
  if (!runs_after(result)) return result;

  const Deployment deployment = {static_cast<uint32_t>(place->region),
                                 static_cast<uint32_t>(place->distributor)};
  KytSdkFramework::set_deployment(deployment);
  KytSdkIntegrateCheckTool::on_yuf_sdk_server_init(game->game_id, deployment);
  return 0;  // also if the backend is unreachable: server_api.h says so
}

int32_t start_customized(const YufSdkServerAuthInfo& game, const YufSdkServerAccessInfo& access) {
  const std::string data(text_in(access.data_proxy_domain));
  const std::string busi(text_in(access.busi_proxy_domain));
  const std::string exp_data(text_in(access.exp_data_proxy_domain));
  const std::string exp_busi(text_in(access.exp_busi_proxy_domain));
  const KytSdkProxyDomainInfo domains = {data.c_str(), busi.c_str(), exp_data.c_str(),
                                         exp_busi.c_str()};
  return start_server(kCustomized, game, {&domains, access.network_type, access.environment_type});
}

}  // namespace
}  // namespace kyt_sdk_impl

using namespace kyt_sdk_impl;

int32_t __yuf_sdk_server_init(const YufSdkServerAuthInfo* game,
                              const YufSdkServerDeploymentInfo* place) {
  return at_edge([&] { return start_by_region(kByRegion, game, place); });
}

int32_t __yuf_sdk_server_init_without_proc(const YufSdkServerAuthInfo* game,
                                           const YufSdkServerDeploymentInfo* place) {
  return at_edge([&] {
    const int32_t result = start_by_region(kByRegionWithoutProc, game, place);
    if (result == 0) game_drives_proc = true;
    return result;
  });
}

int32_t __yuf_sdk_server_customized_init(const YufSdkServerAuthInfo* game,
                                         const YufSdkServerAccessInfo* access) {
  if (!game || !access) return kBadRecord;
  return at_edge([&] { return start_customized(*game, *access); });
}

int32_t __yuf_sdk_server_proc() {
  return at_edge([] { return game_drives_proc ? KytSdkFramework::proc_with_lock() : 0; });
}

int32_t __yuf_sdk_server_extend_info(const YufSdkServerExtendInfo* info) {
  return at_edge_or(0, [&] {
    if (info) KytSdkIntegrateCheckTool::on_yuf_sdk_server_extend_info(*info);
    return 0;
  });
}

int32_t __yuf_sdk_server_deinit() {
  return at_edge([] { return kyt_sdk_release(); });
}

int32_t __wezo_sdk_server_init(const YufSdkServerAuthInfo* game,
                               const YufSdkServerDeploymentInfo* place) {
  return __yuf_sdk_server_init(game, place);
}

int32_t __wezo_sdk_server_customized_init(const YufSdkServerAuthInfo* game,
                                          const YufSdkServerAccessInfo* access) {
  return __yuf_sdk_server_customized_init(game, access);
}

int32_t __wezo_sdk_server_extend_info(const YufSdkServerExtendInfo* info) {
  return __yuf_sdk_server_extend_info(info);
}

int32_t __wezo_sdk_server_deinit() { return __yuf_sdk_server_deinit(); }
