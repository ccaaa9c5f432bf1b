// The verdicts of the text check as games get them: each record that a version of the interface
// knows, filled from the one that the plugin hands out.
//
// What they point to is the plugin's: good for as long as its own record.
#pragma once

#include "include/kyt_sdk/module_text_check.h"
#include "include/kyt_sdk/server_api.h"
#include "include/kyt_sdk/text_check.h"
#include "include/kyt_sdk/text_check_topics.h"
#include "include/kyt_sdk/text_check_versions.h"

namespace kyt_sdk_impl {

// These need the verdict's `result_info`.
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicMultiTextJudgeResultInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkFormbgameUicJudgeResultInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkFormbgameUicCategoryResultInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicResultInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicChatJudgeCategoryInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, YufSdkUicJudgeResultInfoBatchMultiText* record);

// These need its `isolate_result`.
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultInfoV4* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultInfoV5Ex* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultRefV5Ex* record);

}  // namespace kyt_sdk_impl
