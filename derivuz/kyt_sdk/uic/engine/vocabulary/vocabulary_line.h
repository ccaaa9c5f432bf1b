// One line of a vocabulary file: a dirty word in UTF-8, and when it counts.
//
//   LEVEL WORD TYPE [LANGUAGE [ANYWHERE [WORD_TYPE]]]      12 word 1 0 1 3
//
// Blanks separate the fields, and a '|' ends the word. Only the lowest 4 bits of a number count. A
// number that is missing is 0.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string_view>

namespace kyt_sdk_impl {

// The rules of one line: when its word counts. A word may stand in several lines. Its rules are
// then sorted by the first field, those with an equal one by the second, and so on; and they are
// applied in this order.
struct WordInfo {
  uint8_t level;                // the word counts for callers whose door level is no higher
  uint8_t type;                 // only matters for the order
  uint8_t local_language;       // 0: counts in every language
  uint8_t exclude_space_check;  // 0: a word of letters only counts where it stands alone
  uint8_t word_type;            // 0: counts whatever word types the caller asks for

  auto operator<=>(const WordInfo&) const = default;
};

struct VocabularyLine {
  std::string_view word;
  WordInfo info;
};

// Returns nothing unless the line begins with a LEVEL, a WORD and a TYPE.
std::optional<VocabularyLine> parse_vocabulary_line(std::string_view line);

}  // namespace kyt_sdk_impl
