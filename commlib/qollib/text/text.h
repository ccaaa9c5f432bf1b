// Small operations on NUL-terminated texts.
//
// Only ASCII letters and ASCII white space count, whatever locale the program has set. With a
// Turkish locale, the C library would take "info" and "INFO" for two different words.
#pragma once

#include <cstddef>

namespace QOL_LIB {

// Compare two texts without regard to case. The result is below 0, 0, or above 0, as with strcmp().
int strcasecmp(const char* a, const char* b);
int strncasecmp(const char* a, const char* b, size_t n);

// Change a text in place and return it.
char* strupr(char* text);
char* strlwr(char* text);
char* trim_left(char* text);
char* trim_right(char* text);
char* trim(char* text);

// Return the place in the text where reading goes on, or its end.
const char* skip_space(const char* text);  // the next character that is no white space
const char* skip_word(const char* text);   // behind the next word
const char* skip_line(const char* text);   // behind the next '\n'
const char* skip_past_char(const char* text, char character);

}  // namespace QOL_LIB
