// The check of what players write: names, chat lines, and several texts at once.
//
//   static int32_t on_verdict(const KytSdkUicTextJudgeResultInfo* verdict) {
//     if (verdict->err_code != 0) return 0;  // nobody could judge the line: don't show it
//     return my_show(verdict->account.account_, verdict->filtered_text);
//   }
//   ...
//   const KytSdkUicTextInitInfo callbacks = {on_verdict};
//   const KytSdkUicTextInterf* checks = kyt_sdk_get_uic_interf_text(&callbacks);
//
//   const KytSdkUicTextUserInputInfo line = {.account = ann, .text = "hello everybody"};
//   checks->check_input_text(&line);
//
// The backend judges a text. If it doesn't answer within half a second, or answers without a
// result, the library judges by the words in C:\TEMP\kytsdk_cfg\vocabulary.txt. The operator can
// change that time, or have the library judge all texts. Either way there is one verdict on each
// text that was taken, unless the library is released first.
//
// As long as the library has no words, every text is dirty to it: self_check.h tells when they are
// loaded. But if the operator has set if_shield_when_reload_ to 0, every text is clean to it while
// it loads its first words.
//
// The backend takes none of the following, so the library judges it when that half a second is
// over:
//   - a line of a player whose account has 64 characters
//   - a line in GBK or UTF-16 that has more than 1023 bytes in UTF-8, as 342 Chinese signs have
//   - several texts at once with more than some 60,000 bytes in all
// Such a verdict may come after the one on the player's next line. Of a line in UTF-8 with more
// than 1023 bytes, the backend sees only the beginning. So the library judges the line, too, and
// the line is dirty if either of them finds something.
//
// Texts, role names and extra data are UTF-8, or what the setting `user_input_code_` says: GBK, or
// UTF-16, whose lengths count 16-bit units. A text ends at its first NUL, and nobody judges what
// stands behind that. Where a player's text may hold a NUL, as in C++ or Go, refuse it.
//
// When some 3000 texts wait for a verdict, the library judges the oldest before their half a second
// is over. When some 16,000 wait, your call waits until there are fewer, but a second at most. Long
// texts reach both limits sooner.
//
// All of this works once the library was started (start.h). The functions return 0 when a text was
// taken. Any other result means that no verdict comes: 1 that the record is wrong, 2 that the text
// could not be taken, since the game never calls proc() for example, and 3 that there was no
// memory. After a release, a function whose verdict comes to a callback returns 0 as well, but no
// verdict comes.
//
// The two getters here go together, but not with those of text_check_topics.h or
// text_check_versions.h: the getter that succeeds first decides whose callbacks get the verdicts,
// and the verdicts for the others are lost.
#ifndef KYT_SDK_TEXT_CHECK_H
#define KYT_SDK_TEXT_CHECK_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

enum KytSdkUicVerdict {
  KYT_SDK_UIC_CLEAN = 0,
  KYT_SDK_UIC_EVIL = 1,  // dirty, and worse: a word of level 15, for example
  KYT_SDK_UIC_DIRTY = 2,

  // These mean the same, and also that the library has judged in place of the backend. They only
  // come if the operator has set if_return_timeout_err_code_ to 1.
  KYT_SDK_UIC_CLEAN_LATE = 10,
  KYT_SDK_UIC_EVIL_LATE = 11,
  KYT_SDK_UIC_DIRTY_LATE = 12
};

// The language of a text. A word of the vocabulary counts in one language or in all. With
// KYT_SDK_UIC_ANY_LANGUAGE, only the words that count in all languages are looked for: take it if
// you don't know the language. Names are always checked so.
enum KytSdkUicLanguage {
  KYT_SDK_UIC_ANY_LANGUAGE = 0,
  KYT_SDK_UIC_ENGLISH = 1,
  KYT_SDK_UIC_TRADITIONAL_CHINESE = 2,
  KYT_SDK_UIC_SIMPLIFIED_CHINESE = 4
};

// Names and chat lines
// --------------------

