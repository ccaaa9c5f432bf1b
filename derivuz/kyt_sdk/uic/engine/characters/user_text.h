// UserText: a player's text as 16-bit units, which can be masked in the bytes that
// the game handed in.
//
//   UserText text;
//   if (!text.read(TextEncoding::kUtf8, bytes, length)) return;  // can't be converted
//   text.mask(first, last);      // units of text.units()
//   length = text.write(bytes);  // each masked character becomes one '*'
//
// Whatever isn't masked keeps its bytes, also when they are no text at all.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "derivuz/kyt_sdk/uic/engine/characters/text_encoding.h"

namespace kyt_sdk_impl {

class UserText {
 public:
  static constexpr size_t kMaxUnits = 2047;

  // The length of a text in bytes or, for UTF-16, in units: up to its end, or `most`.
  static size_t length(TextEncoding encoding, const char* text, size_t most = SIZE_MAX);
  // Writes '*' over every byte or UTF-16 unit of a text that is `length` long.
  static void mask_all(TextEncoding encoding, char* text, size_t length);

  // False when the text ends within a character, or is longer than kMaxUnits.
  bool read(TextEncoding encoding, const char* text, size_t length);

  std::u16string_view units() const { return {units_, size_}; }
  void mask(size_t first, size_t last);  // both included

  // Brings the masks into the text that was read, and gives its new length.
  size_t write(char* text) const;

 private:
  template <typename Read>
  bool read_characters(const char* text, Read read);
  template <typename Read>
  size_t write_characters(char* text, Read read) const;

  TextEncoding encoding_;
  size_t length_;  // of the text that was read
  size_t size_;
  bool masked_;
  char16_t units_[kMaxUnits];
};

}  // namespace kyt_sdk_impl
