#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary_line.h"

#include <algorithm>

namespace kyt_sdk_impl {
namespace {

// isspace() won't do: if the game has set a locale, it may take bytes of UTF-8 for blanks.
constexpr std::string_view kBlanks = " \t\r\n\v\f";

void skip_blanks(std::string_view* line) {
  line->remove_prefix(std::min(line->find_first_not_of(kBlanks), line->size()));
}

std::string_view take_token(std::string_view* line) {
  skip_blanks(line);
  const std::string_view token = line->substr(0, line->find_first_of(kBlanks));
  line->remove_prefix(token.size());
  return token;
}

// Takes a number and returns its lowest 4 bits. Returns nothing if the next field doesn't begin
// with a number. As with scanf(), what stands right behind the number belongs to the next field.
std::optional<uint8_t> take_number(std::string_view* line) {
  skip_blanks(line);
  const bool negative = line->starts_with('-');
  if (negative || line->starts_with('+')) line->remove_prefix(1);
  const size_t digits = std::min(line->find_first_not_of("0123456789"), line->size());
  if (digits == 0) return std::nullopt;
  uint32_t value = 0;
  for (const char digit : line->substr(0, digits)) value = value * 10 + (digit - '0');
  line->remove_prefix(digits);
  return (negative ? -value : value) & 15;
}

}  // namespace

std::optional<VocabularyLine> parse_vocabulary_line(std::string_view line) {
  const auto level = take_number(&line);
  const std::string_view word = take_token(&line);
  const auto type = take_number(&line);
  if (!level || !type) return std::nullopt;

  WordInfo info{*level, *type, 0, 0, 0};
  for (uint8_t* field : {&info.local_language, &info.exclude_space_check, &info.word_type}) {
    const auto number = take_number(&line);
    if (!number) break;
    *field = *number;
  }
  return VocabularyLine{word.substr(0, word.find('|')), info};
}

}  // namespace kyt_sdk_impl
