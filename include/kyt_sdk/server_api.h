// The server API: the way in for games that want no callback for packets. They hand over records
// of a fixed size, and fetch what waits for their clients.
//
//   const YufSdkServerAuthInfo game = {1234, "our token"};
//   const YufSdkServerAccessInfo backend = {.data_proxy_domain = "data.example.com",
//                                           .busi_proxy_domain = "busi.example.com",
//                                           .environment_type = KYT_SDK_ENVIRONMENT_PRODUCT,
//                                           .network_type = KYT_SDK_NETWORK_OTHER};
//   const int32_t result = __yuf_sdk_server_customized_init(&game, &backend);
//   if (result != 0 && result != KYT_SDK_BACKEND_UNREACHABLE) return 1;  // the log says why
//   const YufSdkServerAntiCheatCore* core = __yuf_sdk_server_get_anti_cheat_core_object();
//
//   core->add_player(&ann, &her_name);     // when Ann logs in
//   core->keep_alive_player(&ann);         // every minute while she plays
//   core->on_packet_received(&packet);     // for each packet of her protection module
//   core->delete_player(&ann);             // when she leaves
//
//   static YufSdkServerPacketList list;    // in every frame of the game
//   do {
//     core->get_packet(&list);
//     for (uint32_t i = 0; i < list.packet_cnt; ++i) my_send(&list.packets[i]);
//   } while (list.packet_cnt == YUF_SDK_MAX_PACKET_CNT);
//
// What kyt_sdk.h says of all functions holds here too, but for this:
//
// Results   0 is success, and -1 means that a record is missing, unless the function's comment
//           names another number. Some comments send you to another header for the results. Even
//           then, a missing record means -1 here.
// Texts     Texts lie in arrays. A text that fills its array needs no NUL, but loses its last
//           character.
// Records   Many are large: keep them off the stack. The library writes only to those that aren't
//           const.
// Callbacks The first callback that a game sets stays until the process ends.
//
// A function that begins with __wezo_ does the same as that with __yuf_ in its place.
#ifndef KYT_SDK_SERVER_API_H
#define KYT_SDK_SERVER_API_H

#include "player.h"
#include "start.h"
#include "ticket.h"

KYT_SDK_BEGIN_DECLARATIONS

// Start and release
// -----------------

// The game's id and token, which you get from the provider.
typedef struct KYT_SDK_PACKED YufSdkServerAuthInfo {
  uint32_t game_id;
  char auth_token[128];  // up to 15 characters
} YufSdkServerAuthInfo;

// The members of KytSdkAccessInfo in arrays: start.h tells what they mean. A proxy that you don't
// have is an empty text. If all are empty, the library has no backend: it doesn't take the built-in
// host names.
typedef struct KYT_SDK_PACKED YufSdkServerAccessInfo {
  char data_proxy_domain[1024];
  char busi_proxy_domain[1024];
  char exp_data_proxy_domain[1024];
  char exp_busi_proxy_domain[1024];
  uint32_t environment_type;  // a KytSdkEnvironmentType
  uint32_t network_type;      // a KytSdkNetworkType
} YufSdkServerAccessInfo;

// Starts the library, with a thread of its own. Returns what the starts of start.h do.
int32_t __yuf_sdk_server_customized_init(const YufSdkServerAuthInfo* game,
                                         const YufSdkServerAccessInfo* access);
int32_t __wezo_sdk_server_customized_init(const YufSdkServerAuthInfo* game,
                                          const YufSdkServerAccessInfo* access);

// Where the game runs, by the provider's numbers.
typedef struct KYT_SDK_PACKED YufSdkServerDeploymentInfo {
  int32_t region;       // 101 to 104, 200, 300 or 400
  int32_t distributor;  // 1 or 1000
} YufSdkServerDeploymentInfo;

// Does the same as __yuf_sdk_server_customized_init(), with the backend of a region. Its host names
// were built into the library. Unless your build was given a table of its own, they end in .invalid
// and lead nowhere: ask the provider.
//
// Returns 0 when the library runs, even if it has not reached its backend; -1 for a place that it
// doesn't know; or why it could not start. A library that runs already keeps its backend, but the
// provider's integration checker hears the new place.
int32_t __yuf_sdk_server_init(const YufSdkServerAuthInfo* game,
                              const YufSdkServerDeploymentInfo* place);
int32_t __wezo_sdk_server_init(const YufSdkServerAuthInfo* game,
                               const YufSdkServerDeploymentInfo* place);

// Does the same as __yuf_sdk_server_init(), but without a thread. The game then calls
// __yuf_sdk_server_proc() every few milliseconds, always on the same thread. Packets arrive, and
// callbacks run, inside that call. Before this start, __yuf_sdk_server_proc() does nothing. If
// another start has made a thread, that thread goes on: don't call this function then.
int32_t __yuf_sdk_server_init_without_proc(const YufSdkServerAuthInfo* game,
                                           const YufSdkServerDeploymentInfo* place);
