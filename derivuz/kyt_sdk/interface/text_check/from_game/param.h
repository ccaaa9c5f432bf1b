// The last look at what a game wants to have checked, before the text check gets it.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl {

// Whether a text can be checked: 0, -1 without one or with a length that its field can't hold,
// -3 or -4 when the configuration names no kind of address or no encoding. An unknown language
// becomes 0, and the kind and the encoding go into the input.
int32_t check_param(KytSdkUicInputInfo* input);

// The same for several texts: 0, -7 without any, -8 for none or too many, -4 when the
// configuration says that they aren't UTF-8.
int32_t check_multi_text_param(KytSdkUicInputInfo* input);

}  // namespace kyt_sdk_impl
