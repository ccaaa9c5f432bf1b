// The exports of include/kyt_sdk/start.h.
#include "derivuz/kyt_sdk/framework/messages/version_info.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/start/start.h"

using namespace kyt_sdk_impl;

namespace {

constexpr StartWay kPlain = {0, StartWay::kLibrary, StartWay::kFirst15};
constexpr StartWay kWithDomain = {2, StartWay::kLibrary, StartWay::kFirst15};
constexpr StartWay kWithProc = {3, StartWay::kGame};
constexpr StartWay kWithDomainAndProc = {6, StartWay::kGame};
constexpr StartWay kWithAccessInfo = {10, StartWay::kLibrary};
constexpr StartWay kWithAccessInfoAndProc = {11, StartWay::kGame};

}  // namespace

int32_t kyt_sdk_init_interf(const KytSdkInitInfo* game) {
  return at_edge([&] { return start(kPlain, game); });
}

int32_t kyt_sdk_get_comm_interf(const KytSdkInitInfo* game) { return kyt_sdk_init_interf(game); }

int32_t kyt_sdk_init_with_domain_interf(const KytSdkInitInfo* game,
                                        const KytSdkProxyDomainInfo* domains) {
  return at_edge([&] { return start(kWithDomain, game, {domains}); });
}

int32_t kyt_sdk_init_with_access_info_interf(const KytSdkInitInfo* game,
                                             const KytSdkAccessInfo* access) {
  if (!access) return kNoStartArgument;
  return at_edge([&] { return start(kWithAccessInfo, game, backend_of(*access)); });
}

const KytSdkCommInterf* kyt_sdk_init_with_proc_interf(const KytSdkInitInfo* game) {
  return at_edge([&] { return start_for_game_loop<kWithProc>(game); });
}

const KytSdkCommInterf* kyt_sdk_init_with_domain_and_proc_interf(
    const KytSdkInitInfo* game, const KytSdkProxyDomainInfo* domains) {
  if (!domains) return nullptr;
  return at_edge([&] { return start_for_game_loop<kWithDomainAndProc>(game, {domains}); });
}

const KytSdkCommInterf* kyt_sdk_init_with_access_info_and_proc_interf(
    const KytSdkInitInfo* game, const KytSdkAccessInfo* access) {
  if (!access) return nullptr;
  return at_edge(
      [&] { return start_for_game_loop<kWithAccessInfoAndProc>(game, backend_of(*access)); });
}

int32_t kyt_sdk_release_busi_interf() {
  return at_edge([] { return kyt_sdk_release(); });
}

const KytSdkInfoInterf* kyt_sdk_get_sdk_info() {
  // guarded and not at_edge, so that a forked child of the game also gets the version.
  static constexpr KytSdkInfoInterf info = {.get_version = [] {
    return guarded([] { return KytSdkFrameworkHelper::get_kyt_sdk_version_info(); }, nullptr);
  }};
  return &info;
}
