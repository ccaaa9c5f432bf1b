// The older forms of the anti-cheat table, for games that were built with them. Write new games
// with kyt_sdk_get_anti_interf() (anti_cheat.h), which does the same.
//
// They differ in how they name a player, and in the order of their records' members:
//
//   getter                          how a game names a player
//   kyt_sdk_get_anti_interf_v0      by an openid
//   kyt_sdk_get_anti_interf_ex      by an openid and a platform
//   kyt_sdk_get_anti_interf_ex2     as ex
//   kyt_sdk_get_anti_interf_v3      by an openid, a platform, a world and a role
//   kyt_sdk_get_anti_interf_v3_ex   as v3; this table also has ticks
//   kyt_sdk_get_anti_interf_v4      as v3
//   kyt_sdk_get_anti_interf_v1      by an account (player.h)
//   kyt_sdk_get_anti_interf_v6      as v1; this table also has ticks
//
// A game that uses a table without ticks can't tell the backend that a player is still here. If the
// provider wants ticks, take a table that has them.
//
// Use one version only: the getter that succeeds first decides whose callback gets the packets.
// Another call of the same getter replaces that callback. The getters v1 and v6 also take a
// callback for punishments; of these, the first one stays (punishment.h).
//
// The versions with an openid know the platforms 0, 1 and 12, all of them mobile, and take any
// other number for 0. Only v3_ex passes on every platform: of these versions, it is the one for PC
// games.
//
// Their functions also return 1 for an openid that is missing, too long, or holds a NUL.
// decrypt_pkg() does what recv_data_from_client() does, but always returns 1. The members named
// constant_... always return the number in their name.
#ifndef KYT_SDK_ANTI_CHEAT_VERSIONS_H
#define KYT_SDK_ANTI_CHEAT_VERSIONS_H

#include "anti_cheat.h"
#include "punishment.h"

KYT_SDK_BEGIN_DECLARATIONS

// Version 0
// ---------

typedef struct KYT_SDK_PACKED KytSdkAddUserInfoV0 {
  KytSdkOpenid openid;
  uint32_t unused;
  uint32_t client_ip;
  const char* role_name;
} KytSdkAddUserInfoV0;

typedef struct KYT_SDK_PACKED KytSdkDelUserInfoV0 {
  KytSdkOpenid openid;
} KytSdkDelUserInfoV0;

typedef struct KYT_SDK_PACKED KytSdkRecvDataInfoV0 {
  KytSdkOpenid openid;
  const uint8_t* anti_data;
  uint32_t anti_data_len;
} KytSdkRecvDataInfoV0;

typedef struct KYT_SDK_PACKED KytSdkSendDataInfoV0 {
  KytSdkOpenid openid;
  uint16_t anti_data_len;
  const uint8_t* anti_data;
} KytSdkSendDataInfoV0;

typedef struct KytSdkAntiInitInfoV0 {
  int32_t (*send_data_to_client_)(const KytSdkSendDataInfoV0* packet);
} KytSdkAntiInitInfoV0;

typedef struct KytSdkAntiInterfV0 {
  int32_t (*add_user)(const KytSdkAddUserInfoV0* player);
  int32_t (*del_user)(const KytSdkDelUserInfoV0* player);
  int32_t (*recv_data_from_client)(const KytSdkRecvDataInfoV0* packet);
  int32_t (*constant_0)(const void* unused);
  int32_t (*decrypt_pkg)(const KytSdkRecvDataInfoV0* packet);
  int32_t (*constant_1)(const void* unused);
} KytSdkAntiInterfV0;

const KytSdkAntiInterfV0* kyt_sdk_get_anti_interf_v0(const KytSdkAntiInitInfoV0* callbacks);

// Versions ex and ex2
// -------------------

typedef struct KYT_SDK_PACKED KytSdkAddUserInfoEx {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint32_t world_id;  // not used
  uint32_t client_ip;
  const char* role_name;
} KytSdkAddUserInfoEx;

