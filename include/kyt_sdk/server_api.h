// The server API: the way in for games that want no callback for packets. They hand over records
// of a fixed size, and fetch what waits for their clients.
//
//   const YufSdkServerAuthInfo game = {1234, "our token"};
//   const YufSdkServerDeploymentInfo place = {.region = 101, .distributor = 1000};
//   if (__yuf_sdk_server_init(&game, &place) != 0) return 1;  // the library's log says why
//   const YufSdkServerAntiCheatCore* core = __yuf_sdk_server_get_anti_cheat_core_object();
//
//   core->add_player(&ann, &her_name);
//   core->on_packet_received(&packet);     // for each packet of her protection module
//
//   static YufSdkServerPacketList list;    // in every frame
//   do {
//     core->get_packet(&list);
//     for (uint32_t i = 0; i < list.packet_cnt; ++i) my_send(&list.packets[i]);
//   } while (list.packet_cnt == YUF_SDK_MAX_PACKET_CNT);
//
// What kyt_sdk.h says of threads, processes, ownership and files holds here too. These differ:
//
// Results   0 is success, and -1 a missing record unless it says otherwise.
// Texts     They lie in arrays. One that fills its array needs no NUL, and loses its last
//           character.
// Records   The library writes only to those that aren't const. Keep large ones off the stack.
// Callbacks The first one that a game sets is in force until the process ends.
//
// The functions that begin with __wezo_ are those of the same name with __yuf_.
#ifndef KYT_SDK_SERVER_API_H
#define KYT_SDK_SERVER_API_H

#include "player.h"
#include "start.h"
#include "ticket.h"

KYT_SDK_BEGIN_DECLARATIONS

// Start and release
// -----------------

// Who the game is, and where it runs. All four come from the service's provider.
typedef struct KYT_SDK_PACKED YufSdkServerAuthInfo {
  uint32_t game_id;
  char auth_token[128];
} YufSdkServerAuthInfo;

typedef struct KYT_SDK_PACKED YufSdkServerDeploymentInfo {
  int32_t region;       // 101 to 104, 200, 300 or 400
  int32_t distributor;  // 1 or 1000
} YufSdkServerDeploymentInfo;

// Starts the library with a thread of its own. Returns 0 when it runs, also while it still looks
// for its backend; -1 for a place that it doesn't know; else why it could not start.
int32_t __yuf_sdk_server_init(const YufSdkServerAuthInfo* game,
                              const YufSdkServerDeploymentInfo* place);
int32_t __wezo_sdk_server_init(const YufSdkServerAuthInfo* game,
                               const YufSdkServerDeploymentInfo* place);

// The same for a game that calls __yuf_sdk_server_proc() every few milliseconds, always on the same
// thread. Packets arrive, and callbacks run, inside that call. After other starts it does nothing.
int32_t __yuf_sdk_server_init_without_proc(const YufSdkServerAuthInfo* game,
                                           const YufSdkServerDeploymentInfo* place);
int32_t __yuf_sdk_server_proc(void);

// A backend of your own: KytSdkAccessInfo of start.h, in arrays.
typedef struct KYT_SDK_PACKED YufSdkServerAccessInfo {
  char data_proxy_domain[1024];
  char busi_proxy_domain[1024];
  char exp_data_proxy_domain[1024];
  char exp_busi_proxy_domain[1024];
  uint32_t environment_type;  // a KytSdkEnvironmentType
  uint32_t network_type;      // a KytSdkNetworkType
} YufSdkServerAccessInfo;

// As __yuf_sdk_server_init(), but this start returns KYT_SDK_BACKEND_UNREACHABLE when it has found
// no backend yet: no failure.
int32_t __yuf_sdk_server_customized_init(const YufSdkServerAuthInfo* game,
                                         const YufSdkServerAccessInfo* access);
int32_t __wezo_sdk_server_customized_init(const YufSdkServerAuthInfo* game,
                                          const YufSdkServerAccessInfo* access);

// For the provider's integration checker, see below. Optional; always returns 0.
typedef struct KYT_SDK_PACKED YufSdkServerExtendInfo {
  char library_path[2048];  // from where the game loaded the library
  char dev_language[64];    // in which the game is written
} YufSdkServerExtendInfo;

