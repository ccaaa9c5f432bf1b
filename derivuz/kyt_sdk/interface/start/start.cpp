#include "derivuz/kyt_sdk/interface/start/start.h"

#include <cstring>
#include <string>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/life/life.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/overload_protection.h"

namespace kyt_sdk_impl {
namespace {

// A token may fill the whole array, without a NUL behind it.
std::string token_of(const KytSdkInitInfo& game, StartWay::Token kind) {
  if (kind == StartWay::kFromFile) return {};
  const size_t most = kind == StartWay::kFirst15 ? 15 : sizeof(game.auth_token);
  return {game.auth_token, strnlen(game.auth_token, most)};
}

}  // namespace

int32_t start(const StartWay& way, const KytSdkInitInfo* game, const BackendChoice& backend) {
  if (!game) return kNoStartArgument;
  return start(way, game->game_id, token_of(*game, way.token), backend);
}

int32_t start(const StartWay& way, uint32_t game_id, const std::string& token,
              const BackendChoice& backend) {
  const bool has_token = way.token != StartWay::kFromFile;
  if (!KytSdkFramework::if_init_succ()) {  // while the library runs, a start changes nothing
    KytSdkFramework::set_init_by_hopvex(way.by_hopvex);
    // The library has no built-in token, whatever this name says. If the game gives no token, the
    // operator's file has to name one.
    KytSdkFramework::set_use_builtin_token(!has_token);
  }

  ProxyDomains domains = {};
  if (const KytSdkProxyDomainInfo* const given = backend.domains) {
    domains = {given->data_proxy_domain, given->busi_proxy_domain, given->exp_data_proxy_domain,
               given->exp_busi_proxy_domain};
  }

  constexpr char kName[] = "kyt_sdk_get_comm_interf_implement";  // this function's name in the log
  const int32_t result =
      KytSdkFramework::init({.game_id = game_id,
                             .auth_token = has_token ? token.c_str() : nullptr,
                             .start_proc_thread = way.driver == StartWay::kLibrary,
                             .domains = backend.domains ? &domains : nullptr,
                             .network_type = backend.network_type,
                             .environment_type = backend.environment_type,
                             .interface_version = way.interface_version});
  if (runs_after(result)) {
    SDK_LOG_AS(kLogInfo, kName, "[CheckPoint], kyt_sdk_init successful, game_id=%u", game_id);
  } else {
    SDK_LOG_AS(kLogError, kName, "framework fail to init, ret: %d", result);
  }
  return result;
}

int32_t start_vaj(const KytSdkVajInitInfo* game, VajArea area, const char* function) {
  if (!game || !game->lib_dir) return kNoStartArgument;

  // How much anti-cheat data these games may send in a second. So far nothing is dropped: the limit
  // is for code that asks overload_protect_for_vaj_yufsdk() (link/io_helper.h).
  constexpr uint32_t kVajAntiData = 56000000;  // a command
  constexpr uint64_t kMegabitsPerSecond = 80;
  KytSdkOverLoadProTect::instance().set_thred(kVajAntiData, kMegabitsPerSecond);

  const int32_t result =
      KytSdkFramework::vaj_init(game->lib_dir, area,
                                {.game_id = game->game_id,
                                 .auth_token = nullptr,
                                 .start_proc_thread = true,
                                 .domains = &KytSdkEnvironmentControler::vaj_domains(area),
                                 .network_type = kOtherNetwork,
                                 .environment_type = kProductEnvironment,
                                 .interface_version = 10});
  if (runs_after(result)) {
    SDK_LOG_AS(kLogInfo, function, "[CheckPoint], yuf_sdk_init successful, game_id=%u",
               game->game_id);
  } else {
    SDK_LOG_AS(kLogError, function, "framework fail to init, ret: %d", result);
  }
  return result;
}

int32_t kyt_sdk_release() {
  const int32_t result = KytSdkFramework::fini();
  SDK_LOG(kLogInfo, "[CheckPoint], kyt_sdk_release_busi_interf unload, ret: %d", result);
  return result;
}

}  // namespace kyt_sdk_impl
