// The exports of include/kyt_sdk/start_by_file.h. They don't read the token in a game's record,
// since the operator's file has one.
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/start/start.h"

using namespace kyt_sdk_impl;

namespace {

// kHopvex and kSimplified count as starts by the hopvex front end. What this changes stands in
// StartWay.
constexpr bool kByHopvex = true;
constexpr StartWay kSimplified = {1, StartWay::kLibrary, StartWay::kFromFile, kByHopvex};
constexpr StartWay kSimplifiedWithDomain = {4, StartWay::kLibrary, StartWay::kFromFile};
constexpr StartWay kSimplifiedWithProc = {5, StartWay::kGame, StartWay::kFromFile};
constexpr StartWay kCommInterfEx = {7, StartWay::kGame, StartWay::kFromFile};
constexpr StartWay kHopvex = {10, StartWay::kLibrary, StartWay::kFromFile, kByHopvex};

KytSdkInitInfo game_without_token(uint32_t game_id) { return {nullptr, game_id, ""}; }

}  // namespace

int32_t kyt_sdk_simplified_init_interf(const uint32_t* game_id) {
  if (!game_id) return kNoStartArgument;
  const KytSdkInitInfo game = game_without_token(*game_id);
  return at_edge([&] { return start(kSimplified, &game); });
}

int32_t kyt_sdk_simplified_init_with_domain_interf(const uint32_t* game_id,
                                                   const KytSdkProxyDomainInfo* domains) {
  if (!game_id || !domains) return kNoStartArgument;
  const KytSdkInitInfo game = game_without_token(*game_id);
  return at_edge([&] { return start(kSimplifiedWithDomain, &game, {domains}); });
}

const KytSdkCommInterf* kyt_sdk_simplified_init_with_proc_interf(const uint32_t* game_id) {
  if (!game_id) return nullptr;
  const KytSdkInitInfo game = game_without_token(*game_id);
  return at_edge([&] { return start_for_game_loop<kSimplifiedWithProc>(&game); });
}

const KytSdkCommInterf* kyt_sdk_get_comm_interf_ex(const KytSdkInitInfo* unused) {
  if (!unused) return nullptr;
  const KytSdkInitInfo game = game_without_token(0);  // the operator's file also names the id
  return at_edge([&] { return start_for_game_loop<kCommInterfEx>(&game); });
}

int32_t kyt_sdk_init_with_access_info_for_hopvex_interf(const KytSdkInitInfo* game,
                                                        const KytSdkAccessInfo* access) {
  if (!game || !access) return kNoStartArgument;
  return at_edge([&] {
    KytSdkReporter::instance().inc_stat(KytSdkStatId::kInitByHopvex, 0, game->game_id, 1);
    SDK_LOG(kLogInfo, "[CheckPoint] kyt_sdk_init_with_access_info_for_hopvex_interf, %u",
            game->game_id);
    return start(kHopvex, game, backend_of(*access));
  });
}

int32_t yuf_sdk_init_with_vaj_interf(const KytSdkVajInitInfo* game) {
  return at_edge([&] { return start_vaj(game, kVajPublic); });
}

int32_t yuf_sdk_init_with_vaj_interf_asia(const KytSdkVajInitInfo* game) {
  return at_edge([&] { return start_vaj(game, kVajAsia); });
}

int32_t yufsdk_vaj_init_simple(uint32_t game_id, const char* lib_dir) {
  const KytSdkVajInitInfo game = {.lib_dir = lib_dir, .game_id = game_id};
  return yuf_sdk_init_with_vaj_interf(&game);
}

int32_t yufsdk_vaj_init_asia_simple(uint32_t game_id, const char* lib_dir) {
  const KytSdkVajInitInfo game = {.lib_dir = lib_dir, .game_id = game_id};
  return yuf_sdk_init_with_vaj_interf_asia(&game);
}

int32_t yuf_sdk_release_busi_interf() { return kyt_sdk_release_busi_interf(); }
