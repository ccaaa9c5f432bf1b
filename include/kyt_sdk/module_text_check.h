// What a processing module for the text check is handed, and what it hands back. It is part of
// module.h; games need none of it. The library's own check works with the same records.
//
//   plugin_init    gets a UicInitRecord: keep its callback
//   on_client_msg  gets a UicClientMsg, whose type tells which record it has
//   the callback   takes a KytSdkUicCallbackInfo: call it once for each KytSdkUicInputInfo that you
//                  have taken, also if that has several texts. Don't call it for the types that end
//                  with Local, nor for a text that is only reported (kReportOnlyDoorLevel).
//
// Texts are in the encoding that the library's setting user_input_code_ names. They end with a NUL,
// in UTF-16 with a unit that is 0. Behind that, their fields may hold anything. Lengths count
// bytes, or 16-bit units of UTF-16. All records, and what their pointers lead to, are good during
// the call only. Their layout never changes.
#ifndef KYT_SDK_MODULE_TEXT_CHECK_H
#define KYT_SDK_MODULE_TEXT_CHECK_H

#ifndef __cplusplus
#error "This header is for C++."
#endif

#include "text_check_versions.h"

// What the game asks
// ------------------

enum class UicMsgType : uint32_t {
  kName = 0,   // a KytSdkUicNameCheckInfo, which is answered at once
  kReady = 4,  // a UicPluginReadyInfo, which is answered at once

  // All other types have a KytSdkUicInputInfo.
  kText = 1,
  kChat = 2,       // means the same as kText
  kCategory = 3,   // asks what kind of text it is
  kMultiText = 6,  // up to ten texts at once

  // These ask for a verdict by each topic of the setting local_engine_cfg_. It goes to the
  // callback. For a type that ends with Local, it goes to the input's result handler instead,
  // before the call returns. No game sends kIsolated or kIsolatedLocal.
  kIsolated = 7,
  kIsolatedLocal = 8,
  kIsolatedV5Ex = 9,
  kIsolatedV5ExLocal = 10,
  kIsolatedV4 = 11,
  kIsolatedV4Local = 12,
};

struct UicClientMsg {
  UicMsgType type;
  void* record;
};

class SyncCheckResultHandler;

constexpr uint32_t kMostTexts = 10;  // that one input may hold

// A text of the type kText, kChat or kCategory with this door level is only reported to the
// backend, and gets no verdict.
constexpr uint32_t kReportOnlyDoorLevel = 1023;

// A text to check, or up to ten, and who wrote it.
struct KytSdkUicInputInfo {
  // Makes every number 0 and every text empty. The rest of the texts' room is not cleared, since
  // that would take longer than most chat lines do.
  KytSdkUicInputInfo() {
    client_ip_[0] = req_id_[0] = msg_key_[0] = head_pic_url_[0] = callback_data_[0] = '\0';
    role_name_[0] = role_name_[1] = msg_[0] = msg_[1] = reserve_buf_[0] = reserve_buf_[1] = '\0';
  }

  char account_[65] = {};
  uint16_t account_type_ = 0;
  uint16_t plat_id_ = 0;
  uint32_t game_id_ = 0;
  uint32_t channel_id_ = 0;
  uint8_t unused_80_[128] = {};
  uint32_t world_id_ = 0;
  char unused_212_[64] = {};

  // The setting client_ip_type_: 1 is IPv4, 2 is IPv6. For kCategory and kMultiText it is 0.
  uint32_t client_ip_type_ = 0;
  char client_ip_[128];  // empty, but for the checks topic by topic
  uint32_t role_level_ = 0;
  uint64_t role_id_ = 0;
  uint32_t role_name_len_ = 0;
  char role_name_[1024];
  char req_id_[128];  // empty: the module that takes the text writes its own id here
  uint32_t area_id_ = 0;

  uint32_t msg_key_len_ = 0;
  char msg_key_[512];     // empty
  uint32_t msg_len_ = 0;  // 0 if only the text's NUL tells its length
  char msg_[2048];
  uint32_t door_level_ = 0;  // words below this level don't count
  uint32_t msg_scene_ = 0;

  // The setting per_user_input_code_: 0 GBK, 1 UTF-8, 2 UTF-16. For kCategory it is always 0, and
  // for kMultiText always 1. Don't read `msg_` by this number: the text's encoding is that of the
  // setting user_input_code_, and may be another one.
  uint32_t code_ = 0;
  uint32_t language_ = 0;
  char head_pic_url_[1024];