typedef struct KYT_SDK_PACKED KytSdkDelUserInfoEx {
  KytSdkOpenid openid;
  uint8_t plat_id;
} KytSdkDelUserInfoEx;

typedef struct KYT_SDK_PACKED KytSdkRecvDataInfoEx {
  KytSdkOpenid openid;
  uint8_t plat_id;
  const uint8_t* anti_data;
  uint32_t anti_data_len;
} KytSdkRecvDataInfoEx;

typedef struct KYT_SDK_PACKED KytSdkSendDataInfoEx {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint16_t anti_data_len;
  const uint8_t* anti_data;
} KytSdkSendDataInfoEx;

typedef struct KYT_SDK_PACKED KytSdkSendDataInfoEx2 {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint16_t anti_data_len;
  const uint8_t* anti_data;
  uint64_t reserved;
} KytSdkSendDataInfoEx2;

typedef struct KytSdkAntiInitInfoEx {
  int32_t (*send_data_to_client_)(const KytSdkSendDataInfoEx* packet);
} KytSdkAntiInitInfoEx;

typedef struct KytSdkAntiInitInfoEx2 {
  int32_t (*send_data_to_client_)(const KytSdkSendDataInfoEx2* packet);
} KytSdkAntiInitInfoEx2;

typedef struct KytSdkAntiInterfEx {
  int32_t (*add_user)(const KytSdkAddUserInfoEx* player);
  int32_t (*del_user)(const KytSdkDelUserInfoEx* player);
  int32_t (*recv_data_from_client)(const KytSdkRecvDataInfoEx* packet);
  int32_t (*constant_0)(const void* unused);
  int32_t (*decrypt_pkg)(const KytSdkRecvDataInfoEx* packet);
  int32_t (*constant_1)(const void* unused);
} KytSdkAntiInterfEx;

const KytSdkAntiInterfEx* kyt_sdk_get_anti_interf_ex(const KytSdkAntiInitInfoEx* callbacks);
const KytSdkAntiInterfEx* kyt_sdk_get_anti_interf_ex2(const KytSdkAntiInitInfoEx2* callbacks);

// Versions 3, 3 ex and 4
// ----------------------

typedef struct KYT_SDK_PACKED KytSdkAddUserInfoV3 {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint32_t world_id;
  uint64_t role_id;
  uint32_t unused;
  uint32_t client_ip;
  const char* role_name;
} KytSdkAddUserInfoV3;

typedef struct KYT_SDK_PACKED KytSdkAddUserInfoV4 {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint32_t world_id;
  uint64_t role_id;
  uint32_t unused;
  uint32_t client_ip;
  uint64_t unused_too;
  const char* role_name;
} KytSdkAddUserInfoV4;

typedef struct KYT_SDK_PACKED KytSdkDelUserInfoV3 {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint32_t world_id;
  uint64_t role_id;
} KytSdkDelUserInfoV3;

typedef struct KYT_SDK_PACKED KytSdkRecvDataInfoV3 {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint32_t world_id;
  uint64_t role_id;
  const uint8_t* anti_data;
  uint32_t anti_data_len;
  uint64_t unused;
} KytSdkRecvDataInfoV3;

typedef struct KYT_SDK_PACKED KytSdkDecryptPkgInfoV3 {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint32_t world_id;
  uint64_t role_id;
  const uint8_t* anti_data;
  uint32_t anti_data_len;
  uint8_t unused[20];
} KytSdkDecryptPkgInfoV3;

typedef struct KYT_SDK_PACKED KytSdkSendDataInfoV3 {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint32_t world_id;
  uint64_t role_id;
  uint16_t anti_data_len;
  const uint8_t* anti_data;
  uint64_t reserved;
} KytSdkSendDataInfoV3;

typedef struct KytSdkAntiInitInfoV3 {
  int32_t (*send_data_to_client_)(const KytSdkSendDataInfoV3* packet);
} KytSdkAntiInitInfoV3;

