// The older forms of the text check, for games that were built with them. Write new games with
// text_check.h, which says how texts are judged.
//
//   kyt_sdk_get_uic_interf_...   a player is   what it checks besides chat lines and names
//   v2, v3, v3_ex                an openid
//   vsp_mbgame                   an openid     what kind of text it is
//   v4                           an openid     topic by topic, as in text_check_topics.h
//   ext                          an account
//   vsp                          an account    what kind of text it is
//   multi_text_v3_ex             an account    several texts, and nothing else: for v3 and v3_ex
//   multi_text_vsp_mbgame        an account    several texts, and nothing else: for vsp_mbgame
//
// Use only one version, since the getter that succeeds first decides whose callbacks get the
// verdicts. If you also use your version's getter for several texts, call it after the other one.
//
// Some members have other names than in text_check.h: `msg` is the text, `msg_category` its scene,
// `game_data` the extra data, and `msg_result_flag` the result of the check. `dirty_level` is the
// same as in text_check.h, but 10 if the backend has found something or the library has no words.
//
// If check_input, judge_input_chat or judge_text_category gets a text with the door level 1023, the
// text is only reported to the backend, and no verdict comes. But if the operator has set
// use_backend_check_ to 0, such a text is judged like one with the door level 10, and gets a
// verdict.
#ifndef KYT_SDK_TEXT_CHECK_VERSIONS_H
#define KYT_SDK_TEXT_CHECK_VERSIONS_H

#include "text_check.h"

KYT_SDK_BEGIN_DECLARATIONS

// Players by openid
// -----------------

typedef struct KYT_SDK_PACKED KytSdkFormbgameUicInputInfo {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint32_t world_id;
  uint32_t msg_category;
  uint32_t channel_id;
  uint32_t client_ip;  // not used
  uint64_t role_id;
  uint32_t role_level;
  uint16_t role_name_len;
  const char* role_name;
  uint32_t msg_len;
  const char* msg;
  uint32_t door_level;  // words below this level don't count: 0 to 10, or 1023; others mean 0
  uint16_t callback_data_len;
  const char* callback_data;
  uint16_t game_data_len;
  const char* game_data;
  uint32_t language;  // not read by versions 2 and 4, nor by judge_text_category
} KytSdkFormbgameUicInputInfo;

typedef struct KYT_SDK_PACKED KytSdkFormbgameUicJudgeResultInfo {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint32_t world_id;
  uint64_t role_id;
  uint32_t msg_result_flag;
  uint32_t dirty_level;
  uint32_t msg_len;  // with or without the NUL: go by the NUL of the text
  const char* msg;
  uint16_t callback_data_len;
  const char* callback_data;
  uint32_t label;  // read this member and the next one in version 3 ex only
  const char* check_desc;
} KytSdkFormbgameUicJudgeResultInfo;

typedef struct KytSdkFormbgameUicInitInfo {
  int32_t (*on_chat_judge_result)(const KytSdkFormbgameUicJudgeResultInfo* verdict);
} KytSdkFormbgameUicInitInfo;

typedef struct KytSdkFormbgameUicInterf {
  int32_t (*check_input)(const KytSdkFormbgameUicInputInfo* text);
  int32_t (*judge_input_name)(KytSdkUicNameUserInputInfo* name);
} KytSdkFormbgameUicInterf;

const KytSdkFormbgameUicInterf* kyt_sdk_get_uic_interf_v2(
    const KytSdkFormbgameUicInitInfo* callbacks);
const KytSdkFormbgameUicInterf* kyt_sdk_get_uic_interf_v3(
    const KytSdkFormbgameUicInitInfo* callbacks);
const KytSdkFormbgameUicInterf* kyt_sdk_get_uic_interf_v3_ex(
    const KytSdkFormbgameUicInitInfo* callbacks);

typedef struct KYT_SDK_PACKED KytSdkFormbgameUicCategoryResultInfo {
  KytSdkOpenid openid;
  uint8_t plat_id;
  uint32_t world_id;
  uint64_t role_id;
  // What kind of text it is, by the provider's numbers. 0 if the backend was silent or has found
  // nothing: it sees only the first 1023 bytes of a text.
  uint32_t msg_judge_category;
  uint16_t evidence_len;  // with the NUL
  const char* evidence;   // null when nothing was found
  uint16_t callback_data_len;
  const char* callback_data;
} KytSdkFormbgameUicCategoryResultInfo;

