// SpecialCharacters: what players put between the letters of a dirty word, as in "b-a.d". One of
// the looks at a text leaves them out (looks.h).
//
// Spaces and most punctuation are always special, but not “ ” … · • and 】, for example. A
// special-words file, in UTF-8, adds to them: the first token of each line, if it is a single
// character of no more than three bytes.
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
