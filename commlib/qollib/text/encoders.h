// Turn bytes into plain text and back: as hexadecimal digits, as Base64, and with the escapes of
// URLs. All functions write into the caller's buffer and return 0 or -1.
//
//   char text[9];
//   size_t size = sizeof(text);
//   base64_encode("hello", 5, text, &size);  // "aGVsbG8=", and size is 8
#pragma once

#include <cstddef>

namespace QOL_LIB {

// In the first four functions, `*size` is the size of the buffer before the call, and the length of
// the result afterwards. Encoders also write a NUL, which isn't counted, and decoders don't. If the
// buffer is too small, they return -1 with ENOMEM in errno, and `*size` is the size that is needed.

// Writes lower-case letters.
int hex_encode(const void* data, size_t length, char* text, size_t* size);

// Reads lower-case and upper-case letters. Returns -1 with EINVAL in errno for other characters, or
// if the number of digits is odd.
int hex_decode(const char* text, size_t length, void* data, size_t* size);

int base64_encode(const void* data, size_t length, char* text, size_t* size);

// Skips characters that Base64 doesn't use, such as line ends. The buffer must have three bytes for
// every four characters of the text, also for those that are skipped. If the text is broken,
// returns -1 and leaves errno as it is: set it to 0 before the call to tell this from a small
// buffer.
int base64_decode(const char* text, size_t length, void* data, size_t* size);

// url_encode() and url_decode() return -1 if `length` is 0. The text ends after `length`
// characters, or at a NUL before that. The result ends with a NUL.

// Writes "%XX" for each byte that is no letter, no digit and none of "*-._". Returns -1 if `size`
// is too small: 3 * `length` + 3 bytes are always enough.
int url_encode(const char* text, size_t length, char* escaped, size_t size);

// Reads '+' as a blank. The buffer must have room for `length` + 1 bytes. A broken escape is no
// error: "%4!" is left out, and of "%4" at the end only the "%". Letters after F count as digits,
// too, so "%zz" gives some byte.
int url_decode(const char* escaped, size_t length, char* text, size_t size);

// Returns 0 to 9 for digits, 10 to 35 for letters in upper or lower case, and kNoUrlHexValue for
// other characters. A hexadecimal digit has at most 15: the caller checks that.
inline constexpr int kNoUrlHexValue = 48;
int url_hex_value(char character);

}  // namespace QOL_LIB