  // Give these bytes back with the verdict. They may hold a NUL, and fill their field.
  uint32_t callback_data_len_ = 0;
  char callback_data_[1024];

  // For the backend.
  uint32_t reserve_buf_len_ = 0;
  char reserve_buf_[4095];

  // For kMultiText: the game's own array.
  uint32_t multi_text_cnt_ = 0;
  const KytSdkUicMultiTextItem* multi_text_array_ = nullptr;

  // For the types that end with Local.
  SyncCheckResultHandler* result_handler_ = nullptr;
};

// The name of a player, checked at once.
struct KytSdkUicNameCheckInfo {
  struct Unused {
    uint16_t length;
    const char* bytes;
  };

  KytSdkAccount account_ = {};    // empty
  uint32_t text_type_ = 1;        // always 1
  uint32_t msg_result_flag_ = 0;  // the answer: a KytSdkUicVerdict
  uint8_t if_replace_ = 0;        // 1: mask what is dirty in `msg_`
  uint32_t msg_len_ = 0;          // the answer is one more than the length of the name
  char* msg_ = nullptr;           // the game's own text, perhaps without a NUL
  Unused unused_128_[2] = {};
  uint32_t door_level_ = 0;
  uint32_t dirty_level_ = 0;  // the answer: the level of the word that was found
  uint32_t language_ = 0;
};

// Whether texts can be judged.
struct UicPluginReadyInfo {
  uint32_t not_ready = 0;
  char reason[256] = {};
};

// What the game is told
// ---------------------

// A text checked by the words of one topic. In the names here, "IpIsolate" and "isolate" stand for
// the check topic by topic.
struct UicIpIsolateEntryResult {
  char name[128];
  uint32_t result_flag;
  uint32_t value;  // the number that the settings give to findings of this topic; 0 if clean
  uint32_t level;
  char check_desc[256];
  char text[2048];  // masked where it is dirty
};

// The verdicts by all topics. This record is too large for the stacks on which games call.
struct UicIpIsolateResult {
  uint32_t account_type;
  const char* account;
  uint32_t error_code;  // 0, or 500 when a check failed
  char error_msg[128];
  const char* request_id;
  UicIpIsolateEntryResult default_result;
  uint32_t topic_count;
  UicIpIsolateEntryResult topics[12];
  const char* callback_data;
  uint32_t callback_data_len;
};

enum class UicCallbackType : uint32_t {
  kAtOnce = 0,  // for a result handler
  kText = 1,
  kCategory = 2,
  kMultiText = 7,
  kIsolated = 9,
};

// The verdict on one input.
struct KytSdkUicCallbackInfo {
  // 1: the backend reported an error for several texts. 2: a local check failed.
  uint32_t result_code = 0;
  char result_msg[128] = "success";

  // Null for the checks topic by topic. For several texts, only the account and the callback data
  // are read.
  const KytSdkUicResultInfo* result_info = nullptr;
  UicCallbackType callback_type = UicCallbackType::kText;

  // For kCategory: what kind of text it is, and what shows it.
  uint32_t msg_judge_category = 0;
  uint16_t evil_len = 0;  // with the NUL
  const char* evil = nullptr;

  // 100 if nothing was found, 100007 if the library has found something, else what the backend
  // says.
  uint32_t label = 0;
  const char* check_desc = "";

  // For kMultiText.
  int32_t item_count = 0;
  KytSdkUicMultiTextResultItem items[kMostTexts] = {};

  // For kIsolated and kAtOnce.
  const UicIpIsolateResult* isolate_result = nullptr;
};

// Takes the verdict of a check that has to be over when the call returns.
class SyncCheckResultHandler {
 public:
  virtual ~SyncCheckResultHandler() = default;
  // Returns 0 when all went well.
  virtual int32_t handler(const KytSdkUicCallbackInfo& verdict) = 0;
};

// The way to the game's callback. It is good until the process ends.
struct UicInitRecord {
  // Returns what the game's callback returns. Returns a number other than 0 if the game can't be
  // called, as after a release.
  int32_t (*callback)(const KytSdkUicCallbackInfo* verdict);
};

#endif
