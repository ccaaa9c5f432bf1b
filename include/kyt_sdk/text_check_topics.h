// The check of a text topic by topic. The setting local_engine_cfg_ says which topics there are,
// which words each has, and which topic is the default one. Without this setting, there is only the
// default topic, with all words. The library alone judges, by these words.
//
//   const KytSdkUicInitInfoV5Ex callbacks = {on_verdict, never_called, never_called};
//   const KytSdkUicInterfV5Ex* checks = kyt_sdk_get_uic_interf_v5_ex(&callbacks);
//
//   static KytSdkUicTextInputInfoV5Ex post;  // large: keep them off small stacks
//   static KytSdkUicTextJudgeResultInfoV5Ex verdict;
//   strcpy(post.text, "hello everybody");
//   if (checks->judge_text_now(&post, &verdict) == 0)
//     my_show(verdict.default_result.filtered_text);
//
// The functions return what those of text_check.h do. The library reads no member whose name begins
// with unused.
//
// A process that also calls getters of text_check.h or text_check_versions.h gets verdicts in the
// callbacks of the first getter only, and none on the texts of the others. judge_text_now and the
// checks of names always work, since they return their verdict to the caller.
#ifndef KYT_SDK_TEXT_CHECK_TOPICS_H
#define KYT_SDK_TEXT_CHECK_TOPICS_H

#include "text_check.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED KytSdkUicAccountV5 {
  uint16_t account_type;
  uint8_t unused_2[2];
  char account[65];
  uint16_t plat_id;
  uint8_t unused_71[2];
  uint32_t area_id;  // the game's own, or 0 if it has no areas
  uint32_t world_id;
  uint8_t unused_81[304];
  char role_name[1024];
  uint32_t role_level;
  uint8_t unused_1413[4370];
  char client_ip[128];
  uint8_t unused_5911[2184];
} KytSdkUicAccountV5;

typedef struct KYT_SDK_PACKED KytSdkUicTextInputInfoV5Ex {
  uint32_t scene_id;
  uint8_t unused_4[104];
  KytSdkUicAccountV5 account;
  char text[2048];
  uint32_t language;

  // Words below this level don't count: with 0, all do. Give 10 at most, since judge_text takes any
  // higher number for 10.
  uint32_t door_level;
  uint8_t unused_10259[512];
  char callback_data[1024];  // comes back with the verdict
  uint32_t callback_data_len;
  char extra_data[4095];
} KytSdkUicTextInputInfoV5Ex;

// The verdict by one topic's words. judge_text_now fills in records with copies of all texts. For
// the callback, there are records of the same members with pointers to the texts, below.
typedef struct KYT_SDK_PACKED KytSdkUicTextResultV5Ex {
  uint32_t check_result;  // a KytSdkUicVerdict
  uint32_t value;         // the number that the settings give to findings of this topic; 0 if clean
  uint32_t level;         // 1 if clean, else what `dirty_level` is in text_check.h
  char check_desc[512];
  char filtered_text[2048];  // the text, masked where it is dirty
} KytSdkUicTextResultV5Ex;

typedef struct KYT_SDK_PACKED KytSdkUicTopicResultV5Ex {
  char topic[32];
  KytSdkUicTextResultV5Ex result;
} KytSdkUicTopicResultV5Ex;

typedef struct KYT_SDK_PACKED KytSdkUicTextJudgeResultInfoV5Ex {
  uint32_t account_type;
  char account[65];
  uint32_t err_code;  // 0, or 500 when a check failed: then don't show the text
  char err_msg[128];
  char request_id[128];  // the library's id for this check, as in the operator's kyt_sdk_bill.log
  KytSdkUicTextResultV5Ex default_result;  // by the words of the default topic
  uint32_t topic_cnt;
  KytSdkUicTopicResultV5Ex topics[12];
  char callback_data[1024];
  uint32_t callback_data_len;
} KytSdkUicTextJudgeResultInfoV5Ex;

// These three are for the callback. Their members mean the same as above.
typedef struct KYT_SDK_PACKED KytSdkUicTextResultRefV5Ex {
  uint32_t check_result;
  uint32_t value;
  uint32_t level;
  const char* check_desc;
  const char* filtered_text;
} KytSdkUicTextResultRefV5Ex;

typedef struct KYT_SDK_PACKED KytSdkUicTopicResultRefV5Ex {
  const char* topic;
  KytSdkUicTextResultRefV5Ex result;
} KytSdkUicTopicResultRefV5Ex;

typedef struct KYT_SDK_PACKED KytSdkUicTextJudgeResultRefV5Ex {
  uint32_t account_type;
  const char* account;
  uint32_t err_code;
  const char* err_msg;
  const char* request_id;
  KytSdkUicTextResultRefV5Ex default_result;
  uint32_t topic_cnt;
  KytSdkUicTopicResultRefV5Ex topics[12];
  const char* callback_data;
  uint32_t callback_data_len;
} KytSdkUicTextJudgeResultRefV5Ex;

// The game has to give all three, but the library calls only the first.
typedef struct KytSdkUicInitInfoV5Ex {
  int32_t (*on_text_judge_result)(const KytSdkUicTextJudgeResultRefV5Ex* verdict);
  int32_t (*unused_1)(const void*);
  int32_t (*unused_2)(const void*);
} KytSdkUicInitInfoV5Ex;

typedef struct KytSdkUicInterfV5Ex {
  // The verdict comes to the callback.
  int32_t (*judge_text)(const KytSdkUicTextInputInfoV5Ex* text);

  // These are not supported, and return 2, or 1 for null.
  int32_t (*judge_pic)(const void* input);
  int32_t (*judge_media)(const void* input);
  int32_t (*judge_comm_ugc)(const void* input);

  // Returns with the verdict.
  int32_t (*judge_text_now)(const KytSdkUicTextInputInfoV5Ex* text,
                            KytSdkUicTextJudgeResultInfoV5Ex* verdict);
} KytSdkUicInterfV5Ex;

const KytSdkUicInterfV5Ex* kyt_sdk_get_uic_interf_v5_ex(const KytSdkUicInitInfoV5Ex* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
