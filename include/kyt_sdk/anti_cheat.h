// The anti-cheat packets of the players, and who is online.
//
//   anti->add_user()                the player has logged in
//   anti->tick_user()               ... is still here: from time to time
//   anti->recv_data_from_client()   ... has sent a packet of the protection module
//   anti->del_user()                ... has left
//
// The packets that the backend has for a player come to the callback. All of this works once
// the library was started (start.h).
#ifndef KYT_SDK_ANTI_CHEAT_H
#define KYT_SDK_ANTI_CHEAT_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

// Only the light feature's module gets to see one. Elsewhere it isn't read: pass null.
typedef struct KYT_SDK_PACKED KytSdkUserExtData {
  uint8_t data[1024];
  uint32_t length;
} KytSdkUserExtData;

typedef struct KYT_SDK_PACKED KytSdkAddUserExInfo {
  KytSdkAccount account_;
  uint64_t client_ip_;  // IPv4, as a number: 127.0.0.1 is 0x7F000001. On IPv6, 0
  const char* role_name_;
  const KytSdkUserExtData* user_ext_data_;
} KytSdkAddUserExInfo;

typedef struct KYT_SDK_PACKED KytSdkDelUserInfo {
  KytSdkAccount account_;
  const KytSdkUserExtData* user_ext_data_;
} KytSdkDelUserInfo;

// A packet exactly as the client sent it: the library trusts nothing in it. But limit how many a
// client may send: each may bring an answer, and the answers of all players share one budget, the
// operator's setting max_proc_pkg_per_second_.
typedef struct KYT_SDK_PACKED KytSdkRecvDataInfo {
  KytSdkAccount account_;
  uint32_t anti_data_len_;
  const uint8_t* anti_data_;
  const KytSdkUserExtData* user_ext_data_;
} KytSdkRecvDataInfo;

// A packet for the player's client, at most 65535 bytes. Send it exactly as it is.
typedef struct KYT_SDK_PACKED KytSdkAntiSendDataInfo {
  KytSdkAccount account;
  uint32_t anti_data_len;
  const uint8_t* anti_data;
  const KytSdkUserExtData* user_ext_data;  // null
} KytSdkAntiSendDataInfo;

typedef struct KytSdkAntiInitInfo {
  // Returns 0 when the packet was sent, or will be. It is needed.
  //
  // Make it safe for several threads. Unlike all other callbacks it can also come inside your own
  // call of recv_data_from_client, on that thread and while another callback runs: with the echo of
  // a player's packet, and with the notice that the backend can't be reached.
  int32_t (*send_data_to_client_)(const KytSdkAntiSendDataInfo* packet);
} KytSdkAntiInitInfo;

// Each returns 0 when the message is on its way to the backend, 1 when the record, or the data
// in it, is missing, and 3 when it could not be sent: a packet that is too long or broken, or
// more of them than the connection carries. Don't repeat a call that failed. A packet without a
// whole head is dropped, with 0. After the release they do nothing, and return 0.
//
// So 0 doesn't say that the backend has the message. While the backend is away, messages wait for
// it for a minute, though not all packets and ticks. After that they are lost, and tick_user()
// tells the backend who is here.
//
// Two of them put the game's own id into the record's account: that is why it isn't const.
typedef struct KytSdkAntiInterf {
  int32_t (*add_user)(KytSdkAddUserExInfo* player);
  int32_t (*del_user)(const KytSdkDelUserInfo* player);
  int32_t (*recv_data_from_client)(KytSdkRecvDataInfo* packet);
  int32_t (*tick_user)(const KytSdkAddUserExInfo* player);
} KytSdkAntiInterf;

// Returns null without a callback, or before the library was started. The first callback that a
// game gives is in force until the process ends.
const KytSdkAntiInterf* kyt_sdk_get_anti_interf(const KytSdkAntiInitInfo* callbacks);

// Players who change between game servers
// ---------------------------------------

typedef struct KYT_SDK_PACKED KytSdkAddUserV1Info {
  KytSdkAccount account_;
  uint64_t client_ip_;
  const char* role_name_;
  uint32_t change_svr_;  // 1 for a player who logs in, as add_user() above says of everybody
  const KytSdkUserExtData* user_ext_data_;
} KytSdkAddUserV1Info;

typedef struct KytSdkAntiInterfV5 {
  int32_t (*add_user)(KytSdkAddUserV1Info* player);
  int32_t (*del_user)(const KytSdkDelUserInfo* player);
  int32_t (*recv_data_from_client)(KytSdkRecvDataInfo* packet);
  int32_t (*tick_user)(const KytSdkAddUserExInfo* player);
} KytSdkAntiInterfV5;

const KytSdkAntiInterfV5* kyt_sdk_get_anti_interf_v5(const KytSdkAntiInitInfo* callbacks);

// One half alone
// --------------

// Who is online, for games whose packets take another way.
typedef struct KytSdkOsaInterf {
  int32_t (*add_user)(KytSdkAddUserExInfo* player);
  int32_t (*del_user)(const KytSdkDelUserInfo* player);
  int32_t (*tick_user)(const KytSdkAddUserExInfo* player);
} KytSdkOsaInterf;

const KytSdkOsaInterf* kyt_sdk_get_osa_inf(void);

// The same, and what the backend has for the clients is thrown away.
const KytSdkOsaInterf* kyt_sdk_get_anti_senior_interf(void);

// The packets, without who is online.
typedef struct KytSdkGsChannelInterf {
  int32_t (*recv_data_from_client)(KytSdkRecvDataInfo* packet);
} KytSdkGsChannelInterf;

const KytSdkGsChannelInterf* kyt_sdk_get_gs_channel_inf(const KytSdkAntiInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
