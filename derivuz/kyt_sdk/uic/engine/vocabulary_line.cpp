#include "derivuz/kyt_sdk/uic/engine/vocabulary_line.h"

#include <algorithm>

namespace kyt_sdk_impl {
namespace {

// Not isspace(): in some locales of the host it takes bytes of UTF-8 for blanks.
constexpr std::string_view kBlanks = " \t\r\n\v\f";

std::string_view take_token(std::string_view* line) {
  line->remove_prefix(std::min(line->find_first_not_of(kBlanks), line->size()));
  const std::string_view token = line->substr(0, line->find_first_of(kBlanks));
  line->remove_prefix(token.size());
  return token;
}

// A number's low 4 bits; nothing when the next field is none.
std::optional<uint8_t> take_number(std::string_view* line) {
  std::string_view token = take_token(line);
  const bool negative = token.starts_with('-');
  if (negative || token.starts_with('+')) token.remove_prefix(1);
  if (token.empty()) return std::nullopt;
  uint32_t value = 0;
  for (const char digit : token) {
    if (digit < '0' || digit > '9') return std::nullopt;
    value = value * 10 + (digit - '0');
  }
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
