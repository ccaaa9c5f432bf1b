// Bytes as text that survives any channel, and back: hexadecimal digits, Base64, and the escapes
// of URLs. All write into the caller's buffer, and return 0 or -1.
//
//   char text[9];
//   size_t size = sizeof(text);
//   base64_encode("hello", 5, text, &size);  // "aGVsbG8=", and size is 8
#pragma once

#include <cstddef>

namespace QOL_LIB {

// `*size` is the buffer's, and afterwards the length of what was made. Encoders write a NUL
// behind that, decoders don't. When the buffer is too small, `*size` becomes what is needed, and
// errno is ENOMEM.

// Writes lower case.
int hex_encode(const void* data, size_t length, char* text, size_t* size);

// Reads either case. errno is EINVAL for another character, or for half a byte.
int hex_decode(const char* text, size_t length, void* data, size_t* size);

int base64_encode(const void* data, size_t length, char* text, size_t* size);

// Characters outside the alphabet, such as line ends, are skipped. It asks for three bytes for
// every four characters, whatever they are.
int base64_decode(const char* text, size_t length, void* data, size_t* size);

// These two take a text that is not empty and ends at its length or at a NUL, and write a NUL.

// All but letters, digits and "*-._" becomes "%XX". An escape wants two bytes to spare behind the
// NUL, a blank's one.
int url_encode(const char* text, size_t length, char* escaped, size_t size);

// '+' is a blank. An escape that is broken is left out. The buffer holds `length` + 1 bytes.
int url_decode(const char* escaped, size_t length, char* text, size_t size);

// 0 to 9 for digits, 10 to 35 for the letters of either case.
inline constexpr int kNoUrlHexValue = 48;
int url_hex_value(char character);

}  // namespace QOL_LIB
