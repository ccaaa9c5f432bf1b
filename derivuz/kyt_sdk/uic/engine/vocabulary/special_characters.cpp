#include "derivuz/kyt_sdk/uic/engine/vocabulary/special_characters.h"

#include <algorithm>

#include "derivuz/kyt_sdk/uic/engine/characters/letters.h"
#include "derivuz/kyt_sdk/uic/engine/characters/next_character.h"

namespace kyt_sdk_impl {
namespace {

// Spaces and punctuation. Nobody knows any more why two letters of the N'Ko script are among them,
// U+07E6 and U+07E7.
constexpr struct {
  char16_t first, last;
} kAlwaysSpecial[] = {
    {0x0020, 0x002F}, {0x003A, 0x0040}, {0x005B, 0x0060}, {0x007B, 0x007E}, {0x07E6, 0x07E7},
    {0x2013, 0x2014}, {0x2018, 0x2019}, {0x3000, 0x3002}, {0x3008, 0x3010}, {0x3014, 0x3015},
};

}  // namespace

SpecialCharacters::SpecialCharacters(std::string_view file) {
  std::bitset<65536> listed;
  for (const auto& [first, last] : kAlwaysSpecial) {
    for (uint32_t unit = first; unit <= last; ++unit) listed.set(unit);
  }
  while (!file.empty()) {
    std::string_view token = file.substr(0, file.find('\n'));
    file.remove_prefix(std::min(token.size() + 1, file.size()));
    token.remove_prefix(std::min(token.find_first_not_of(" \t\r"), token.size()));
    token = token.substr(0, token.find_first_of(" \t\r"));
    if (token.empty()) continue;
    const Character character = Utf8Reader()(token.data(), token.data() + token.size());
    if (character.size == token.size() && character.value < 0x10000) listed.set(character.value);
  }
  // A full-width form is as special as its ASCII character.
  for (uint32_t unit = 0; unit < units_.size(); ++unit)
    units_[unit] = listed[unit] || listed[half_width(unit)];
}

}  // namespace kyt_sdk_impl