// The game has to give both callbacks.
typedef struct KytSdkFormbgameUicVspInitInfo {
  int32_t (*on_input_check_result_)(const KytSdkFormbgameUicJudgeResultInfo* verdict);
  int32_t (*on_chat_judge_category_)(const KytSdkFormbgameUicCategoryResultInfo* verdict);
} KytSdkFormbgameUicVspInitInfo;

typedef struct KytSdkFormbgameUicVspInterf {
  int32_t (*check_input)(const KytSdkFormbgameUicInputInfo* text);
  int32_t (*judge_input_name)(KytSdkUicNameUserInputInfo* name);

  // Returns 1 also if `msg` is null, and 2 also while 3000 texts wait for their verdicts. After a
  // 2, ask again later, or do without.
  int32_t (*judge_text_category)(const KytSdkFormbgameUicInputInfo* text);
} KytSdkFormbgameUicVspInterf;

const KytSdkFormbgameUicVspInterf* kyt_sdk_get_uic_interf_vsp_mbgame(
    const KytSdkFormbgameUicVspInitInfo* callbacks);

const KytSdkUicMultiTextInterf* kyt_sdk_get_uic_interf_multi_text_v3_ex(
    const KytSdkUicMultiTextInitInfo* callbacks);
const KytSdkUicMultiTextInterf* kyt_sdk_get_uic_interf_multi_text_vsp_mbgame(
    const KytSdkUicMultiTextInitInfo* callbacks);

// Players by account
// ------------------

typedef struct KYT_SDK_PACKED KytSdkUicChatUserInputInfo {
  KytSdkAccount account;
  uint32_t msg_category;
  uint32_t channel_id;  // channel and role are read here, and not in the account
  uint32_t client_ip;   // not used
  uint64_t role_id;
  uint32_t role_level;
  uint16_t role_name_len;
  const char* role_name;
  uint32_t msg_len;
  const char* msg;
  uint32_t door_level;
  uint16_t callback_data_len;
  const char* callback_data;
  uint16_t game_data_len;
  const char* game_data;
  uint32_t language;  // version vsp doesn't read it
} KytSdkUicChatUserInputInfo;

typedef struct KYT_SDK_PACKED KytSdkUicResultInfo {
  KytSdkAccount account;
  uint32_t msg_result_flag;
  uint32_t dirty_level;
  uint32_t msg_len;
  const char* msg;
  uint16_t callback_data_len;
  const char* callback_data;
} KytSdkUicResultInfo;

typedef struct KytSdkUicInitInfo {
  int32_t (*on_input_check_result_)(const KytSdkUicResultInfo* verdict);
} KytSdkUicInitInfo;

typedef struct KytSdkUicInterf {
  int32_t (*check_input)(const KytSdkUicChatUserInputInfo* text);
  int32_t (*judge_input_name)(KytSdkUicNameUserInputInfo* name);
} KytSdkUicInterf;

// Two names for one function.
const KytSdkUicInterf* kyt_sdk_get_uic_interf_ext(const KytSdkUicInitInfo* callbacks);
const KytSdkUicInterf* kyt_sdk_uic_interf_init(const KytSdkUicInitInfo* callbacks);

typedef struct KYT_SDK_PACKED KytSdkUicChatJudgeCategoryInfo {
  KytSdkAccount account;
  uint32_t msg_judge_category;
  uint16_t evidence_len;
  const char* evidence;
  uint16_t callback_data_len;
  const char* callback_data;
} KytSdkUicChatJudgeCategoryInfo;

// The game has to give both callbacks.
typedef struct KytSdkUicVspInitInfo {
  int32_t (*on_input_check_result_)(const KytSdkUicResultInfo* verdict);
  int32_t (*on_chat_judge_category_)(const KytSdkUicChatJudgeCategoryInfo* verdict);
} KytSdkUicVspInitInfo;

