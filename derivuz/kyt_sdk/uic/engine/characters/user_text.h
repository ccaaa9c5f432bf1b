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
#include "derivuz/kyt_sdk/uic/engine/characters/unit_room.h"

namespace kyt_sdk_impl {

class UserText {
 public:
  static constexpr size_t kMaxUnits = 14999;  // as in the longest of several texts

  // The length of a text in bytes or, for UTF-16, in units: up to its end, or `most`.
  static size_t length(TextEncoding encoding, const char* text, size_t most = SIZE_MAX);
  // The same for a text that is cut to fit into `room`: behind its last whole character.
  static size_t fitting_length(TextEncoding encoding, const char* text, size_t room);
  // Writes '*' over every byte or UTF-16 unit of a text that is `length` long.
  static void mask_all(TextEncoding encoding, char* text, size_t length);

  // False when the text has more than kMaxUnits bytes or units, or the system knows no GBK. Half a
  // character at its end counts as stray bytes.
  bool read(TextEncoding encoding, const char* text, size_t length);

  std::u16string_view units() const { return {units_, size_}; }
  void mask(size_t first, size_t last);  // both included

  // Brings the masks into the text that was read, and gives its new length.
  size_t write(char* text) const;

 private:
  template <typename Read>
  void read_characters(const char* text, Read read);
  template <typename Read>
  size_t write_characters(char* text, Read read) const;

  TextEncoding encoding_;
  size_t length_;  // of the text that was read
  size_t size_;
  bool masked_;
  char16_t* units_;
  UnitRoom<char16_t> room_;
};

// What a log line shows of a player's text: nothing, until the operator asks for more than errors.
const char* text_for_log(const char* text);

}  // namespace kyt_sdk_impl
