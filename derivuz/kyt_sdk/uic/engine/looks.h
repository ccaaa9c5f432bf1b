// The four ways in which a check looks at a text. Each sees a 16-bit unit as another
// one, or leaves it out: then it gives 0.
#pragma once

#include "derivuz/kyt_sdk/uic/engine/characters/letters.h"
#include "derivuz/kyt_sdk/uic/engine/characters/simplified_characters.h"
#include "derivuz/kyt_sdk/uic/engine/vocabulary/special_characters.h"

namespace kyt_sdk_impl {

struct LookAtAll {
  char16_t operator()(char16_t unit) const { return lower_case(unit); }
};

struct LookAtLetters {
  char16_t operator()(char16_t unit) const {
    const char16_t letter = half_width_letter(unit);
    return is_letter(letter) ? lower_case(letter) : 0;
  }
};

struct LookAtChinese {
  char16_t operator()(char16_t unit) const { return is_chinese(unit) ? simplified(unit) : 0; }
};

// Everything but the special characters.
struct LookAtMixture {
  const SpecialCharacters& special_characters;

  char16_t operator()(char16_t unit) const {
    return special_characters.contains(unit) ? 0 : lower_case(unit);
  }
};

}  // namespace kyt_sdk_impl
