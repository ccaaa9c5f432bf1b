// The library for games in Go, which call these functions through cgo, and for games in JavaScript,
// which call them through a small add-on. The folders go_server/ and node_server/ of the examples
// show both (kyt_sdk.h says where they are installed).
//
//   // #cgo LDFLAGS: -lkyt_sdk
//   // #include <kyt_sdk/host_languages.h>
//   import "C"
//
//   C.go_yufsdk_vaj_init(1234, folder)
//   defer C.go_yufsdk_vaj_unload()
//   C.go_kytsdk_init_anti_interf()
//   C.go_kytsdk_anti_add_user(ann, C.KYT_SDK_ACCOUNT_OPENID, C.KYT_SDK_PLATFORM_MOBILE, 1234, 0, 0,
//                             0, nil, ip, roleName, nil, 0)
//
// The functions for JavaScript only start and stop the library. Those for Go send everything to the
// backend, but bring nothing back: no packet for a client, no verdict on a text or a picture, no
// profile. The library drops these answers, counts them, and logs "go support not open!".
//
// A game that wants the answers calls the C functions of the other headers, through the same cgo or
// add-on. With server_api.h, it fetches its packets without a callback. Call the C getters before
// the inits here, since a feature keeps its first callback. Don't call the two inits of the text
// check at all: they can replace your callbacks. Fill and read the records in C: cgo hides members
// that aren't aligned.
//
// Games in other languages don't need these functions: they call those of the other headers, in the
// library libkyt_sdk.so.1. Some languages have traps:
//
// C#        Declare the records that are KYT_SDK_PACKED with `Pack = 1`. Keep the delegates of your
//           callbacks in static fields: otherwise the garbage collector frees them, and the next
//           callback ends the game. So does an exception that leaves a callback: catch all. Release
//           the library before Main returns, and before a call of Environment.Exit(): otherwise
//           Mono can wait for the library's thread for ever. In Mono, and from .NET 10 on, SIGTERM
//           ends a game at once, and the backend may not hear which players left last: handle the
//           signal, and return from Main. If PosixSignalRegistration handles it, the handler must
//           set Cancel = true: otherwise .NET 10 ends the game as soon as the handler returns. If a
//           C++ program loads Mono itself, it must do so before it starts the library: otherwise it
//           can stand still at its first garbage collection.
// D         Choose a start with proc(): on the library's thread, the garbage collector may free
//           what only a callback holds. Don't attach that thread by thread_attachThis() instead: if
//           each callback attaches and detaches it, the second one ends the game.
// LuaJIT    Choose a start with proc(), and call jit.off(f) for the function f that calls proc():
//           otherwise the game ends at a callback, with "bad callback".
// Python    Keep the objects of your callbacks in global variables: otherwise they are freed, and
//           the library calls whatever lies there then. Release the library before the interpreter
//           ends, by atexit. The thread that does so must let go of the interpreter's lock, which a
//           call through PyDLL or pybind11 keeps: otherwise the release waits for a callback, which
//           waits for the lock. SIGTERM ends Python without atexit: handle it, as by
//           signal.signal(signal.SIGTERM, lambda *_: sys.exit()).
//
// The functions here take the members of the records that C games fill. The header that is named
// above each section says what they mean, and what else a call may return. Besides, this holds:
//
// Results   Each feature has an init, which returns 0, or 2 when the library doesn't run. Until it
//           has succeeded, the feature's other functions return 2. The two inits of the text check
//           also fail until the backend was reached once: call them again every few seconds.
// Memory    The library keeps no pointer, so you may pass Go's own memory. Texts need their NUL.
// Lengths   Go's conversions wrap: cut what is longer than 65535 bytes before you pass its length
//           as a uint16_t.
// Extension Only the module behind light_feature.h gets to see `ext_data`: pass nil and 0 to the
//           other functions. If it has more than 1024 bytes, the call returns 1.
#ifndef KYT_SDK_HOST_LANGUAGES_H
#define KYT_SDK_HOST_LANGUAGES_H

#include "player.h"
#include "start.h"

KYT_SDK_BEGIN_DECLARATIONS

// Start and release (start_by_file.h)
// -----------------------------------

// Game id, token and proxies come from the operator's file, which start_by_file.h shows: `game_id`
// is not used. `lib_dir` is the folder in which the game keeps the library, and must not be nil.
// All four do the same. With 0 and with KYT_SDK_BACKEND_UNREACHABLE, the library runs.
int32_t go_yufsdk_vaj_init(uint32_t game_id, const char* lib_dir);
int32_t go_yufsdk_vaj_init_asia(uint32_t game_id, const char* lib_dir);
int32_t js_yufsdk_vaj_init(uint32_t game_id, const char* lib_dir);
int32_t js_yufsdk_vaj_init_asia(uint32_t game_id, const char* lib_dir);

// Starts nothing, and always returns KYT_SDK_GO_INIT_NOT_SUPPORTED.
int32_t go_kytsdk_init(void);
enum { KYT_SDK_GO_INIT_NOT_SUPPORTED = 5043051 };

// All three do the same as kyt_sdk_release_busi_interf(). A game in Go that ends without an unload
// loses its last packets, since Go runs no exit handlers.
int32_t go_yufsdk_vaj_unload(void);
int32_t go_kytsdk_unload(void);
int32_t js_yufsdk_vaj_unload(void);

