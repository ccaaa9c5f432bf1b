// What a processing module for the text check is handed, and what it hands back. It is part of
// module.h; games need none of it. The library's own check works with the same records.
//
//   plugin_init    gets a UicInitRecord: keep its callback
//   on_client_msg  gets a UicClientMsg, whose type tells its record
//   the callback   takes a KytSdkUicCallbackInfo for each text that was taken
//
// Texts are in the game's encoding and end with a NUL, in UTF-16 with a unit that is 0; behind that
// their fields may hold anything. Lengths count bytes, or units of UTF-16. All records, and what
// their pointers lead to, are good during the call only. Their layout never changes.
#ifndef KYT_SDK_MODULE_TEXT_CHECK_H
#define KYT_SDK_MODULE_TEXT_CHECK_H

#ifndef __cplusplus
#error "This header is for C++."
#endif

#include "text_check_versions.h"

// What the game asks
// ------------------

enum class UicMsgType : uint32_t {
  kName = 0,       // KytSdkUicNameCheckInfo: answered at once
  kText = 1,       // KytSdkUicInputInfo, as for all below but kReady
  kChat = 2,       // the same as kText
  kCategory = 3,   // the backend says what kind of text it is
  kReady = 4,      // UicPluginReadyInfo: answered at once
  kMultiText = 6,  // up to ten texts at once

  // Checked for each topic of the configuration. The verdict goes to the callback, or, for the
  // kLocal ones, to the input's result handler before the call returns.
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

// A door level that asks for no verdict: the text is only reported to the backend.
constexpr uint32_t kReportOnlyDoorLevel = 1023;

// A text to check, or up to ten, and who wrote it.
struct KytSdkUicInputInfo {
  // Every number is 0 and every text empty. Most of the record is room that a chat line doesn't
  // fill, and that is not touched.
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
  uint32_t client_ip_type_ = 0;  // as configured: 1 or 2
  char client_ip_[128];          // only the checks topic by topic know it
  uint32_t role_level_ = 0;
  uint64_t role_id_ = 0;
  uint32_t role_name_len_ = 0;
  char role_name_[1024];
  char req_id_[128];  // empty: who takes the text names it here
  uint32_t area_id_ = 0;

  uint32_t msg_key_len_ = 0;
  char msg_key_[512];     // empty
  uint32_t msg_len_ = 0;  // 0 when the text's end alone tells its length
  char msg_[2048];
  uint32_t door_level_ = 0;  // words below this level don't count
  uint32_t msg_scene_ = 0;
  uint32_t code_ = 0;  // as configured: 0 GBK, 1 UTF-8, 2 UTF-16
  uint32_t language_ = 0;
  char head_pic_url_[1024];

  // Comes back with the verdict. May hold any bytes, and fill its field.
  uint32_t callback_data_len_ = 0;
  char callback_data_[1024];

  // For the backend.
  uint32_t reserve_buf_len_ = 0;
  char reserve_buf_[4095];

  // For kMultiText: the game's own array.
  uint32_t multi_text_cnt_ = 0;
  const KytSdkUicMultiTextItem* multi_text_array_ = nullptr;

  // For the kLocal types.
  SyncCheckResultHandler* result_handler_ = nullptr;
};

// The name of a player, checked at once.
struct KytSdkUicNameCheckInfo {
  struct Unused {
    uint16_t length;
    const char* bytes;
  };

  KytSdkAccount account_ = {};  // empty
  uint32_t text_type_ = 1;
  uint32_t msg_result_flag_ = 0;  // the answer: a KytSdkUicVerdict
  uint8_t if_replace_ = 0;
  uint32_t msg_len_ = 0;  // the answer's counts the NUL too
  char* msg_ = nullptr;   // the game's own text, perhaps without a NUL: masked in place if asked to
  Unused unused_128_[2] = {};
  uint32_t door_level_ = 0;
  uint32_t dirty_level_ = 0;  // the answer: the level of the word that was found
  uint32_t language_ = 0;
};

// Whether texts can be judged yet.
struct UicPluginReadyInfo {
  uint32_t not_ready = 0;
  char reason[256] = {};
};

// What the game is told
// ---------------------

// A text checked by the words of one topic.
struct UicIpIsolateEntryResult {
  char name[128];
  uint32_t result_flag;
  uint32_t value;  // what the configuration has the topic report; 0 when clean
  uint32_t level;
  char check_desc[256];
  char text[2048];  // masked where it is dirty
};

// Too large for the stacks that games call on.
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

  // For isolated texts null; for several texts only the account and the callback data.
  const KytSdkUicResultInfo* result_info = nullptr;
  UicCallbackType callback_type = UicCallbackType::kText;

  // For kCategory: what kind of text it is, and what shows it.
  uint32_t msg_judge_category = 0;
  uint16_t evil_len = 0;  // with the NUL
  const char* evil = nullptr;

  // What was found: 100 nothing, 100007 by the local check, else as the backend says.
  uint32_t label = 0;
  const char* check_desc = "";

  // For kMultiText.
  int32_t item_count = 0;
  KytSdkUicMultiTextResultItem items[kMostTexts] = {};

  // For kIsolated and kAtOnce.
  const UicIpIsolateResult* isolate_result = nullptr;
};

// Gets the verdict of a synchronous check before the call returns.
class SyncCheckResultHandler {
 public:
  virtual ~SyncCheckResultHandler() = default;
  // Answers 0 when all went well.
  virtual int32_t handler(const KytSdkUicCallbackInfo& verdict) = 0;
};

// The way to the game's callback, good until the process ends. It answers what the game does.
struct UicInitRecord {
  int32_t (*callback)(const KytSdkUicCallbackInfo* verdict);
};

#endif
