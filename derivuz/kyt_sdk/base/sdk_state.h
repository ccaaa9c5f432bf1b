// What the game started the SDK with, and how the start went. The framework sets these
// values; any thread reads them.
#pragma once

#include <cstdint>
#include <string>

namespace kyt_sdk_impl {

// Where a game that came in through the server API says it runs.
struct alignas(uint64_t) Deployment {
  uint32_t region;
  uint32_t distributor;
};

namespace KytSdkFramework {

uint32_t get_game_id();
void set_game_id(uint32_t game_id);

// What the backend knows this game by. A log line shows mask_token() of it.
std::string get_auth_token();
void set_auth_token(std::string token);

// The token came with the library, and not from the game.
bool get_use_builtin_token();
void set_use_builtin_token(bool builtin);

// Where the game keeps the library and its modules.
std::string get_yuf_sdk_lib_dir();
void set_yuf_sdk_lib_dir(std::string folder);

uint32_t get_vaj_area_type();  // 0 public, 1 asia
void set_vaj_area_type(uint32_t area);

// The game came in through the hopvex front end.
bool get_init_by_hopvex();
void set_init_by_hopvex(bool by_hopvex);

// Which family of functions the game came in through.
uint32_t get_init_interface_version();
void set_init_interface_version(uint32_t version);

Deployment get_deployment();
void set_deployment(Deployment deployment);

// 0, or kBackendUnreachable.
int32_t get_frame_init_network_status();
void set_frame_init_network_status(int32_t status);

// 0, or kThreadNotStarted.
int32_t get_frame_init_thread_status();
void set_frame_init_thread_status(int32_t status);

// A hot update has changed where the backend is: the connections start anew.
bool get_need_reconnect_by_hot_update();
void set_need_reconnect_by_hot_update(bool needed);

// Between a successful init and the release.
bool if_init_succ();
bool set_init_succ(bool succeeded);  // gives what it was

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
