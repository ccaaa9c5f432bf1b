// The one function behind all exports that start the library. The entry points for other
// languages use it too.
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

// What tells one export from the others.
struct StartWay {
  // The backend knows the export by it.
  int32_t interface_version;

  enum Driver { kLibrary, kGame } driver = kLibrary;  // who calls proc()

  // The game's own token, or what the export always took of it. With kFromFile only the
  // operator's file can name one.
  enum Token { kWhole, kFirst15, kFromFile } token = kWhole;

  bool by_hopvex = false;
};

// What the game says of its backend. Nothing, unless it knows better.
struct BackendChoice {
  const KytSdkProxyDomainInfo* domains = nullptr;
  uint32_t network_type = 2;
  uint32_t environment_type = 0;
};

inline BackendChoice backend_of(const KytSdkAccessInfo& access) {
  return {&access.domains, access.network_type, access.environment_type};
}

inline constexpr int32_t kNoStartArgument = -1;

// 0, kBackendUnreachable when the library runs all the same, kNoStartArgument without a game, or
// why the library doesn't run.
int32_t start(const StartWay& way, const KytSdkInitInfo* game, const BackendChoice& backend = {});

// The same for a game that doesn't name itself in a KytSdkInitInfo.
int32_t start(const StartWay& way, uint32_t game_id, const std::string& token,
              const BackendChoice& backend = {});

enum VajArea : uint32_t { kVajPublic = 0, kVajAsia = 1 };

// The same for a game with the mobile protection product. `function` is the export, for the log.
int32_t start_vaj(const KytSdkVajInitInfo* game, VajArea area,
                  const char* function = calling_function());

inline bool runs_after(int32_t start_result) {
  return start_result == 0 || start_result == kBackendUnreachable;
}

// The same for a game that calls proc() itself. Each way has a record of its own, which its
// first success fills; null when the library doesn't run.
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

// Stops the library if it runs, and waits for another thread that does so. 0, or why it failed.
int32_t kyt_sdk_release();

}  // namespace kyt_sdk_impl
