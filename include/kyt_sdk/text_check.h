// The check of what players write: names, chat lines, and several texts at once.
//
//   static int32_t on_verdict(const KytSdkUicTextJudgeResultInfo* verdict) {
//     return my_show(verdict->account.account_, verdict->filtered_text);
//   }
//   ...
//   const KytSdkUicTextInitInfo callbacks = {on_verdict};
//   const KytSdkUicTextInterf* checks = kyt_sdk_get_uic_interf_text(&callbacks);
//
//   const KytSdkUicTextUserInputInfo line = {.account = ann, .text = "hello everybody"};
//   checks->check_input_text(&line);
//
// The backend judges a text. When it stays silent for half a second, or answers without a result,
// the library does so by the words in C:\TEMP\kytsdk_cfg\vocabulary.txt. By these it also judges
// all of a line with more than 1023 bytes, of which the backend sees only the beginning. Either way
// there is one verdict on each text that was taken, unless the library is released first. Without
// that file, and in the moment after the start in which it is loaded, every text is dirty to the
// library: self_check.h tells when it is there.
//
// The backend takes none of the following, so those words alone judge them:
//   - a line of a player whose account has 64 characters: 63 is its most
//   - a line in GBK or UTF-16 that has more than 1023 bytes in UTF-8, as 342 Chinese signs have
//   - several texts at once with more than some 60,000 bytes in all
// Where the backend is silent or wasn't asked, the verdict comes after that half a second, and so
// perhaps behind the one on the player's next line.
//
// Texts, role names and extra data are UTF-8, or what `user_input_code_` of the configuration says:
// GBK, or UTF-16, whose lengths count 16-bit units. A text ends at its first NUL, and nobody judges
// what stands behind it. Where a player's text may hold one, as in C++ or Go, refuse it.
//
// No text is refused for want of room while callbacks are being made. When more than 3000 wait, the
// library judges the oldest before their time; when more than 16,000 do, your call waits for it to
// catch up, a second at most.
//
// All of this works once the library was started (start.h). The functions return 0 when a text
// was taken. Else no verdict comes: 1 means that the record is wrong, 2 that the text could not be
// taken, and 3 that there was no memory for it.
//
// The two getters here go together, but not with those of text_check_topics.h or
// text_check_versions.h: the getter that a process calls first decides whose callbacks get the
// verdicts, and those of the others are lost.
#ifndef KYT_SDK_TEXT_CHECK_H
#define KYT_SDK_TEXT_CHECK_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

enum KytSdkUicVerdict {
  KYT_SDK_UIC_CLEAN = 0,
  KYT_SDK_UIC_EVIL = 1,  // dirty, and of the worst kind
  KYT_SDK_UIC_DIRTY = 2,

  // The same after a silence of the backend, where the configuration tells them apart.
  KYT_SDK_UIC_CLEAN_LATE = 10,
  KYT_SDK_UIC_EVIL_LATE = 11,
  KYT_SDK_UIC_DIRTY_LATE = 12
};

enum KytSdkUicLanguage {
  KYT_SDK_UIC_ANY_LANGUAGE = 0,
  KYT_SDK_UIC_ENGLISH = 1,
  KYT_SDK_UIC_TRADITIONAL_CHINESE = 2,
  KYT_SDK_UIC_SIMPLIFIED_CHINESE = 4
};

// Names and chat lines
// --------------------

typedef struct KYT_SDK_PACKED KytSdkUicNameUserInputInfo {
  uint32_t msg_len;     // of the name, without its NUL: at most 1023
  char* msg;            // the name, masked in place if you ask for it
  uint32_t door_level;  // words below this level don't count
  uint8_t if_replace;   // 1: mask what is dirty

  // The answer. The length then counts the NUL too.
  uint32_t msg_result_flag;  // a KytSdkUicVerdict
  uint32_t dirty_level;      // of the word that was found
} KytSdkUicNameUserInputInfo;

// What is longer than it says here is cut, and a text behind a whole character.
typedef struct KYT_SDK_PACKED KytSdkUicTextUserInputInfo {
  KytSdkAccount account;
  uint32_t scene_id;  // where in the game: agree on the numbers with the provider
  uint32_t role_level;
  const char* role_name;     // 1023 bytes
  const char* head_pic_url;  // 1023 bytes
  const char* text;          // 2047 bytes
  uint32_t language;
  const char* extra_data;     // for the backend: 4094 bytes
  const char* callback_data;  // comes back with the verdict: any 1023 bytes
  uint16_t callback_data_len;
} KytSdkUicTextUserInputInfo;

