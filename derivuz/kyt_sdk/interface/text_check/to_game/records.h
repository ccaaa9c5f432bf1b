// Converts a verdict of the text check's plugin into the records in which games get it. Each
// version of the interface has a record of its own.
//
// A record that has pointers to texts is valid only as long as `verdict` is: those texts aren't
// copied.
#pragma once

#include "include/kyt_sdk/module_text_check.h"
#include "include/kyt_sdk/server_api.h"
#include "include/kyt_sdk/text_check.h"
#include "include/kyt_sdk/text_check_topics.h"
#include "include/kyt_sdk/text_check_versions.h"

namespace kyt_sdk_impl {

// In these, `verdict.result_info` must not be null.
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicMultiTextJudgeResultInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkFormbgameUicJudgeResultInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkFormbgameUicCategoryResultInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicResultInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicChatJudgeCategoryInfo* record);
void fill(const KytSdkUicCallbackInfo& verdict, YufSdkUicJudgeResultInfoBatchMultiText* record);

// In these, `verdict.isolate_result` must not be null.
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultInfoV4* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultInfoV5Ex* record);
void fill(const KytSdkUicCallbackInfo& verdict, KytSdkUicTextJudgeResultRefV5Ex* record);

}  // namespace kyt_sdk_impl
