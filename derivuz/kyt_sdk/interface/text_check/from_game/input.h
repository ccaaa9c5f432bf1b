// Converts the records in which games pass texts into the one that the text check's plugin takes:
//
//   KytSdkFormbgameUicInputInfo ──▶ KytSdkUicChatUserInputInfo ──▶ KytSdkUicInputInfo
//
// Texts that are too long are cut. A null text becomes an empty one.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "derivuz/kyt_sdk/uic/request/input_info.h"
#include "include/kyt_sdk/text_check.h"
#include "include/kyt_sdk/text_check_versions.h"

namespace kyt_sdk_impl::KytSdkUicParamAdapter {

// Copies the record of an older game. Such a record ends before `language`, so that member isn't
// read, and is 0 in the copy.
template <class Record>
Record without_language(const Record& from) {
  Record copy = {};
  memcpy(&copy, &from, offsetof(Record, language));
  return copy;
}

// Returns 0, or kInvalidCall if the openid is missing, too long, or contains a NUL.
int32_t adapt_formbgame_uic_input_info(const KytSdkFormbgameUicInputInfo& from,
                                       KytSdkUicChatUserInputInfo* chat);

KytSdkUicInputInfo adapt_uic_input_info(const KytSdkUicChatUserInputInfo& from);
KytSdkUicInputInfo adapt_uic_input_text_info(const KytSdkUicTextUserInputInfo& from);

// The results of these two point to the texts in `from`, and are valid only as long as those are.
KytSdkUicInputInfo adapt_uic_input_multi_text_info(const KytSdkUicMultiTextUserInputInfo& from);
KytSdkUicNameCheckInfo adapt_uic_input_name_info(const KytSdkUicNameUserInputInfo& from);

}  // namespace kyt_sdk_impl::KytSdkUicParamAdapter