typedef struct KytSdkUicVspInterf {
  int32_t (*check_input)(const KytSdkUicChatUserInputInfo* text);
  int32_t (*judge_input_name)(KytSdkUicNameUserInputInfo* name);

  // Returns the same as judge_text_category of KytSdkFormbgameUicVspInterf above.
  int32_t (*judge_text_category)(const KytSdkUicChatUserInputInfo* text);
} KytSdkUicVspInterf;

const KytSdkUicVspInterf* kyt_sdk_get_uic_interf_vsp(const KytSdkUicVspInitInfo* callbacks);

// Version 4: topic by topic
// -------------------------

// The library reads no member whose name begins with unused.
typedef struct KYT_SDK_PACKED KytSdkUicAccountV4 {
  uint16_t account_type;
  uint8_t unused_2[2];
  char account[64];
  uint16_t plat_id;
  uint8_t unused_70[2];
  uint32_t area_id;
  uint32_t world_id;
  uint8_t unused_80[304];
  char role_name[1024];
  uint32_t role_level;
  uint8_t unused_1412[4370];
  char client_ip[128];
} KytSdkUicAccountV4;

typedef struct KYT_SDK_PACKED KytSdkUicTextInputInfoV4 {
  uint8_t unused_0[296];
  uint32_t scene_id;
  uint32_t check_type;  // 4: the call returns with the verdict
  uint8_t unused_304[68];
  const KytSdkUicAccountV4* account;
  uint8_t unused_380[8];
  char text[1028];
  uint32_t language;
  uint8_t unused_1420;
  uint32_t door_level;
  uint8_t unused_1425[512];
  char callback_data[512];  // a text
  char extra_data[4095];
} KytSdkUicTextInputInfoV4;

typedef struct KYT_SDK_PACKED KytSdkUicTextResultSlotV4 {
  uint32_t check_result;
  uint32_t value;
  uint32_t level;
  char check_desc[512];
  char filtered_text[1024];
} KytSdkUicTextResultSlotV4;

typedef struct KYT_SDK_PACKED KytSdkUicTextJudgeResultInfoV4 {
  uint32_t account_type;
  char account[64];
  uint32_t err_code;
  char err_msg[128];
  char request_id[128];
  uint32_t result_cnt;

  // First the result of the default topic, then those of the other topics, in the order in which
  // the setting local_engine_cfg_ lists them.
  KytSdkUicTextResultSlotV4 results[12];
  char callback_data[1024];
} KytSdkUicTextJudgeResultInfoV4;

// The first callback gets the verdicts of judge_input_chat, and the second those of
// judge_input_text. A callback that the game doesn't need may be null.
typedef struct KytSdkUicInitInfoV4 {
  int32_t (*on_chat_judge_result_v4_)(const KytSdkFormbgameUicJudgeResultInfo* verdict);
  int32_t (*on_text_judge_result_)(const KytSdkUicTextJudgeResultInfoV4* verdict);
  int32_t (*unused_1)(const void*);
  int32_t (*unused_2)(const void*);
} KytSdkUicInitInfoV4;

typedef struct KytSdkUicInterfV4 {
  // Returns 1 also if `msg` is null, or without a callback.
  int32_t (*judge_input_chat)(const KytSdkFormbgameUicInputInfo* text);

  // Look at the result first: if this returns 2, the name wasn't judged, but the record has changed
  // all the same, and may say "clean". To ask again, set `msg_len` again.
  int32_t (*judge_input_name)(KytSdkUicNameUserInputInfo* name);

  // With any `check_type` but 4, the verdict comes to the callback, and `verdict` may be null.
  int32_t (*judge_input_text)(const KytSdkUicTextInputInfoV4* text,
                              KytSdkUicTextJudgeResultInfoV4* verdict);

  // These are not supported, and return 2.
  int32_t (*judge_input_pic)(const void* input);
  int32_t (*judge_input_video)(const void* input);
  int32_t (*judge_input_comm_ugc)(const void* input);
} KytSdkUicInterfV4;

const KytSdkUicInterfV4* kyt_sdk_get_uic_interf_v4(const KytSdkUicInitInfoV4* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
