// What the game started the library with, and how the start went. Any thread may read these values
// and set them.
#pragma once

#include <cstdint>
#include <string>

namespace kyt_sdk_impl {

// The place where a game runs. Only games that use the server API say it. Without the alignment,
// clang would need another library for std::atomic<Deployment>.
struct alignas(uint64_t) Deployment {
  uint32_t region;
  uint32_t distributor;
};

namespace KytSdkFramework {

uint32_t get_game_id();
void set_game_id(uint32_t game_id);

// The token by which the backend recognises this game. It is secret: a log line may show only what
// mask_token() makes of it.
std::string get_auth_token();
void set_auth_token(std::string token);

// Whether the game started the library by a function that takes no token. The functions for vaj
// games don't count, though they take none either. The token then comes from the operator's file
// (settings/local_config.h). In spite of the name, none is built in.
bool get_use_builtin_token();
void set_use_builtin_token(bool builtin);

// The folder of the library and its modules, and the area, as the games with the mobile protection
// product give them. Nothing in the library uses them.
std::string get_yuf_sdk_lib_dir();
void set_yuf_sdk_lib_dir(std::string folder);
uint32_t get_vaj_area_type();  // 0: public, 1: Asia
void set_vaj_area_type(uint32_t area);

// Whether the game started the library through the hopvex front end.
bool get_init_by_hopvex();
void set_init_by_hopvex(bool by_hopvex);

// Tells through which entry point the game started the library: the interface_version of a StartWay
// (interface/start/start.h), or 16 if the operator's file replaced what the game said.
uint32_t get_init_interface_version();
void set_init_interface_version(uint32_t version);

Deployment get_deployment();
void set_deployment(Deployment deployment);

// 0, or kBackendUnreachable if the start didn't reach the data proxy. The first connection to it
// sets this to 0.
int32_t get_frame_init_network_status();
void set_frame_init_network_status(int32_t status);

// 0, or kThreadNotStarted if one of the library's threads could not be started.
int32_t get_frame_init_thread_status();
void set_frame_init_thread_status(int32_t status);

// Whether a hot update (settings/local_config.h) has changed where the backend is. The I/O thread
// then connects anew, and clears this.
bool get_need_reconnect_by_hot_update();
void set_need_reconnect_by_hot_update(bool needed);

// Whether the library runs: true between a successful start and the release.
bool if_init_succ();
bool set_init_succ(bool succeeded);  // returns the value before

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
