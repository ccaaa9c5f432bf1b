#include "commlib/qollib/text/text.h"

#include <strings.h>

#include <cctype>
#include <cstring>

namespace QOL_LIB {
namespace {

// The functions of <cctype> take no negative char.
bool is_space(char c) { return isspace(static_cast<unsigned char>(c)) != 0; }

char* convert(char* text, int (*convert_char)(int)) {
  for (char* c = text; *c; ++c) {
    *c = static_cast<char>(convert_char(static_cast<unsigned char>(*c)));
  }
  return text;
}

}  // namespace

int strcasecmp(const char* a, const char* b) { return ::strcasecmp(a, b); }
int strncasecmp(const char* a, const char* b, size_t n) { return ::strncasecmp(a, b, n); }

char* strupr(char* text) { return convert(text, toupper); }
char* strlwr(char* text) { return convert(text, tolower); }

char* trim_left(char* text) {
  const char* rest = skip_space(text);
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
  return *text ? text + 1 : text;
}

}  // namespace QOL_LIB
