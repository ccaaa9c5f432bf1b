// The functions with which games in Go and JavaScript start and release the library
// (include/kyt_sdk/host_languages.h).
#include "derivuz/kyt_sdk/interface/start/start.h"
#include "include/kyt_sdk/host_languages.h"

using namespace kyt_sdk_impl;

// The starts for Go log under their own names. Those for JavaScript log under the names of the
// starts in start_by_file.h.
int32_t go_yufsdk_vaj_init(uint32_t game_id, const char* lib_dir) {
  const KytSdkVajInitInfo game = {.lib_dir = lib_dir, .game_id = game_id};
  return at_edge([&] { return start_vaj(&game, kVajPublic); });
}

int32_t go_yufsdk_vaj_init_asia(uint32_t game_id, const char* lib_dir) {
  const KytSdkVajInitInfo game = {.lib_dir = lib_dir, .game_id = game_id};
  return at_edge([&] { return start_vaj(&game, kVajAsia); });
}

int32_t js_yufsdk_vaj_init(uint32_t game_id, const char* lib_dir) {
  return yufsdk_vaj_init_simple(game_id, lib_dir);
}

int32_t js_yufsdk_vaj_init_asia(uint32_t game_id, const char* lib_dir) {
  return yufsdk_vaj_init_asia_simple(game_id, lib_dir);
}

int32_t go_kytsdk_init() { return KYT_SDK_GO_INIT_NOT_SUPPORTED; }

int32_t go_yufsdk_vaj_unload() { return kyt_sdk_release_busi_interf(); }
int32_t go_kytsdk_unload() { return kyt_sdk_release_busi_interf(); }
int32_t js_yufsdk_vaj_unload() { return kyt_sdk_release_busi_interf(); }
