// Reads a text character by character, whatever bytes it holds.
//
// A byte that begins no character is read as a character of its own, kStrayByte, which no word of a
// vocabulary has. So stray bytes don't hide the words that stand beside them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "derivuz/kyt_sdk/uic/engine/characters/gbk_table.h"

namespace kyt_sdk_impl {

struct Character {
  char32_t value;
  size_t size;  // in bytes or 16-bit units; 0: the rest of the text can't be read
};

inline constexpr char32_t kStrayByte = 0xFFFD;

struct Utf8Reader {
  // `text` must be before `end`. The size is 0 if the text ends within the character.
  Character operator()(const char* text, const char* end) const {
    const auto lead = static_cast<unsigned char>(*text);
    if (lead < 0x80) return {lead, 1};
    if (end - text >= 4) {  // a quick way for Chinese: one test for all three bytes
      uint32_t bytes;
      memcpy(&bytes, text, 4);
      if ((bytes & 0xC0C0F0) == 0x8080E0) {
        const uint32_t value = (bytes & 0x0F) << 12 | (bytes >> 2 & 0xFC0) | (bytes >> 16 & 0x3F);
        if (value != 0) return {value, 3};
      }
    }
    return read_slowly(text, end);
  }

 private:
  static Character read_slowly(const char* text, const char* end) {
    const auto lead = static_cast<unsigned char>(*text);
    const int size = lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : lead < 0xF5 ? 4 : 1;
    char32_t value = lead & (0x7F >> size);
    for (int i = 1; i < size; ++i) {
      if (text + i == end) return {0, 0};
      if ((text[i] & 0xC0) != 0x80) return {kStrayByte, 1};
      value = value << 6 | (text[i] & 0x3F);
    }
    // If U+0000 were accepted in several bytes, it would end the text wherever that is converted.
    if (size == 1 || value == 0 || value > 0x10FFFF) return {kStrayByte, 1};
    return {value, static_cast<size_t>(size)};
  }
};

struct Utf16Reader {
  // Half a surrogate pair is read as a character of its own.
  Character operator()(const char16_t* text, const char16_t* end) const {
    const char32_t first = text[0];
    const bool pair = (first & 0xFC00) == 0xD800 && end - text > 1 && (text[1] & 0xFC00) == 0xDC00;
    if (!pair) return {first, 1};
    return {0x10000 + ((first & 0x3FF) << 10 | (text[1] & 0x3FFu)), 2};
  }
};

struct GbkReader {
  const GbkTable* const table = GbkTable::get();

  // The size is 0 if there is no table. Half a character at the end is read as a stray byte, so
  // that the rest of the text can be converted.
  Character operator()(const char* text, const char* end) const {
    const auto lead = static_cast<unsigned char>(text[0]);
    if (lead < 0x80) return {lead, 1};
    if (lead == 0x80 || lead == 0xFF) return {kStrayByte, 1};
    if (!table) return {0, 0};
    if (text + 1 == end) return {kStrayByte, 1};
    const char16_t unit = table->unit(lead, static_cast<unsigned char>(text[1]));
    return unit ? Character{unit, 2} : Character{kStrayByte, 1};
  }
};

// Writes a character as one 16-bit unit or as a surrogate pair, and returns the number of units.
inline size_t write_utf16(char32_t value, char16_t* output) {
  if (value < 0x10000) {
    output[0] = static_cast<char16_t>(value);
    return 1;
  }
  output[0] = static_cast<char16_t>(0xD800 + ((value - 0x10000) >> 10));
  output[1] = static_cast<char16_t>(0xDC00 + (value & 0x3FF));
  return 2;
}

}  // namespace kyt_sdk_impl
