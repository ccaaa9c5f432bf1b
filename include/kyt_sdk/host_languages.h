// The library for games in Go, which call these functions through cgo, and for games in JavaScript,
// which do so through a small add-on. examples/go_server/ and examples/node_server/ show both.
//
// They are the short way, and no more than that. For packets to clients, and for verdicts on texts,
// call the C functions of the other headers through the same cgo or add-on: with server_api.h, a
// game fetches its packets without a callback. The getters come after the start, but before the
// inits here, since the first callbacks stay; only the text check's inits replace them, so leave
// those out. Fill and read records in C: cgo hides what isn't aligned in them.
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
// Through these functions nothing comes back to Go later: no packet for a client, no verdict on a
// text or a picture, no profile. What is sent reaches the backend; each answer is dropped, counted
// and logged ("go support not open!"). Those for JavaScript only start and stop the library.
//
// The functions take the members of the records that C games fill: the header that each section
// names says what they mean, and what else a call may answer. Besides kyt_sdk.h, this holds:
//
// Results   Each feature has an init, which answers 0, or 2 when the library doesn't run. Until it
//           has succeeded, the feature's other functions answer 2. The two inits of the text check
//           also fail until the backend was reached once: call them again later.
// Memory    No pointer is kept, so Go's own memory may be passed. Texts need their NUL.
// Lengths   Go's conversions wrap: cut what is longer than 65535 bytes before you pass its length
//           as a uint16_t.
// Extension Only the light feature's module gets to see `ext_data`: elsewhere pass nil and 0. More
//           than 1024 bytes give 1.
#ifndef KYT_SDK_HOST_LANGUAGES_H
#define KYT_SDK_HOST_LANGUAGES_H

#include "player.h"
#include "start.h"

KYT_SDK_BEGIN_DECLARATIONS

// Start and release (start_by_file.h)
// -----------------------------------

// Token and proxies come from the operator's file. Texts, pictures and profiles reach the backend
// only where that also names a <busi_proxy_domain_>. `lib_dir` is the folder in which the game
// keeps the library. 0 and KYT_SDK_BACKEND_UNREACHABLE mean that it runs; a null folder gives -1.
int32_t go_yufsdk_vaj_init(uint32_t game_id, const char* lib_dir);
int32_t go_yufsdk_vaj_init_asia(uint32_t game_id, const char* lib_dir);
int32_t js_yufsdk_vaj_init(uint32_t game_id, const char* lib_dir);
int32_t js_yufsdk_vaj_init_asia(uint32_t game_id, const char* lib_dir);

// Starts nothing, and always answers KYT_SDK_GO_INIT_NOT_SUPPORTED.
int32_t go_kytsdk_init(void);
enum { KYT_SDK_GO_INIT_NOT_SUPPORTED = 5043051 };

// Each is kyt_sdk_release_busi_interf(). Go runs no exit handlers: a game that ends without an
// unload loses its last packets.
int32_t go_yufsdk_vaj_unload(void);
int32_t go_kytsdk_unload(void);
int32_t js_yufsdk_vaj_unload(void);

// A player (player.h)
// -------------------

// The first eight arguments of each function that concerns one. `account` is cut to 64 bytes, and
// `reserved`, which should be nil, to 11.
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

int32_t go_kytsdk_get_ticket_interf(void);

// `*ticket_len` says how many bytes the buffer takes (1024 are enough), and afterwards how many the
// ticket has, with its NUL. When there is no ticket, or it doesn't fit (1), the buffer is cleared
// and the length is 0.
int32_t go_kytsdk_get_ticket(KYT_SDK_GO_PLAYER, uint32_t* ticket_len, char* ticket);

// Light features (light_feature.h)
// --------------------------------

int32_t go_kytsdk_init_light_feature_interf(void);

// Each length says how many bytes its buffer takes, and after a success how many were written.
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

// The one check whose verdict Go gets, since it is given at once. `msg` is masked in place, so it
// must not be a Go string's memory. `*msg_len` is without the NUL, and afterwards with it.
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

// Answers the category. Mind that 2, the answer before the init, is a category too.
int32_t go_check_category_by_user_profile(uint32_t check_ret, uint32_t evil_type,
                                          const char* evil_desc, uint32_t scene_id,
                                          uint32_t profile_len, const char* profile,
                                          uint64_t for_module);

KYT_SDK_END_DECLARATIONS

#endif