int32_t __yuf_sdk_server_extend_info(const YufSdkServerExtendInfo* info);
int32_t __wezo_sdk_server_extend_info(const YufSdkServerExtendInfo* info);

// kyt_sdk_release_busi_interf() by other names.
int32_t __yuf_sdk_server_deinit(void);
int32_t __wezo_sdk_server_deinit(void);

// Players and their packets
// -------------------------

// A player. Name the same one in the same way in every call.
typedef struct KYT_SDK_PACKED YufSdkAccount {
  char account[65];
  uint32_t account_type;  // a KytSdkAccountType
  uint32_t plat_id;       // a KytSdkPlatform
  uint32_t game_id;
  uint32_t world_id;
} YufSdkAccount;

typedef struct KYT_SDK_PACKED YufSdkPlayerAddInfo {
  char role_name[1024];
} YufSdkPlayerAddInfo;

// Longer packets pass in neither direction: those for a client are dropped. A PC client's data
// stands behind 30 bytes of heads, so it gets at most 2018 bytes at a time.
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

// The first four answer as those of KytSdkAntiInterf (anti_cheat.h), and -1 for a packet that is
// too long.
//
// What a game does for a PC player is reported to the backend and to that player's client, where
// the provider's integration checker may listen: these reports are among the packets. They name the
// server's program, folder, address and process id, and never the token. The setting
// is_send_server_info_to_checker_ turns them off.
typedef struct YufSdkServerAntiCheatCore {
  int32_t (*add_player)(const YufSdkAccount* player, const YufSdkPlayerAddInfo* info);
  int32_t (*keep_alive_player)(const YufSdkAccount* player);  // from time to time
  int32_t (*delete_player)(const YufSdkAccount* player);
  int32_t (*on_packet_received)(const YufSdkServerPacket* packet);

  // Takes the oldest packets that wait; after a full list, ask again. It writes the count and what
  // the packets fill, and nothing else. Any number of threads may ask: one of them gets each
  // packet. There is room for 5 MiB of waiting packets, and what comes then is dropped.
  int32_t (*get_packet)(YufSdkServerPacketList* list);
} YufSdkServerAntiCheatCore;

// Never null. Until the start, all its members return -1. If the game gave a callback for packets
// before (anti_cheat.h), that gets them all, and none waits.
const YufSdkServerAntiCheatCore* __yuf_sdk_server_get_anti_cheat_core_object(void);
const YufSdkServerAntiCheatCore* __wezo_sdk_server_get_anti_cheat_core_object(void);

// The same with pointers in place of arrays
// -----------------------------------------

typedef struct KYT_SDK_PACKED YufSdkAccountV1 {
  const char* account;  // up to 64 characters count
  uint32_t account_type;
  uint32_t plat_id;
  uint32_t game_id;
  uint32_t world_id;
} YufSdkAccountV1;

typedef struct KYT_SDK_PACKED YufSdkPlayerAddInfoV1 {
  const char* role_name;  // up to 1023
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

  // The packets lie in the library until anybody calls this again: let one thread do the fetching.
  // Before the start it answers 0, and there are none.
  int32_t (*get_packet)(YufSdkServerPacketListV1* list);
} YufSdkServerAntiCheatCoreV1;

const YufSdkServerAntiCheatCoreV1* __yuf_sdk_server_get_anti_cheat_core_object_v1(void);

// Events
// ------
//
// Each feature from here on begins with its init or its getter, after the library's start. An init
// that fails returns 3, a getter null.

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
  uint32_t session_len;   // more than the array holds counts as all of it
  uint8_t session[1024];  // as the player's client made it
  uint32_t trigger_type;  // why it is reported: agree on the numbers with the provider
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

// Answers at once, as light_feature.h tells. After a failure the response is all zeros.
int32_t __yuf_sdk_server_get_light_feature(const YufSdkAccount* player,
                                           const YufSdkLightFeatureRequest* request,
                                           YufSdkLightFeatureResponse* response);

// Tickets
// -------

