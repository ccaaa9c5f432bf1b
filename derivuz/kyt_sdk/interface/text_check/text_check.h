// What the tables of the text check share, whatever their records look like: how the check
// starts, and how its plugin gets a text.
//
//   KytSdkUicInputInfo input = adapt_uic_input_text_info(*text);
//   return kyt_sdk_uic_check_input(&input, UicMsgType::kChat);
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/text_check/to_game/routes.h"
#include "derivuz/kyt_sdk/uic/request/input_info.h"
#include "include/kyt_sdk/module_text_check.h"

namespace kyt_sdk_impl {

// What a check answers besides 0 and kInvalidCall: the plugin did not take the text.
inline constexpr int32_t kTextRefused = 2;

// Starts the text check, if it doesn't run yet: verdicts then go along `routes` for good. 0 or
// kCallFailed.
int32_t kyt_sdk_uic_init(const VerdictRoutes& routes);

// Looks the input over and hands it to the plugin: 0, kInvalidCall or kTextRefused.
int32_t kyt_sdk_uic_check_input(KytSdkUicInputInfo* input, UicMsgType type);

// The same without looking.
int32_t send_to_uic_plugin(UicMsgType type, void* record,
                           const char* function = calling_function());

// Whether the words to judge by are loaded. Answers as kyt_sdk_uic_check_input().
int32_t kyt_sdk_uic_check_plugin_ready(UicPluginReadyInfo* ready);

// Members of more than one table: their answers are those of include/kyt_sdk/text_check.h.
int32_t kyt_sdk_uic_judge_input_name(KytSdkUicNameUserInputInfo* name);
int32_t kyt_sdk_uic_judge_input_name_v4(KytSdkUicNameUserInputInfo* name);
int32_t kyt_sdk_uic_check_input_multi_text(const KytSdkUicMultiTextUserInputInfo* texts);
int32_t kyt_sdk_formbgame_uic_check_input_v2(const KytSdkFormbgameUicInputInfo* text);

}  // namespace kyt_sdk_impl
