/*
 * Converts between bytes and text as hexadecimal digits, Base64 and URL escapes. The hexadecimal
 * and Base64 functions compare the capacity in *size with their need before they write, report a
 * larger need through ask_for(), and store the length of the result on success. The URL functions
 * take the capacity by value and report no needed size. Both hex_decode() and url_decode() read
 * digits with url_hex_value(), but only hex_decode() rejects values above 15.
 */
#include "commlib/qollib/text/encoders.h"

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <cstring>
#include <string_view>

#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/text/hex_text.h"

namespace QOL_LIB {
namespace {

constexpr std::string_view kBase64 =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// The caller can provide a buffer of *size bytes and call again. For encoders, that number
// includes the NUL.
int ask_for(size_t needed, size_t* size) {
  *size = needed;
  return QOL_OS::posix_result(ENOMEM);
}

bool needs_no_escape(char character) {
  // url_hex_value() knows just the ASCII digits and letters, so it also serves as a test for them.
  return url_hex_value(character) != kNoUrlHexValue ||
         std::string_view("*-._").find(character) != std::string_view::npos;
}

}  // namespace

int hex_encode(const void* data, size_t length, char* text, size_t* size) {
  if (*size < 2 * length + 1) return ask_for(2 * length + 1, size);
  *size = hex_text(data, length).copy(text, 2 * length);
  // From here on *size is the length, no longer the capacity, and so the place of the NUL.
  text[*size] = '\0';
  return 0;
}

int hex_decode(const char* text, size_t length, void* data, size_t* size) {
  if (length % 2 != 0) return QOL_OS::posix_result(QOL_OS::kInvalid);
  if (*size < length / 2) return ask_for(length / 2, size);
  for (size_t i = 0; i < length / 2; ++i) {
    const int high = url_hex_value(text[2 * i]);
    const int low = url_hex_value(text[2 * i + 1]);
    // 'g' gives 16 and '!' gives 48, so one comparison rejects both. The bytes before the bad pair
    // are already written then, and *size still holds the capacity.
    if (high > 15 || low > 15) return QOL_OS::posix_result(QOL_OS::kInvalid);
    static_cast<uint8_t*>(data)[i] = static_cast<uint8_t>(high << 4 | low);
  }
  *size = length / 2;
  return 0;
}

int base64_encode(const void* data, size_t length, char* text, size_t* size) {
  // A last group of one or two bytes also takes four characters: 5 bytes give (5 + 2) / 3 * 4 = 8.
  const size_t characters = (length + 2) / 3 * 4;
  if (*size < characters + 1) return ask_for(characters + 1, size);
  const auto* const bytes = static_cast<const uint8_t*>(data);
  for (size_t at = 0; at < length; at += 3) {
    const size_t count = std::min<size_t>(3, length - at);
    uint32_t group = 0;
    // The first byte goes to bits 16 to 23, and missing bytes stay 0.
    for (size_t i = 0; i < count; ++i) group |= bytes[at + i] << (16 - 8 * i);
    // A group of count bytes fills count + 1 characters, and '=' fills the rest. "f" is 0x660000:
    // its first two pieces of six bits are 25 and 32, which gives "Zg==".
    for (size_t i = 0; i < 4; ++i) *text++ = i <= count ? kBase64[group >> (18 - 6 * i) & 63] : '=';
  }
  *text = '\0';
  *size = characters;
  return 0;
}

int base64_decode(const char* text, size_t length, void* data, size_t* size) {
  // Up to three characters beyond a multiple of four need no room, because bytes are written only
  // for groups of four.
  if (*size < length / 4 * 3) return ask_for(length / 4 * 3, size);
  auto* const bytes = static_cast<uint8_t*>(data);
  size_t written = 0;
  uint32_t group = 0;
  int characters = 0;  // of the current group, which has four
  int padding = 0;
  for (const char character : std::string_view(text, length)) {
    const size_t value = character == '=' ? 0 : kBase64.find(character);
    if (value == std::string_view::npos) continue;
    // Encoders end a text with one or two '=', but three are accepted. Nothing else may follow.
    if (character == '=' ? ++padding > 3 : padding > 0) return -1;
    group = group << 6 | static_cast<uint32_t>(value);
    if (++characters < 4) continue;
    bytes[written++] = static_cast<uint8_t>(group >> 16);
    // Padding counts as zero bits, and the bytes it stands for are left out: one '=' leaves two
    // bytes, two or three leave one.
    if (padding < 2) bytes[written++] = static_cast<uint8_t>(group >> 8);
    if (padding < 1) bytes[written++] = static_cast<uint8_t>(group);
    characters = 0;
  }
  // Padding is required: "Zg" without its "==" ends here with two characters.
  if (characters != 0) return -1;
  *size = written;
  return 0;
}

int url_encode(const char* text, size_t length, char* escaped, size_t size) {
  if (!text || !escaped || length == 0 || size <= 1) return -1;
  size_t written = 0;
  for (const char& character : std::string_view(text, strnlen(text, length))) {
    const bool plain = needs_no_escape(character);
    // An escape and a NUL take four bytes, but 5 or 6 are required: callers may rely on which
    // buffers are too small.
    const size_t room_wanted = plain ? 2 : character == ' ' ? 5 : 6;
    // Each step leaves at least one byte free, so the subtraction can't wrap, and the NUL has a
    // place on failure, too.
    if (size - written < room_wanted) {
      escaped[written] = '\0';
      return -1;
    }
    escaped[written++] = plain ? character : '%';
    if (!plain) written += hex_text(&character, 1, true).copy(escaped + written, 2);
  }
  escaped[written] = '\0';
  return 0;
}

int url_decode(const char* escaped, size_t length, char* text, size_t size) {
  // The size is compared with the length as given, even if a NUL ends the text earlier. Decoding
  // never makes a text longer, so the loop needs no further check.
  if (!escaped || !text || length == 0 || size <= length) return -1;
  length = strnlen(escaped, length);
  for (size_t at = 0; at < length; ++at) {
    if (escaped[at] != '%') {
      *text++ = escaped[at] == '+' ? ' ' : escaped[at];
    } else if (at + 2 < length) {
      // Both characters are consumed before they are judged, so "a%4!b" loses the whole escape and
      // gives "ab".
      const int high = url_hex_value(escaped[++at]);
      const int low = url_hex_value(escaped[++at]);
      if (high != kNoUrlHexValue && low != kNoUrlHexValue)
        *text++ = static_cast<char>(high << 4 | low);
    }
  }
  *text = '\0';
  return 0;
}

int url_hex_value(char character) {
  if (character >= '0' && character <= '9') return character - '0';
  if (character >= 'a' && character <= 'z') return character - 'a' + 10;
  if (character >= 'A' && character <= 'Z') return character - 'A' + 10;
  return kNoUrlHexValue;
}

}  // namespace QOL_LIB
