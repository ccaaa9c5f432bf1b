// From the records in which games pass texts to those that the text check takes.
//
//   by openid ──▶ KytSdkUicChatUserInputInfo ──▶ KytSdkUicInputInfo ──▶ check_param()
//
// What is too long is cut; null is empty.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "derivuz/kyt_sdk/uic/request/input_info.h"
#include "include/kyt_sdk/text_check.h"
#include "include/kyt_sdk/text_check_versions.h"

namespace kyt_sdk_impl::KytSdkUicParamAdapter {

// The record of an older game ends before its language: that is not read, and is 0 in the copy.
template <class Record>
Record without_language(const Record& from) {
  Record copy = {};
  memcpy(&copy, &from, offsetof(Record, language));
  return copy;
}

// 0, or kInvalidCall for an openid that can't be one.
int32_t adapt_formbgame_uic_input_info(const KytSdkFormbgameUicInputInfo& from,
                                       KytSdkUicChatUserInputInfo* chat);

KytSdkUicInputInfo adapt_uic_input_info(const KytSdkUicChatUserInputInfo& from);
KytSdkUicInputInfo adapt_uic_input_text_info(const KytSdkUicTextUserInputInfo& from);

// These two lead to the caller's texts.
KytSdkUicInputInfo adapt_uic_input_multi_text_info(const KytSdkUicMultiTextUserInputInfo& from);
KytSdkUicNameCheckInfo adapt_uic_input_name_info(const KytSdkUicNameUserInputInfo& from);

}  // namespace kyt_sdk_impl::KytSdkUicParamAdapter
