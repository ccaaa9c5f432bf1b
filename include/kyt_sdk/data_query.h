// Data queries: the game asks what the backend knows about a player.
//
//   static int32_t on_answer(const KytSdkQueryUserDataResult* answer) {
//     return my_rate(answer->account.account_, answer->query_type, answer->query_value);
//   }
//   ...
//   const KytSdkDataQueryInitInfo callbacks = {on_answer};
//   const KytSdkDataQueryInterf* queries = kyt_sdk_get_user_data_query_interf(&callbacks);
//   const DataQueryRequest question = {.account = ann, .role_name = "Ann", .query_type = 3};
//   queries->query_user_info(&question);
//
// The provider says which questions there are, and what the numbers in the answers mean. If the
// backend stays silent, no answer comes: don't let a player wait for one.
#ifndef KYT_SDK_DATA_QUERY_H
#define KYT_SDK_DATA_QUERY_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED DataQueryRequest {
  KytSdkAccount account;
  uint32_t cli_ver;  // the version of the player's client
  uint32_t client_ip;
  const char* role_name;  // the backend gets its first 255 bytes
  uint32_t query_type;    // what the game asks
  uint32_t game_event;    // on which occasion it asks
} DataQueryRequest;

typedef struct KYT_SDK_PACKED KytSdkQueryUserDataResult {
  KytSdkAccount account;
  uint32_t query_type;
  uint32_t query_result;
  uint32_t query_value;
  uint32_t query_info_len;  // at most 1024
  const uint8_t* query_info;
} KytSdkQueryUserDataResult;

typedef struct KytSdkDataQueryInitInfo {
  int32_t (*query_data_result_)(const KytSdkQueryUserDataResult* answer);
} KytSdkDataQueryInitInfo;

typedef struct KytSdkDataQueryInterf {
  // Returns 0 when the question is on its way. Returns 3 when it can't be sent, or when the
  // settings have closed these queries: then no answer comes.
  int32_t (*query_user_info)(const DataQueryRequest* question);
} KytSdkDataQueryInterf;

// Returns null without a callback, or before the library was started. The first callback stays:
// see kyt_sdk.h.
const KytSdkDataQueryInterf* kyt_sdk_get_user_data_query_interf(
    const KytSdkDataQueryInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