// What a ticket is, and the keys that it needs, stands in ticket.h.
int32_t __yuf_sdk_server_init_ticket(void);
int32_t __wezo_sdk_server_init_ticket(void);

// Answers at once, or returns 2. Where the configuration has closed tickets, it returns 0 with an
// empty one. A PC player's ticket is among the reports to the integration checker.
int32_t __yuf_sdk_server_get_ticket(const YufSdkAccount* player, YufSdkTicket* ticket);
int32_t __wezo_sdk_server_get_ticket(const YufSdkAccount* player, YufSdkTicket* ticket);

// Safe mode
// ---------

// The members are those of a session.
typedef struct KYT_SDK_PACKED YufSdkGetSafeModeUpdateRequest {
  YufSdkAccount account;
  char client_ip[64];
  uint32_t session_len;
  uint8_t session[1024];
  char reserved[1024];
} YufSdkGetSafeModeUpdateRequest;

// safe_mode.h tells what it means.
typedef struct KYT_SDK_PACKED YufSdkSafeModeUpdateInfo {
  YufSdkAccount account;
  uint32_t stat_level;
  uint32_t event_type;
  char safe_code[32];  // up to 9 characters
} YufSdkSafeModeUpdateInfo;

typedef int32_t (*YufSdkSafeModeCallback)(const YufSdkSafeModeUpdateInfo* update);

typedef struct YufSdkServerSafeModeObject {
  int32_t (*set_safe_mode_result_callback)(YufSdkSafeModeCallback callback);

  // The answer comes to the callback. Returns -1 until there is one, and 2 when it can't be sent.
  int32_t (*get_safe_mode_update_info)(const YufSdkGetSafeModeUpdateRequest* request);
} YufSdkServerSafeModeObject;

// It takes the place of the callbacks that a game gave through safe_mode.h, and the other way
// round.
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
  uint32_t scene_id;  // where in the game: agree on the numbers with the provider
  uint32_t pic_type;
  char pic_url[1024];
  char extra_data[1024];       // for the backend
  uint16_t callback_data_len;  // at most 1023
  uint16_t reserved;
  char callback_data[1024];  // any bytes: they come back with the verdict
} YufSdkUicPictureCheckInfo;

typedef struct KYT_SDK_PACKED YufSdkUicPictureCheckResultInfo {
  YufSdkAccount account;
  uint32_t err_code;  // 0 when the picture was judged
  char err_msg[128];
  uint32_t label;  // what the provider calls the finding
  char check_desc[512];
  uint32_t callback_data_len;
  char callback_data[1024];  // with a NUL behind it
} YufSdkUicPictureCheckResultInfo;

typedef int32_t (*YufSdkPictureCheckCallback)(const YufSdkUicPictureCheckResultInfo* verdict);

typedef struct YufSdkServerPictureCheckObject {
  // A callback that the game gave through picture_check.h before it asked for this object goes
  // first.
  int32_t (*set_recv_uic_picture_check_result_callback)(YufSdkPictureCheckCallback callback);

  // picture_check.h tells what it returns, and which verdict comes when the backend is silent.
  int32_t (*uic_picture_check)(const YufSdkUicPictureCheckInfo* picture);
} YufSdkServerPictureCheckObject;

const YufSdkServerPictureCheckObject* __yuf_sdk_server_get_uic_picture_check_object(void);

// Several texts at once
// ---------------------
//
// text_check.h tells how texts are judged, and what the members mean.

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
  uint32_t callback_data_len;  // 1023 bytes come back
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
  // A callback for several texts that the game gives through text_check.h goes before this one.
  int32_t (*set_recv_batch_multi_text_result_callback)(YufSdkBatchMultiTextCallback callback);

  // One call of the callback brings all verdicts. Returns 2 for a wrong count, and 2, or 3 without
  // memory, when the texts could not be taken.
  int32_t (*judge_batch_multi_text)(const YufSdkBatchMultiTextInputInfo* texts);
} YufSdkServerBatchMultiTextObject;

const YufSdkServerBatchMultiTextObject* __yuf_sdk_server_get_uic_batch_multi_text_object(void);

KYT_SDK_END_DECLARATIONS

#endif
