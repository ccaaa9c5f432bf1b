// The four ways in which a check looks at a text. For each 16-bit unit of the text, a look returns
// the unit to search for in its place, or 0 to leave it out.
#pragma once

#include "derivuz/kyt_sdk/uic/engine/characters/letters.h"
#include "derivuz/kyt_sdk/uic/engine/characters/simplified_characters.h"
#include "derivuz/kyt_sdk/uic/engine/vocabulary/special_characters.h"

namespace kyt_sdk_impl {

// The text as it stands, in lower case.
struct LookAtAll {
  char16_t operator()(char16_t unit) const { return lower_case(unit); }
};

// The Latin letters alone, full-width ones as ASCII.
struct LookAtLetters {
  char16_t operator()(char16_t unit) const {
    const char16_t letter = half_width(unit);
    return is_letter(letter) ? lower_case(letter) : 0;
  }
};

// The Chinese characters alone, in their simplified forms.
struct LookAtChinese {
  char16_t operator()(char16_t unit) const { return is_chinese(unit) ? simplified(unit) : 0; }
};

// The mixture: everything but the special characters.
struct LookAtMixture {
  const SpecialCharacters& special_characters;

  char16_t operator()(char16_t unit) const {
    return special_characters.contains(unit) ? 0 : lower_case(unit);
  }
};

}  // namespace kyt_sdk_impl
