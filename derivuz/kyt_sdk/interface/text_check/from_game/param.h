// Checks whether a game's input is valid, and completes it, before the text check's plugin gets it.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/uic/request/input_info.h"

namespace kyt_sdk_impl {

// For one text. Writes the settings client_ip_type_ and per_user_input_code_ into the input, and
// replaces an unknown language by 0. Returns 0, or
//
//   -1  if the input is null, if a text leaves no room for a NUL in its array, or if there is more
//       callback data than its array holds
//   -3  if the setting client_ip_type_ names no known kind of address
//   -4  if the setting per_user_input_code_ names no known encoding
int32_t check_param(KytSdkUicInputInfo* input);

// For several texts. Writes the setting user_input_code_ into the input. Returns 0, or
//
//   -7  if the input or its array of texts is null
//   -8  if the number of texts is 0 or above kMostTexts
//   -4  if the setting user_input_code_ isn't UTF-8
int32_t check_multi_text_param(KytSdkUicInputInfo* input);

}  // namespace kyt_sdk_impl
