// Starts and releases the library, for all exports that do so and for the entry points of other
// languages.
//
//   constexpr StartWay kWithProc = {.interface_version = 3, .driver = StartWay::kGame};
//   int32_t result = start(kWithProc, game, {.domains = domains});
#pragma once

#include <cstdint>
#include <string>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/framework/proc/proc_loop.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "include/kyt_sdk/start_by_file.h"

namespace kyt_sdk_impl {

// The differences between the exports that start the library.
struct StartWay {
  // The library reports this number to the backend. It names a kind of start, not one export:
  // similar exports have the same number. If the operator's kyt_sdk_local_conf.xml takes effect,
  // the library reports 16 instead.
  int32_t interface_version;

  enum Driver { kLibrary, kGame } driver = kLibrary;  // who calls proc()

  // A token has up to 15 characters. If a game gives a longer one, some exports pass on its first
  // 15 characters, and others all. This has to stay so, since the backend knows the game by the
  // text that it gets. With kFromFile, the game gives no token: it stands in the operator's
  // kyt_sdk_local_conf.xml.
  enum Token { kWhole, kFirst15, kFromFile } token = kWhole;

  // Whether the start counts as one by the hopvex front end. After such a start, the setting
  // is_hopvex_drop_mmog_data_ can make the library drop the data of players on a PC.
  bool by_hopvex = false;
};

// What the game says about its backend. The defaults are for games that say nothing.
struct BackendChoice {
  // For a game that doesn't name its network. With `domains`, this number means the same as
  // KYT_SDK_NETWORK_OTHER. Without `domains`, the library finds out the network itself.
  static constexpr uint32_t kNetworkNotGiven = 2;

  const KytSdkProxyDomainInfo* domains = nullptr;
  uint32_t network_type = kNetworkNotGiven;
  uint32_t environment_type = KYT_SDK_ENVIRONMENT_DETECT;
};

inline BackendChoice backend_of(const KytSdkAccessInfo& access) {
  return {&access.domains, access.network_type, access.environment_type};
}

inline constexpr int32_t kNoStartArgument = -1;

// Starts the library. Returns 0, or kBackendUnreachable if the library runs but has not reached the
// backend yet. With any other result, the library doesn't run: kNoStartArgument means that `game`
// is null.
int32_t start(const StartWay& way, const KytSdkInitInfo* game, const BackendChoice& backend = {});

// Starts the library for a game that gives its id and its token without a KytSdkInitInfo.
int32_t start(const StartWay& way, uint32_t game_id, const std::string& token,
              const BackendChoice& backend = {});

enum VajArea : uint32_t { kVajPublic = 0, kVajAsia = 1 };

// Starts the library for a game with the mobile protection product. `function` is the name of the
// export, for the log.
int32_t start_vaj(const KytSdkVajInitInfo* game, VajArea area,
                  const char* function = calling_function());

inline bool runs_after(int32_t start_result) {
  return start_result == 0 || start_result == kBackendUnreachable;
}

// Starts the library for a game that calls proc() itself. Returns null if the library doesn't run.
// Each StartWay has one record, which is filled by the first call that succeeds and never changes.
template <const StartWay& way>
const KytSdkCommInterf* start_for_game_loop(const KytSdkInitInfo* game,
                                            const BackendChoice& backend = {}) {
  const int32_t result = start(way, game, backend);
  if (!runs_after(result)) return nullptr;
  static const KytSdkCommInterf interf = {
      .proc = [] { return at_edge([] { return KytSdkFramework::proc_with_lock(); }); },
      .init_result = static_cast<uint32_t>(result)};
  return &interf;
}

// Releases the library as KytSdkFramework::fini() does (framework/life/life.h), and returns 0.
int32_t kyt_sdk_release();

}  // namespace kyt_sdk_impl
