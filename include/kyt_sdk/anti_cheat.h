// The anti-cheat packets of the players, and who is online.
//
//   const KytSdkAntiInitInfo callbacks = {to_client};
//   const KytSdkAntiInterf* anti = kyt_sdk_get_anti_interf(&callbacks);
//
//   anti->add_user()                a player has logged in
//   anti->tick_user()               the player is still here
//   anti->recv_data_from_client()   the player's protection module has sent a packet
//   anti->del_user()                the player has left
//
// The packets that the backend has for a player come to the callback. All of this works once
// the library was started (start.h).
//
// The provider says how often a player has to be ticked, and how long after the last tick the
// backend takes the player for gone. Until you know, tick each player once a minute, but not all of
// them at the same moment.
#ifndef KYT_SDK_ANTI_CHEAT_H
#define KYT_SDK_ANTI_CHEAT_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

// More about a player, for the module behind light_feature.h. The functions of this header don't
// read it: pass null.
typedef struct KYT_SDK_PACKED KytSdkUserExtData {
  uint8_t data[1024];
  uint32_t length;
} KytSdkUserExtData;

typedef struct KYT_SDK_PACKED KytSdkAddUserExInfo {
  KytSdkAccount account_;
  uint64_t client_ip_;
  const char* role_name_;
  const KytSdkUserExtData* user_ext_data_;
} KytSdkAddUserExInfo;

typedef struct KYT_SDK_PACKED KytSdkDelUserInfo {
  KytSdkAccount account_;
  const KytSdkUserExtData* user_ext_data_;
} KytSdkDelUserInfo;

// A packet of a player's protection module, exactly as the client sent it, of 65,000 bytes at most.
// The library trusts nothing in it. But limit how many packets a client may send: the backend may
// answer each. If your callbacks are slow, or if you call proc rarely, the answers to all players
// share one budget, the operator's setting max_proc_pkg_per_second_.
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
  // Sends the packet to the player's client. Return 0 when it was sent, or will be. The game has to
  // give this callback.
  int32_t (*send_data_to_client_)(const KytSdkAntiSendDataInfo* packet);
} KytSdkAntiInitInfo;

// Each function returns 0 when its message is on the way to the backend, 1 when the record or the
// data in it are missing, and 3 when the message could not be sent: the packet is too long or
// broken, or the game sends more than the connection carries. Don't repeat a call that failed.
//
// 0 doesn't promise that the backend gets the message. While the backend can't be reached, messages
// wait for a minute, and are lost then. If too many wait, packets and ticks are lost earlier. The
// next tick tells the backend who is here. A packet of less than 20 bytes is dropped, and the
// result is 0, too. After the release, or if the operator's settings have closed them, the
// functions do nothing and return 0.
//
// When a player logs in a second time, call del_user for the old session before add_user: otherwise
// the backend hears last that the player has left.
//
// add_user and recv_data_from_client may replace the game id and the world id in the record's
// account by those under which the backend knows the game. That is why their records aren't const.
typedef struct KytSdkAntiInterf {
  int32_t (*add_user)(KytSdkAddUserExInfo* player);
  int32_t (*del_user)(const KytSdkDelUserInfo* player);
  int32_t (*recv_data_from_client)(KytSdkRecvDataInfo* packet);
  int32_t (*tick_user)(const KytSdkAddUserExInfo* player);
} KytSdkAntiInterf;

// Returns null without a callback, or before the library was started. The first callback stays: see
// kyt_sdk.h.
const KytSdkAntiInterf* kyt_sdk_get_anti_interf(const KytSdkAntiInitInfo* callbacks);

// Players who change between game servers
// ---------------------------------------

typedef struct KYT_SDK_PACKED KytSdkAddUserV1Info {
  KytSdkAccount account_;
  uint64_t client_ip_;
  const char* role_name_;
  uint32_t change_svr_;  // whether the player comes from another server: see below
  const KytSdkUserExtData* user_ext_data_;
} KytSdkAddUserV1Info;

// This table does the same as KytSdkAntiInterf. Only its add_user also reports `change_svr_`. The
// provider says which number it wants there. If it has named none, use KytSdkAntiInterf.
typedef struct KytSdkAntiInterfV5 {
  int32_t (*add_user)(KytSdkAddUserV1Info* player);
  int32_t (*del_user)(const KytSdkDelUserInfo* player);
  int32_t (*recv_data_from_client)(KytSdkRecvDataInfo* packet);
  int32_t (*tick_user)(const KytSdkAddUserExInfo* player);
} KytSdkAntiInterfV5;

const KytSdkAntiInterfV5* kyt_sdk_get_anti_interf_v5(const KytSdkAntiInitInfo* callbacks);

// One half alone
// --------------

// Reports who is online. It is for games that pass no packets through the library.
typedef struct KytSdkOsaInterf {
  int32_t (*add_user)(KytSdkAddUserExInfo* player);
  int32_t (*del_user)(const KytSdkDelUserInfo* player);
  int32_t (*tick_user)(const KytSdkAddUserExInfo* player);
} KytSdkOsaInterf;

const KytSdkOsaInterf* kyt_sdk_get_osa_inf(void);

// Returns the same table, and sets a callback that throws away all packets for clients, while the
// backend hears that they were delivered. If this callback is the first one, it stays: callbacks
// that you give later are never called. Take kyt_sdk_get_osa_inf() unless the provider wants this
// getter.
const KytSdkOsaInterf* kyt_sdk_get_anti_senior_interf(void);

// Carries the packets. It is for games that don't report who is online.
typedef struct KytSdkGsChannelInterf {
  int32_t (*recv_data_from_client)(KytSdkRecvDataInfo* packet);
} KytSdkGsChannelInterf;

const KytSdkGsChannelInterf* kyt_sdk_get_gs_channel_inf(const KytSdkAntiInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
