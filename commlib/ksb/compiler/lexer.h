// Cuts the text of a .ksb file into words, numbers, texts and signs.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "commlib/ksb/compiler/fault.h"

namespace ksbc {

struct Token {
  enum Kind { word, number, text, sign, end };
  Kind kind;
  // A text has no quotes here. A backslash in it is left out, and the character behind it stays.
  std::string spelling;
  uint64_t value = 0;  // of a number
  Place place;
  bool starts_line;  // the first token on its line

  bool is(std::string_view expected) const { return kind != text && spelling == expected; }
};

// The last token is always `end`.
std::vector<Token> read_tokens(const std::string& file, std::string_view content);

}  // namespace ksbc