int32_t __yuf_sdk_server_proc(void);

// More about the game, for the provider's integration checker (see below).
typedef struct KYT_SDK_PACKED YufSdkServerExtendInfo {
  char library_path[2048];  // the file of the library that the game has loaded
  char dev_language[64];    // the language in which the game is written
} YufSdkServerExtendInfo;

// Always returns 0. You may leave this call out.
int32_t __yuf_sdk_server_extend_info(const YufSdkServerExtendInfo* info);
int32_t __wezo_sdk_server_extend_info(const YufSdkServerExtendInfo* info);

// Both do the same as kyt_sdk_release_busi_interf().
int32_t __yuf_sdk_server_deinit(void);
int32_t __wezo_sdk_server_deinit(void);

// Players and their packets
// -------------------------

// A player. Fill in the same values for the same player in every call.
typedef struct KYT_SDK_PACKED YufSdkAccount {
  char account[65];
  uint32_t account_type;  // a KytSdkAccountType
  uint32_t plat_id;       // a KytSdkPlatform
  uint32_t game_id;       // set it: only anti-cheat and the text check fill it in themselves
  uint32_t world_id;
} YufSdkAccount;

typedef struct KYT_SDK_PACKED YufSdkPlayerAddInfo {
  char role_name[1024];
} YufSdkPlayerAddInfo;

// The longest packet. The library refuses a longer one from a client, and drops a longer one from
// the backend. For a PC client, the backend can send only 2018 bytes: the library adds 30.
enum { YUF_SDK_MAX_PACKET_LEN = 2048, YUF_SDK_MAX_PACKET_CNT = 100 };

typedef struct KYT_SDK_PACKED YufSdkServerPacket {
  YufSdkAccount account;
  uint32_t packet_len;
  uint8_t packet[YUF_SDK_MAX_PACKET_LEN];
} YufSdkServerPacket;

typedef struct KYT_SDK_PACKED YufSdkServerPacketList {
  uint32_t packet_cnt;
  YufSdkServerPacket packets[YUF_SDK_MAX_PACKET_CNT];
} YufSdkServerPacketList;

// The first four functions do and return what those of KytSdkAntiInterf do (anti_cheat.h, which
// also says how often a player is kept alive). But they return -1 for a missing record, for a
// packet that is too long, and before the start.
//
// What a game does for a PC player is reported to the backend and to that player's client, where
// the provider's integration checker may listen. These reports are among the packets that
// get_packet() fetches: send them like all others. They name the server's program, folder, address
// and process id, but never the token. Once the provider has checked your game, the operator can
// turn these reports off by setting is_send_server_info_to_checker_ to 0.
typedef struct YufSdkServerAntiCheatCore {
  int32_t (*add_player)(const YufSdkAccount* player, const YufSdkPlayerAddInfo* info);
  int32_t (*keep_alive_player)(const YufSdkAccount* player);  // the tick of a player
  int32_t (*delete_player)(const YufSdkAccount* player);
  int32_t (*on_packet_received)(const YufSdkServerPacket* packet);

  // Fetches the oldest packets that wait for clients. After a full list, call it again at once.
  // There is room for 5 MiB of waiting packets at most, and further ones are dropped. Several
  // threads may call it at once: each packet goes to one of them. In the list, it writes the count
  // and what the packets fill, and nothing else. Before the start, it returns -1 and no packets.
  int32_t (*get_packet)(YufSdkServerPacketList* list);
} YufSdkServerAntiCheatCore;

// Never returns null. If the game gave a callback for packets before (anti_cheat.h), that callback
// gets them all, and none waits here.
const YufSdkServerAntiCheatCore* __yuf_sdk_server_get_anti_cheat_core_object(void);
const YufSdkServerAntiCheatCore* __wezo_sdk_server_get_anti_cheat_core_object(void);

// Players and packets, with pointers in place of arrays
// -----------------------------------------------------

typedef struct KYT_SDK_PACKED YufSdkAccountV1 {
  const char* account;  // what is longer than 64 characters is cut
  uint32_t account_type;
  uint32_t plat_id;
  uint32_t game_id;
  uint32_t world_id;
} YufSdkAccountV1;

typedef struct KYT_SDK_PACKED YufSdkPlayerAddInfoV1 {
  const char* role_name;  // what is longer than 1023 characters is cut
} YufSdkPlayerAddInfoV1;

typedef struct KYT_SDK_PACKED YufSdkServerPacketV1 {
  const YufSdkAccountV1* account;
  uint32_t packet_len;
  const uint8_t* packet;
} YufSdkServerPacketV1;

