/*
 * Copies a game's text into a place of fixed size, in the encoding that the settings name. A text
 * that doesn't fit is cut between characters, and a NUL as wide as one unit always follows.
 */
#include "derivuz/kyt_sdk/interface/text_check/game_text.h"

#include <algorithm>
#include <cstring>

#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"

namespace kyt_sdk_impl {
namespace {

TextEncoding game_encoding() { return TextEncoding{KytSdkFramework::get_uic_user_input_code()}; }

size_t character_size(TextEncoding encoding, char first) {
  const auto lead = static_cast<unsigned char>(first);
  switch (encoding) {
    case TextEncoding::kGbk:
      return lead > 0x80 && lead < 0xFF ? 2 : 1;
    case TextEncoding::kUtf8:
      return lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    case TextEncoding::kUtf16:
      return 2;
  }
  return 1;
}

// A character cut in two can't be converted, and would make a clean text a dirty one.
size_t whole_characters(TextEncoding encoding, const char* text, size_t room) {
  // Walks from the start, because a byte in the middle doesn't tell where its character began.
  // With room for 4 bytes, "ab" and a UTF-8 character of 3 bytes give 2, since 5 is too many.
  size_t size = 0;
  while (size < room) {
    const size_t next = size + character_size(encoding, text[size]);
    if (next > room) break;
    size = next;
  }
  return size;
}

}  // namespace

size_t game_text_unit() { return unit_size(game_encoding()); }

uint32_t copy_game_text(const char* text, size_t length, char* place, size_t place_size) {
  const TextEncoding encoding = game_encoding();
  const size_t unit = unit_size(encoding);
  // The subtraction is unsigned, so the place must hold at least one unit.
  const size_t room = place_size - unit;

  size_t size = 0;
  // Measures up to one unit more than fits beside the NUL, which is how the next line notices a
  // long text.
  if (text) size = UserText::length(encoding, text, std::min(length, place_size / unit)) * unit;
  if (size > room) size = whole_characters(encoding, text, room);
  if (size > 0) memcpy(place, text, size);
  memset(place + size, 0, unit);
  return static_cast<uint32_t>(size / unit);
}

}  // namespace kyt_sdk_impl
