// The encoding of all that players write, as the configuration names it.
#pragma once

#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/uic/engine/characters/text_encoding.h"

namespace kyt_sdk_impl {

// An operator may have configured a number that no encoding has: ask is_known().
inline TextEncoding game_encoding() {
  return TextEncoding{KytSdkFramework::get_uic_user_input_code()};
}

}  // namespace kyt_sdk_impl