typedef struct KYT_SDK_PACKED YufSdkServerPacketListV1 {
  uint32_t packet_cnt;
  const YufSdkServerPacketV1* packets;
} YufSdkServerPacketListV1;

typedef struct YufSdkServerAntiCheatCoreV1 {
  int32_t (*add_player)(const YufSdkAccountV1* player, const YufSdkPlayerAddInfoV1* info);
  int32_t (*keep_alive_player)(const YufSdkAccountV1* player);
  int32_t (*delete_player)(const YufSdkAccountV1* player);
  int32_t (*on_packet_received)(const YufSdkServerPacketV1* packet);

  // The packets lie in the library, and are good until this function is called again: call it on
  // one thread only. Before the start, it returns 0 and no packets.
  int32_t (*get_packet)(YufSdkServerPacketListV1* list);
} YufSdkServerAntiCheatCoreV1;

const YufSdkServerAntiCheatCoreV1* __yuf_sdk_server_get_anti_cheat_core_object_v1(void);

// Events
// ------
//
// This feature and all that follow begin with a call of their init or their getter, after the start
// of the library. An init that fails returns 3, and a getter null.

typedef struct KYT_SDK_PACKED YufSdkGameEvent {
  YufSdkAccount account;
  char log_name[128];  // the backend gets 64 characters
  char log_buf[32768];
} YufSdkGameEvent;

int32_t __yuf_sdk_server_init_game_event(void);

// Returns 3 when the event could not be sent.
int32_t __yuf_sdk_server_report_game_event(const YufSdkGameEvent* event);

// Sessions
// --------

typedef struct KYT_SDK_PACKED YufSdkGameSessionInfo {
  YufSdkAccount account;
  char client_ip[64];
  uint32_t session_len;   // a session of more than 1024 bytes is cut
  uint8_t session[1024];  // as the player's client has made it
  uint32_t trigger_type;  // why the game reports it now: the provider has the numbers
  char reserved[1024];
} YufSdkGameSessionInfo;

int32_t __yuf_sdk_server_init_game_session(void);

// Returns 1 without a record, and 2 when the session could not be sent.
int32_t __yuf_sdk_server_report_game_session(const YufSdkGameSessionInfo* session);

// The light feature
// -----------------

typedef struct KYT_SDK_PACKED YufSdkLightFeatureRequest {
  char client_version[256];
} YufSdkLightFeatureRequest;

// Data for the protection module in the player's client.
typedef struct KYT_SDK_PACKED YufSdkLightFeatureResponse {
  uint32_t feature_data_len;
  uint8_t feature_data[131072];
  char feature_name[256];
  uint32_t feature_data_crc;
} YufSdkLightFeatureResponse;

int32_t __yuf_sdk_server_init_light_feature(void);

// Returns at once, with the results of light_feature.h. After a failure, the response is all zeros.
int32_t __yuf_sdk_server_get_light_feature(const YufSdkAccount* player,
                                           const YufSdkLightFeatureRequest* request,
                                           YufSdkLightFeatureResponse* response);

// Tickets
// -------

// ticket.h tells what a ticket is, and which keys it needs.
int32_t __yuf_sdk_server_init_ticket(void);
int32_t __wezo_sdk_server_init_ticket(void);

// Returns 0 with the ticket, which is empty if the settings have closed tickets. Returns 2 after a
// failure: don't use the ticket then, even if the record holds one. A PC player's ticket is among
// the reports to the integration checker.
int32_t __yuf_sdk_server_get_ticket(const YufSdkAccount* player, YufSdkTicket* ticket);
int32_t __wezo_sdk_server_get_ticket(const YufSdkAccount* player, YufSdkTicket* ticket);

// Safe mode
// ---------

// The members mean the same as in YufSdkGameSessionInfo.
typedef struct KYT_SDK_PACKED YufSdkGetSafeModeUpdateRequest {
  YufSdkAccount account;
  char client_ip[64];
  uint32_t session_len;
  uint8_t session[1024];
  char reserved[1024];
} YufSdkGetSafeModeUpdateRequest;

// safe_mode.h tells what the members mean.
typedef struct KYT_SDK_PACKED YufSdkSafeModeUpdateInfo {
  YufSdkAccount account;
  uint32_t stat_level;
  uint32_t event_type;
  char safe_code[32];  // up to 9 characters
} YufSdkSafeModeUpdateInfo;

typedef int32_t (*YufSdkSafeModeCallback)(const YufSdkSafeModeUpdateInfo* update);

typedef struct YufSdkServerSafeModeObject {
  int32_t (*set_safe_mode_result_callback)(YufSdkSafeModeCallback callback);

  // Asks how far a player is restricted. The answer comes to the callback. Returns -1 if no
  // callback was set, and 2 when the question can't be sent.
  int32_t (*get_safe_mode_update_info)(const YufSdkGetSafeModeUpdateRequest* request);
} YufSdkServerSafeModeObject;

