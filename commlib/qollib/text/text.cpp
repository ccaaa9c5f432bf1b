/*
 * Compares, changes and scans texts with ASCII rules of its own instead of the C library's.
 * Changes happen in the caller's buffer and never make a text longer. The skip functions return a
 * pointer into the given text, at its NUL at the latest, so the result of one can be passed to the
 * next.
 */
#include "commlib/qollib/text/text.h"

#include <cstdint>
#include <cstring>

namespace QOL_LIB {
namespace {

bool is_space(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
char to_lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }
char to_upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }

char* convert(char* text, char (*convert_char)(char)) {
  for (char* c = text; *c; ++c) *c = convert_char(*c);
  return text;
}

}  // namespace

int strcasecmp(const char* a, const char* b) { return strncasecmp(a, b, SIZE_MAX); }

int strncasecmp(const char* a, const char* b, size_t n) {
  for (size_t i = 0; i < n; ++i) {
    // Without the casts, bytes from 0x80 on would be negative where char is signed, and sort
    // before the letters.
    const int order = static_cast<uint8_t>(to_lower(a[i])) - static_cast<uint8_t>(to_lower(b[i]));
    // If the order is 0, both texts end at the same place, so testing one for the NUL is enough.
    if (order != 0 || a[i] == '\0') return order;
  }
  return 0;
}

char* strupr(char* text) { return convert(text, to_upper); }
char* strlwr(char* text) { return convert(text, to_lower); }

char* trim_left(char* text) {
  const char* rest = skip_space(text);
  // Source and target overlap, which memcpy() doesn't allow. The + 1 moves the NUL along.
  memmove(text, rest, strlen(rest) + 1);
  return text;
}

char* trim_right(char* text) {
  size_t length = strlen(text);
  while (length > 0 && is_space(text[length - 1])) --length;
  text[length] = '\0';
  return text;
}

char* trim(char* text) { return trim_right(trim_left(text)); }

const char* skip_space(const char* text) {
  while (is_space(*text)) ++text;
  return text;
}

const char* skip_word(const char* text) {
  text = skip_space(text);
  while (*text && !is_space(*text)) ++text;
  return text;
}

const char* skip_line(const char* text) { return skip_past_char(text, '\n'); }

const char* skip_past_char(const char* text, char character) {
  while (*text && *text != character) ++text;
  // If the character is missing, this returns the NUL itself and not the place behind it.
  return *text ? text + 1 : text;
}

}  // namespace QOL_LIB
