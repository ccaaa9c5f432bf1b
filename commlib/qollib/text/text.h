// Small operations on NUL-terminated texts.
//
// Letters and white space are those of ASCII, whatever locale the host has set: in a Turkish one
// the C library takes "info" and "INFO" for two words.
#pragma once

#include <cstddef>

namespace QOL_LIB {

// Compare without regard to case: below, at or above 0.
int strcasecmp(const char* a, const char* b);
int strncasecmp(const char* a, const char* b, size_t n);

// Change a text in place and return it.
char* strupr(char* text);
char* strlwr(char* text);
char* trim_left(char* text);
char* trim_right(char* text);
char* trim(char* text);

// Find a place to go on reading.
const char* skip_space(const char* text);  // the next character that is no white space
const char* skip_word(const char* text);   // behind the next word
const char* skip_line(const char* text);   // behind the next '\n', else the end
const char* skip_past_char(const char* text, char character);

}  // namespace QOL_LIB