// Use either this object or safe_mode.h: the getter that is called last gets what the backend says.
const YufSdkServerSafeModeObject* __yuf_sdk_server_get_safe_mode_object(void);

// Pictures
// --------

typedef struct KYT_SDK_PACKED YufSdkUicPictureCheckInfo {
  YufSdkAccount account;
  uint32_t channel_id;
  uint32_t role_id;
  uint32_t role_level;
  char role_name[1024];
  char head_pic_url[1024];
  uint32_t scene_id;  // where the picture appears: the provider has the numbers
  uint32_t pic_type;
  char pic_url[1024];
  char extra_data[1024];       // for the backend
  uint16_t callback_data_len;  // at most 1023
  uint16_t reserved;
  char callback_data[1024];  // any bytes: they come back with the verdict
} YufSdkUicPictureCheckInfo;

typedef struct KYT_SDK_PACKED YufSdkUicPictureCheckResultInfo {
  YufSdkAccount account;
  uint32_t err_code;  // picture_check.h tells what these three mean
  char err_msg[128];
  uint32_t label;
  char check_desc[512];
  uint32_t callback_data_len;
  char callback_data[1024];  // with a NUL behind it
} YufSdkUicPictureCheckResultInfo;

typedef int32_t (*YufSdkPictureCheckCallback)(const YufSdkUicPictureCheckResultInfo* verdict);

typedef struct YufSdkServerPictureCheckObject {
  // If the game gave a callback through picture_check.h before it asked for this object, that
  // callback gets all verdicts, and this one none.
  int32_t (*set_recv_uic_picture_check_result_callback)(YufSdkPictureCheckCallback callback);

  // picture_check.h tells what this returns, and which verdict comes when the backend stays silent.
  int32_t (*uic_picture_check)(const YufSdkUicPictureCheckInfo* picture);
} YufSdkServerPictureCheckObject;

const YufSdkServerPictureCheckObject* __yuf_sdk_server_get_uic_picture_check_object(void);

// Several texts at once
// ---------------------
//
// text_check.h tells how texts are judged, and what the members mean. It also has the lengths at
// which texts are cut.

typedef struct KYT_SDK_PACKED YufSdkBatchMultiTextItem {
  uint32_t scene_id;
  char text[15000];
  char title[300];
  char introduction[1000];
  uint32_t language;
  char extra_data[4095];
} YufSdkBatchMultiTextItem;

typedef struct KYT_SDK_PACKED YufSdkBatchMultiTextInputInfo {
  YufSdkAccount account;
  uint32_t channel_id;
  uint32_t role_id;
  uint32_t role_level;
  char role_name[1024];
  char head_pic_url[1024];
  uint32_t multi_text_cnt;  // 1 to 10
  YufSdkBatchMultiTextItem multi_text_array[10];
  uint32_t callback_data_len;  // at most 1023
  char callback_data[1024];
} YufSdkBatchMultiTextInputInfo;

typedef struct KYT_SDK_PACKED YufSdkUicBatchMultiTextResult {
  uint32_t scene_id;
  uint32_t check_ret;
  uint32_t evil_type;
  char evil_desc[512];
  char result_text[15000];
} YufSdkUicBatchMultiTextResult;

typedef struct KYT_SDK_PACKED YufSdkUicJudgeResultInfoBatchMultiText {
  YufSdkAccount account;
  uint32_t result_code;
  char result_msg[128];
  uint32_t multi_text_cnt;
  YufSdkUicBatchMultiTextResult multi_text_array[10];
  uint32_t callback_data_len;
  char callback_data[1024];  // with a NUL behind it
} YufSdkUicJudgeResultInfoBatchMultiText;

typedef int32_t (*YufSdkBatchMultiTextCallback)(
    const YufSdkUicJudgeResultInfoBatchMultiText* verdicts);

typedef struct YufSdkServerBatchMultiTextObject {
  // If the game also uses a getter of text_check.h, text_check_topics.h or text_check_versions.h,
  // this callback may get no verdicts: use only one of them.
  int32_t (*set_recv_batch_multi_text_result_callback)(YufSdkBatchMultiTextCallback callback);

  // One call of the callback brings all verdicts. Returns 2 for a wrong count, and otherwise what
  // text_check.h says.
  int32_t (*judge_batch_multi_text)(const YufSdkBatchMultiTextInputInfo* texts);
} YufSdkServerBatchMultiTextObject;

const YufSdkServerBatchMultiTextObject* __yuf_sdk_server_get_uic_batch_multi_text_object(void);

KYT_SDK_END_DECLARATIONS

#endif