typedef struct KYT_SDK_PACKED KytSdkUicNameUserInputInfo {
  // Before the call, the length of the name without its NUL: at most 1023. After the call, one more
  // than the length of the name, also if no NUL stands behind it. If the name is empty, this stays
  // 0.
  uint32_t msg_len;
  char* msg;  // the name

  // Each word of the vocabulary has a level from 0 to 15. Words below this level don't count, so
  // with 0 all do: take that unless the provider names another number.
  uint32_t door_level;
  uint8_t if_replace;  // 1: what is dirty in `msg` is masked with '*'

  // The answer. Go by msg_result_flag: dirty_level can be 0 even if the name is evil.
  uint32_t msg_result_flag;  // a KytSdkUicVerdict
  uint32_t dirty_level;      // the level of the word that was judged last
} KytSdkUicNameUserInputInfo;

// Each text may have as many bytes as its comment says. The rest is cut off, and so is a character
// that is left incomplete by that.
typedef struct KYT_SDK_PACKED KytSdkUicTextUserInputInfo {
  KytSdkAccount account;
  uint32_t scene_id;  // where in the game the text stands: the provider has the numbers
  uint32_t role_level;
  const char* role_name;      // 1023 bytes
  const char* head_pic_url;   // 1023 bytes
  const char* text;           // 2047 bytes
  uint32_t language;          // a KytSdkUicLanguage
  const char* extra_data;     // for the backend: 4094 bytes
  const char* callback_data;  // comes back with the verdict: any 1023 bytes
  uint16_t callback_data_len;
} KytSdkUicTextUserInputInfo;

// If `err_code` isn't 0, nobody could judge the text: don't show it. Its `filtered_text` may lack
// the masks.
typedef struct KYT_SDK_PACKED KytSdkUicTextJudgeResultInfo {
  uint32_t err_code;
  const char* err_msg;
  KytSdkAccount account;
  uint32_t check_result;  // a KytSdkUicVerdict
  uint32_t lable;         // 100 clean, 100007 dirty to the library, else what the backend says
  const char* check_desc;
  const char* filtered_text;  // the text, masked where it is dirty
  const char* callback_data;
  uint32_t callback_data_len;
} KytSdkUicTextJudgeResultInfo;

typedef struct KytSdkUicTextInitInfo {
  int32_t (*on_text_judge_result)(const KytSdkUicTextJudgeResultInfo* verdict);
} KytSdkUicTextInitInfo;

typedef struct KytSdkUicTextInterf {
  // Judges a name at once, by the words that the library has loaded. Returns 2 if it can't, as
  // after the release, or while there are no words (but see if_shield_when_reload_ above). The
  // record and the name are then as you gave them, and look clean: so look at the result first, and
  // refuse the name or ask again later.
  int32_t (*judge_input_name)(KytSdkUicNameUserInputInfo* name);

  // The verdict comes to the callback. Where the library judges, words of level 0 don't count.
  int32_t (*check_input_text)(const KytSdkUicTextUserInputInfo* text);
} KytSdkUicTextInterf;

// Returns null without a callback, or when the check could not start: the backend was not reached
// yet, for example, or the game lacks the right to read and write C:\TEMP\kytsdk_cfg\ and the
// vocabulary.txt in it. Then call it again every few seconds, and show no texts until it succeeds.
// The log says what the operator has to mend. Another call replaces the callback. If the settings
// name databases (config_from_mysql_), a call can take seconds.
const KytSdkUicTextInterf* kyt_sdk_get_uic_interf_text(const KytSdkUicTextInitInfo* callbacks);

// Several texts at once
// ---------------------

// A text, such as a post, and what belongs to it. Only a game whose texts are UTF-8 can have
// several checked at once: in any other, the call returns 1.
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

// The verdict on a text with its title and its introduction. Only the text comes back masked. So
// unless `check_ret` is KYT_SDK_UIC_CLEAN, don't show the title and the introduction.
typedef struct KYT_SDK_PACKED KytSdkUicMultiTextResultItem {
  uint32_t scene_id;
  uint32_t check_ret;  // one of the first three of KytSdkUicVerdict
  uint32_t evil_type;  // what `lable` is above
  const char* evil_desc;
  const char* result_text;  // the text, masked where it is dirty
} KytSdkUicMultiTextResultItem;

// If `result_code` isn't 0, show none of the texts: it is 1 when the backend has failed, and 2 when
// nobody could judge one of them.
typedef struct KYT_SDK_PACKED KytSdkUicMultiTextJudgeResultInfo {
  uint32_t result_code;
  const char* result_msg;
  KytSdkAccount account;
  uint32_t multi_text_cnt;  // how many verdicts; if `result_code` is 1, perhaps fewer than texts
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