// A player (player.h)
// -------------------

// The first eight arguments of each function that concerns a player. `account` is cut to 64 bytes.
// Pass nil for `reserved`.
#define KYT_SDK_GO_PLAYER                                                         \
  const char *account, uint16_t account_type, uint16_t plat_id, uint32_t game_id, \
      uint32_t world_id, uint32_t channel_id, uint64_t role_id, const char *reserved

// Anti-cheat (anti_cheat.h)
// -------------------------

int32_t go_kytsdk_init_anti_interf(void);
int32_t go_kytsdk_anti_add_user(KYT_SDK_GO_PLAYER, uint64_t client_ip, const char* role_name,
                                const void* ext_data, uint32_t ext_data_len);
int32_t go_kytsdk_anti_tick_user(KYT_SDK_GO_PLAYER, uint64_t client_ip, const char* role_name,
                                 const void* ext_data, uint32_t ext_data_len);
int32_t go_kytsdk_recv_anti_data(KYT_SDK_GO_PLAYER, uint32_t anti_data_len, const void* anti_data,
                                 const void* ext_data, uint32_t ext_data_len);
int32_t go_kytsdk_anti_del_user(KYT_SDK_GO_PLAYER, const void* ext_data, uint32_t ext_data_len);

// Tickets (ticket.h)
// ------------------

int32_t go_kytsdk_get_ticket_interf(void);  // the init

// Before the call, `*ticket_len` says how many bytes the buffer takes: 1024 are enough. After the
// call, it says how many the ticket has, with its NUL. Returns 1 if the ticket doesn't fit. After
// the init, a call that fails clears the buffer and sets the length to 0.
int32_t go_kytsdk_get_ticket(KYT_SDK_GO_PLAYER, uint32_t* ticket_len, char* ticket);

// Light features (light_feature.h)
// --------------------------------

int32_t go_kytsdk_init_light_feature_interf(void);

// Before the call, each length says how many bytes its buffer takes, and after a success, how many
// were written.
int32_t go_kytsdk_get_user_light_feature(KYT_SDK_GO_PLAYER, const char* client_version,
                                         const void* ext_data, uint32_t ext_data_len,
                                         char* feature_name, uint32_t* name_len, void* feature_data,
                                         uint32_t* data_len, uint32_t* data_crc);

// The event log (event_log.h)
// ---------------------------

int32_t go_kytsdk_init_wlax_interf(void);
int32_t go_kytsdk_send_wlax(KYT_SDK_GO_PLAYER, const char* log_name, const char* log_buf,
                            const void* ext_data, uint32_t ext_data_len);

// Names and chat lines (text_check.h; text_check_versions.h has the chat record)
// ------------------------------------------------------------------------------

int32_t go_kytsdk_init_uic_interf(void);

// This is the only check that gives Go its verdict, since it does so at once. `msg` is masked in
// place: pass a copy of a Go string, not the string's own memory. text_check.h tells what
// `*msg_len` is before and after the call.
int32_t go_kytsdk_judge_user_input_name(uint32_t* msg_len, char* msg, uint32_t door_level,
                                        uint8_t if_replace, uint32_t* msg_result_flag,
                                        uint32_t* dirty_level);

int32_t go_kytsdk_judge_user_input_chat(
    KYT_SDK_GO_PLAYER, uint32_t msg_category, uint32_t chat_channel_id, uint32_t client_ip,
    uint64_t chat_role_id, uint32_t role_level, uint16_t role_name_len, const char* role_name,
    uint32_t msg_len, const char* msg, uint32_t door_level, uint16_t callback_data_len,
    const void* callback_data, uint16_t game_data_len, const void* game_data, uint32_t language);

// Other texts (text_check.h)
// --------------------------

int32_t go_kytsdk_init_uic_text_interf(void);
int32_t go_kytsdk_judge_user_input_text(KYT_SDK_GO_PLAYER, uint32_t scene_id, uint32_t role_level,
                                        const char* role_name, const char* head_pic_url,
                                        const char* text, uint32_t language, const char* extra_data,
                                        const void* callback_data, uint16_t callback_data_len);

// Pictures (picture_check.h)
// --------------------------

int32_t go_kytsdk_init_pic_interf(void);
int32_t go_kytsdk_judge_user_input_picture(KYT_SDK_GO_PLAYER, uint32_t scene_id,
                                           uint32_t role_level, uint16_t role_name_len,
                                           const char* role_name, const char* head_pic_url,
                                           const char* pic_url, uint32_t pic_type,
                                           uint16_t callback_data_len, const void* callback_data);

// User profiles (user_profile.h)
// ------------------------------

int32_t go_kytsdk_init_uidc_interf(void);
int32_t go_get_user_profile(KYT_SDK_GO_PLAYER, uint64_t reserved1, uint16_t reserved2,
                            const void* callback_data, uint16_t callback_data_len);

// Returns the category. Before the init it returns 2, which can also be a category.
int32_t go_check_category_by_user_profile(uint32_t check_ret, uint32_t evil_type,
                                          const char* evil_desc, uint32_t scene_id,
                                          uint32_t profile_len, const char* profile,
                                          uint64_t for_module);

KYT_SDK_END_DECLARATIONS

#endif
