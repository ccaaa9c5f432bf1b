// One line of a vocabulary file: a dirty word in UTF-8, and when it counts.
//
//   LEVEL WORD TYPE [LANGUAGE [ANYWHERE [WORD_TYPE]]]      12 word 1 0 1 3
//
// Blanks set the fields apart, and a '|' ends the word. Numbers keep their low 4
// bits; what is missing is 0.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string_view>

namespace kyt_sdk_impl {

// The rules of one line. Those of one word are applied in this order, field by field.
struct WordInfo {
  uint8_t level;                // counts for callers whose door level is no higher
  uint8_t type;                 // orders the rules, no more
  uint8_t local_language;       // 0: counts in every language
  uint8_t exclude_space_check;  // 0: a word of letters must stand alone
  uint8_t word_type;            // 0: counts whatever word types the caller asks for

  auto operator<=>(const WordInfo&) const = default;
};

struct VocabularyLine {
  std::string_view word;
  WordInfo info;
};

// Nothing when the line has fewer than three fields.
std::optional<VocabularyLine> parse_vocabulary_line(std::string_view line);

}  // namespace kyt_sdk_impl
