// The verdicts of the text check, as its callback gets them. What pointers lead to is
// good during the call only.
#pragma once

#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"
#include "derivuz/kyt_sdk/uic/input_info.h"
#include "include/kyt_sdk/text_check_versions.h"

namespace kyt_sdk_impl {

// A text checked by the words of one topic.
struct UicIpIsolateEntryResult {
  char name[32] = {};
  uint32_t result_flag = 0;
  uint32_t value = 0;  // what the configuration has the topic report; 0 when clean
  uint32_t level = 0;
  alignas(char16_t) char text[2048] = {};  // masked where it is dirty
};

struct UicIpIsolateResult {
  static constexpr uint32_t kMostTopics = 12;

  uint32_t account_type = 0;
  const char* account = "";
  uint32_t error_code = 0;  // 500 when a check failed
  const char* error_msg = "succ";
  const char* request_id = "";
  UicIpIsolateEntryResult default_result;
  uint32_t topic_count = 0;
  UicIpIsolateEntryResult topics[kMostTopics];
  uint32_t callback_data_len = 0;
  const char* callback_data = "";
};

enum class UicCallbackType : uint32_t {
  kText = 1,
  kCategory = 2,
  kMultiText = 7,
  kIsolated = 9,
};

struct KytSdkUicCallbackInfo {
  // 1: the backend reported an error for a multi-text input. 2: a local check failed.
  uint32_t result_code = 0;
  const char* result_msg = "success";

  UicCallbackType callback_type = UicCallbackType::kText;

  // For isolated texts null; for several texts only the account and the callback data.
  const KytSdkUicResultInfo* result_info = nullptr;

  // What was found: 100 nothing, 100007 by the local check, else as the backend says.
  uint32_t label = 0;
  const char* check_desc = "";

  // What kind of text it is, and what shows it: for kCategory.
  uint32_t msg_judge_category = 0;
  uint16_t evil_len = 0;  // with the NUL
  const char* evil = nullptr;

  // For kMultiText.
  uint32_t item_count = 0;
  KytSdkUicMultiTextResultItem items[kMostTexts] = {};

  // For kIsolated.
  const UicIpIsolateResult* isolate_result = nullptr;
};

// Gets the verdict of a synchronous check before the call returns.
class SyncCheckResultHandler {
 public:
  virtual ~SyncCheckResultHandler() = default;
  // Answers 0 when all went well.
  virtual int32_t handler(const KytSdkUicCallbackInfo& verdict) = 0;
};

}  // namespace kyt_sdk_impl