typedef struct KYT_SDK_PACKED KytSdkUicTextJudgeResultInfo {
  uint32_t err_code;  // 0, or 2 when nobody could judge the text
  const char* err_msg;
  KytSdkAccount account;
  uint32_t check_result;  // a KytSdkUicVerdict
  uint32_t lable;         // 100 clean, 100007 dirty to the library, else as the backend says
  const char* check_desc;
  const char* filtered_text;  // the text, masked where it is dirty
  const char* callback_data;
  uint32_t callback_data_len;
} KytSdkUicTextJudgeResultInfo;

typedef struct KytSdkUicTextInitInfo {
  int32_t (*on_text_judge_result)(const KytSdkUicTextJudgeResultInfo* verdict);
} KytSdkUicTextInitInfo;

typedef struct KytSdkUicTextInterf {
  // Answers at once, by the words that the library has loaded. 2 while it has none, and after the
  // release: the record and the name are then as you gave them, so look at the result first.
  int32_t (*judge_input_name)(KytSdkUicNameUserInputInfo* name);

  // The verdict comes to the callback. Where the library judges, words count from level 1 on.
  int32_t (*check_input_text)(const KytSdkUicTextUserInputInfo* text);
} KytSdkUicTextInterf;

// Returns null without a callback, or when the check could not start: the backend has yet to be
// reached, or C:\TEMP\kytsdk_cfg\ can't be written. The game may try again. Another call replaces
// the callback.
const KytSdkUicTextInterf* kyt_sdk_get_uic_interf_text(const KytSdkUicTextInitInfo* callbacks);

// Several texts at once
// ---------------------

// A text, such as a post, and what belongs to it. Only a game whose texts are UTF-8 can check
// several at once: any other gets 1.
typedef struct KYT_SDK_PACKED KytSdkUicMultiTextItem {
  uint32_t scene_id;
  const char* text;          // 14999 bytes
  const char* title;         // 299 bytes
  const char* introduction;  // 999 bytes
  uint32_t language;
  const char* extra_data;  // 4094 bytes
} KytSdkUicMultiTextItem;

typedef struct KYT_SDK_PACKED KytSdkUicMultiTextUserInputInfo {
  KytSdkAccount account;
  uint32_t role_level;
  const char* role_name;
  const char* head_pic_url;
  uint32_t multi_text_cnt;  // 1 to 10
  KytSdkUicMultiTextItem multi_text_array[10];
  const char* callback_data;
  uint32_t callback_data_len;
} KytSdkUicMultiTextUserInputInfo;

typedef struct KYT_SDK_PACKED KytSdkUicMultiTextResultItem {
  uint32_t scene_id;
  uint32_t check_ret;  // a KytSdkUicVerdict
  uint32_t evil_type;  // as `lable` above
  const char* evil_desc;
  const char* result_text;  // masked where it is dirty
} KytSdkUicMultiTextResultItem;

typedef struct KYT_SDK_PACKED KytSdkUicMultiTextJudgeResultInfo {
  uint32_t result_code;  // 0, 1 when the backend failed, or 2 when nobody could judge a text
  const char* result_msg;
  KytSdkAccount account;
  uint32_t multi_text_cnt;  // when the backend failed, perhaps fewer than you gave, or none
  KytSdkUicMultiTextResultItem multi_text_array[10];
  const char* callback_data;
  uint32_t callback_data_len;
} KytSdkUicMultiTextJudgeResultInfo;

typedef struct KytSdkUicMultiTextInitInfo {
  int32_t (*on_multi_text_judge_result)(const KytSdkUicMultiTextJudgeResultInfo* verdicts);
} KytSdkUicMultiTextInitInfo;

typedef struct KytSdkUicMultiTextInterf {
  // One call of the callback brings the verdicts on all texts, in their order.
  int32_t (*check_input_multi_text)(const KytSdkUicMultiTextUserInputInfo* texts);
} KytSdkUicMultiTextInterf;

const KytSdkUicMultiTextInterf* kyt_sdk_get_uic_interf_multi_text(
    const KytSdkUicMultiTextInitInfo* callbacks);

KYT_SDK_END_DECLARATIONS

#endif
