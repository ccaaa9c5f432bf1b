// The verdicts on several texts as the server API hands them to the game: copied, where the tables
// of the text check give pointers. Compiled into game servers, so the layout never changes.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/base/account/public_account.h"

struct __attribute__((packed)) YufSdkUicBatchMultiTextResult {
  uint32_t scene_id;
  uint32_t check_ret;
  uint32_t evil_type;
  char evil_desc[512];
  char result_text[15000];
};

struct __attribute__((packed)) YufSdkUicJudgeResultInfoBatchMultiText {
  YufSdkAccount account;
  uint32_t result_code;
  char result_msg[128];
  uint32_t multi_text_cnt;
  YufSdkUicBatchMultiTextResult multi_text_array[10];
  uint32_t callback_data_len;
  char callback_data[1024];
};
static_assert(sizeof(YufSdkUicJudgeResultInfoBatchMultiText) == 156485);