typedef struct KytSdkAntiInterfV3 {
  int32_t (*add_user)(const KytSdkAddUserInfoV3* player);
  int32_t (*del_user)(const KytSdkDelUserInfoV3* player);
  int32_t (*recv_data_from_client)(const KytSdkRecvDataInfoV3* packet);
  int32_t (*constant_0)(const void* unused);
  int32_t (*decrypt_pkg)(const KytSdkDecryptPkgInfoV3* packet);
  int32_t (*constant_1)(const void* unused);
} KytSdkAntiInterfV3;

typedef struct KytSdkAntiInterfV3Ex {
  int32_t (*add_user)(const KytSdkAddUserInfoV3* player);
  int32_t (*tick_user)(const KytSdkAddUserInfoV3* player);
  int32_t (*del_user)(const KytSdkDelUserInfoV3* player);
  int32_t (*recv_data_from_client)(const KytSdkRecvDataInfoV3* packet);
  int32_t (*constant_0)(const void* unused);
  int32_t (*decrypt_pkg)(const KytSdkDecryptPkgInfoV3* packet);
  int32_t (*constant_1)(const void* unused);
} KytSdkAntiInterfV3Ex;

typedef struct KytSdkAntiInterfV4 {
  int32_t (*add_user)(const KytSdkAddUserInfoV4* player);
  int32_t (*del_user)(const KytSdkDelUserInfoV3* player);
  int32_t (*recv_data_from_client)(const KytSdkRecvDataInfoV3* packet);
  int32_t (*constant_0)(const void* unused);
  int32_t (*decrypt_pkg)(const KytSdkDecryptPkgInfoV3* packet);
  int32_t (*constant_1)(const void* unused);
} KytSdkAntiInterfV4;

const KytSdkAntiInterfV3* kyt_sdk_get_anti_interf_v3(const KytSdkAntiInitInfoV3* callbacks);
const KytSdkAntiInterfV3Ex* kyt_sdk_get_anti_interf_v3_ex(const KytSdkAntiInitInfoV3* callbacks);
const KytSdkAntiInterfV4* kyt_sdk_get_anti_interf_v4(const KytSdkAntiInitInfoV3* callbacks);

// Versions 1 and 6
// ----------------

typedef struct KYT_SDK_PACKED KytSdkAddUserInfoV6 {
  KytSdkAccount account;
  uint32_t unused;
  uint32_t client_ip;
  const char* role_name;
} KytSdkAddUserInfoV6;

typedef struct KYT_SDK_PACKED KytSdkDecryptPkgInfoV6 {
  KytSdkAccount account;
  const uint8_t* anti_data;
  uint32_t anti_data_len;
} KytSdkDecryptPkgInfoV6;

typedef struct KYT_SDK_PACKED KytSdkSendDataInfoV6 {
  KytSdkAccount account;
  uint16_t anti_data_len;
  const uint8_t* anti_data;
} KytSdkSendDataInfoV6;

// The game has to give both callbacks.
typedef struct KytSdkAntiInitInfoV6 {
  int32_t (*send_data_to_client_)(const KytSdkSendDataInfoV6* packet);
  int32_t (*punish_user_)(const KytSdkPunishInfo* order);
} KytSdkAntiInitInfoV6;

typedef struct KytSdkAntiInterfV1 {
  int32_t (*add_user)(const KytSdkAddUserInfoV6* player);
  int32_t (*del_user)(const KytSdkDelUserInfo* player);
  int32_t (*constant_0)(const void* unused);
  int32_t (*decrypt_pkg)(const KytSdkDecryptPkgInfoV6* packet);
  int32_t (*constant_1)(const void* unused);
  int32_t (*constant_0_too)(const void* unused);
} KytSdkAntiInterfV1;

typedef struct KytSdkAntiInterfV6 {
  KytSdkAntiInterfV1 v1;
  int32_t (*tick_user)(const KytSdkAddUserExInfo* player);
} KytSdkAntiInterfV6;

const KytSdkAntiInterfV1* kyt_sdk_get_anti_interf_v1(const KytSdkAntiInitInfoV6* callbacks);
const KytSdkAntiInterfV6* kyt_sdk_get_anti_interf_v6(const KytSdkAntiInitInfoV6* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
