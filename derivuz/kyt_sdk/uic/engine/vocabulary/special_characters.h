// SpecialCharacters: what players put between the letters of a dirty word, as in
// "b-a.d". The mixture check leaves them out.
//
// Blanks and punctuation belong to them always; a special-words file adds to them:
// the first token of each line, in UTF-8, when it is a single character.
#pragma once

#include <bitset>
#include <string_view>

namespace kyt_sdk_impl {

class SpecialCharacters {
 public:
  explicit SpecialCharacters(std::string_view file = {});

  bool contains(char16_t unit) const { return units_[unit]; }

 private:
  std::bitset<65536> units_;
};

}  // namespace kyt_sdk_impl
