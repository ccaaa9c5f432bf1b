// Converts the records of the check topic by topic into the one that the text check's plugin takes.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/request/input_info.h"
#include "include/kyt_sdk/text_check_topics.h"
#include "include/kyt_sdk/text_check_versions.h"

namespace kyt_sdk_impl::KytSdkUicParamAdapterV5 {

// Both return 0, or -1 with the reason in `*error`.
int32_t adapter_input_text_v4(const KytSdkUicTextInputInfoV4& from, KytSdkUicInputInfo* input,
                              const char** error);
int32_t adapter_input_text_v5_ex(const KytSdkUicTextInputInfoV5Ex& from, KytSdkUicInputInfo* input,
                                 const char** error);

}  // namespace kyt_sdk_impl::KytSdkUicParamAdapterV5
