// A value's text is a row of tokens, separated by blanks, tabs and line ends. Every converter takes
// its tokens from here, so numbers, dates and addresses all treat a missing text, a default and a
// failure alike.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

// Returns the next token, ends it with a NUL in place, and moves `*rest` behind it. Returns null
// when no token is left.
inline char* next_token(char** rest) {
  constexpr char kSeparators[] = " \r\n\t";
  char* token = *rest + std::strspn(*rest, kSeparators);
  if (*token == '\0') return nullptr;
  char* end = token + std::strcspn(token, kSeparators);
  *rest = *end == '\0' ? end : end + 1;
  *end = '\0';
  return token;
}

// Calls convert(token, index) for at most `capacity` tokens of the text and counts the successes.
// Stops at the first failure and returns it.
template <typename Count, typename Convert>
int32_t convert_tokens(char* text, size_t capacity, Count* converted, Convert convert) {
  for (*converted = 0; *converted < capacity; ++*converted) {
    char* token = next_token(&text);
    if (!token) break;
    if (const int32_t result = convert(token, *converted)) return result;
  }
  return 0;
}

// Converts the text's first token with convert(&value, token). If the text has no token, `*found`
// becomes 0; if `found` is null, use_default(&value) supplies the value instead. A failure leaves
// the destination as it was.
template <typename Value, typename Convert, typename UseDefault>
int32_t convert_one(Value* destination, char* text, int32_t* found, Convert convert,
                    UseDefault use_default) {
  char* token = next_token(&text);
  if (!token && found) {
    *found = 0;
    return 0;
  }
  Value value{};
  const int32_t result = token ? convert(&value, token) : use_default(&value);
  if (result != 0) return result;
  *destination = value;
  if (found) *found = 1;
  return 0;
}

// Converts up to `capacity` tokens into an array. `*count` becomes how many were read; if `count`
// is null, the elements without a token receive the default instead.
template <typename Value, typename Convert, typename UseDefault>
int32_t convert_array(Value* array, size_t capacity, char* text, size_t* count, Convert convert,
                      UseDefault use_default) {
  size_t converted = 0;
  const int32_t result = convert_tokens(text, capacity, &converted, [&](char* token, size_t index) {
    return convert(&array[index], token);
  });
  if (result != 0) return result;
  if (count) {
    *count = converted;
    return 0;
  }
  if (converted == capacity) return 0;
  Value value{};
  if (const int32_t no_default = use_default(&value)) return no_default;
  while (converted < capacity) array[converted++] = value;
  return 0;
}

// Converters for values that have a parser of their own. The default is a text as well; if it is
// null, the default is all zeros.
template <typename Value, int32_t (*parse)(Value*, const char*)>
int32_t str_to_value(Value* destination, char* text, int32_t* found, const char* default_text) {
  return convert_one(destination, text, found, parse,
                     [=](Value* value) { return default_text ? parse(value, default_text) : 0; });
}

template <typename Value, int32_t (*parse)(Value*, const char*)>
int32_t str_to_value_array(Value* array, size_t capacity, char* text, size_t* count,
                           const char* default_text) {
  return convert_array(array, capacity, text, count, parse,
                       [=](Value* value) { return default_text ? parse(value, default_text) : 0; });
}
