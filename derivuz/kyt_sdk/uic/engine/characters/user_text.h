// UserText: a player's text as 16-bit units, which can be masked in the bytes that
// the game handed in.
//
//   UserText text;
//   if (!text.read(TextEncoding::kUtf8, bytes, length)) return;  // can't be converted
//   text.mask(first, last);      // units of text.units()
//   length = text.write(bytes);
//
// A masked character becomes one '*', but in UTF-16 one for each of its units. Whatever isn't
// masked keeps its bytes, also when they are no text at all.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "derivuz/kyt_sdk/uic/engine/characters/text_encoding.h"
#include "derivuz/kyt_sdk/uic/engine/characters/unit_room.h"

namespace kyt_sdk_impl {

class UserText {
 public:
  // The longest text that a game can have checked, as one of several texts at once.
  static constexpr size_t kMaxUnits = 14999;

  // Returns the length of a text up to its NUL, but no more than `most`. All lengths here count
  // bytes or, for UTF-16, units.
  static size_t length(TextEncoding encoding, const char* text, size_t most = SIZE_MAX);
  // Returns the length of the text or, if that is more than `room`, of the whole characters that
  // fit.
  static size_t fitting_length(TextEncoding encoding, const char* text, size_t room);
  // Writes '*' over every byte or UTF-16 unit of a text that is `length` long.
  static void mask_all(TextEncoding encoding, char* text, size_t length);

  // Returns false if the text is longer than kMaxUnits, if its encoding is unknown, or if it needs
  // a converter for GBK that can't be had. Half a character at its end is read as stray bytes.
  bool read(TextEncoding encoding, const char* text, size_t length);

  std::u16string_view units() const { return {units_, size_}; }
  void mask(size_t first, size_t last);  // both included

  // Writes the masks into `text`, which must be the text that was read, and returns its new length.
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

// Returns what a line of level kLogError shows of a player's text: the text itself, or "(not
// shown)" if the library logs errors only. So by default, a log has no texts of players.
const char* text_for_log(const char* text);

}  // namespace kyt_sdk_impl
