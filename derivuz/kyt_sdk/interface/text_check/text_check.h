// What all tables of the text check use: the start of the check, and the way of a text to its
// plugin.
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

// Returned to the game if the plugin did not take the text, or could not answer.
inline constexpr int32_t kTextRefused = 2;

// Activates the plugin of the text check. Returns 0 or kCallFailed. The routes of the first call
// that succeeds are used until the process ends, and those of later calls are ignored.
int32_t kyt_sdk_uic_init(const VerdictRoutes& routes);

// Checks whether the input is valid (from_game/param.h), and hands it to the plugin. Returns 0,
// kInvalidCall or kTextRefused.
int32_t kyt_sdk_uic_check_input(KytSdkUicInputInfo* input, UicMsgType type);

// Hands a record to the plugin without that test. Returns 0 or kTextRefused.
int32_t send_to_uic_plugin(UicMsgType type, void* record,
                           const char* function = calling_function());

// Asks whether the vocabulary is loaded, and writes the answer into `*ready`. Returns 0,
// kInvalidCall for null, or kTextRefused.
int32_t kyt_sdk_uic_check_plugin_ready(UicPluginReadyInfo* ready);

// These functions are members of the tables that games get: include/kyt_sdk/text_check.h says what
// they return. If a name can't be judged, kyt_sdk_uic_judge_input_name() leaves the game's record
// as it is, and kyt_sdk_uic_judge_input_name_v4() writes into it all the same.
int32_t kyt_sdk_uic_judge_input_name(KytSdkUicNameUserInputInfo* name);
int32_t kyt_sdk_uic_judge_input_name_v4(KytSdkUicNameUserInputInfo* name);
int32_t kyt_sdk_uic_check_input_multi_text(const KytSdkUicMultiTextUserInputInfo* texts);
int32_t kyt_sdk_formbgame_uic_check_input_v2(const KytSdkFormbgameUicInputInfo* text);

}  // namespace kyt_sdk_impl
