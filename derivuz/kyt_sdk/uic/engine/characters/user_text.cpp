/*
 * Decodes a player's text into 16-bit units and later carries masks on those units back into the
 * original bytes. read() sets the units and remembers encoding and length, mask() changes units
 * only, and write() walks the same bytes again with the same reader, so that units and bytes stay
 * in step. So read() must have succeeded before the other two are called. The static functions
 * work on raw bytes and need no UserText.
 */
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"

#include <algorithm>
#include <cctype>
#include <cstring>

#include "commlib/qollib/log.h"
#include "derivuz/kyt_sdk/uic/engine/characters/next_character.h"

namespace kyt_sdk_impl {
namespace {

constexpr char16_t kMask = u'*';

// Returns the length of a text without the incomplete character at its end, if there is one.
size_t whole_characters(TextEncoding encoding, const char* text, size_t length) {
  const auto byte = [text](size_t at) { return static_cast<unsigned char>(text[at]); };
  switch (encoding) {
    case TextEncoding::kGbk: {
      // The second byte of a character can look like a first one, so this reads from the beginning.
      size_t next = 0;
      while (next < length) next += byte(next) > 0x80 && byte(next) < 0xFF ? 2 : 1;
      // `next` ends at `length` or one past it. For D6 D0 D6 it goes 0, 2, 4, so the last byte is
      // cut off and 2 is returned.
      return next == length ? length : length - 1;
    }
    case TextEncoding::kUtf8:
      // An incomplete character has at most three bytes. For a text that ends in E4 B8, one byte
      // back is only a stray byte, but two back the reader finds a character that lacks its end,
      // so both bytes go.
      for (size_t back = 1; back <= std::min<size_t>(3, length); ++back) {
        if (Utf8Reader()(text + length - back, text + length).size == 0) return length - back;
      }
      return length;
    case TextEncoding::kUtf16: {
      char16_t last = 0;
      if (length > 0) memcpy(&last, text + 2 * (length - 1), 2);
      // A first half of a surrogate pair at the end has lost its second half.
      return (last & 0xFC00) == 0xD800 ? length - 1 : length;
    }
  }
  return length;
}

// Reads the next character. If the text ends within it, its first byte is read as a stray byte.
template <typename Read>
Character next_or_stray(Read read, const char* text, const char* end) {
  // UTF-8 that ends within a character has size 0, which would keep the callers' loops from
  // advancing.
  const Character character = read(text, end);
  return character.size != 0 ? character : Character{kStrayByte, 1};
}

}  // namespace

const char* text_for_log(const char* text) {
  return QOL_LIB::log_enabled(QOL_LIB::kLogInfo) ? text : "(not shown)";
}

size_t UserText::length(TextEncoding encoding, const char* text, size_t most) {
  if (encoding != TextEncoding::kUtf16) return strnlen(text, most);
  // Only two zero bytes together end the text: in UTF-16, an "a" has one zero byte of its own.
  size_t units = 0;
  while (units < most && (text[2 * units] != 0 || text[2 * units + 1] != 0)) ++units;
  return units;
}

size_t UserText::fitting_length(TextEncoding encoding, const char* text, size_t room) {
  // Looking one unit further than `room` tells a text that just fits from a longer one. Only the
  // longer one is cut, so a text that ends in half a character by itself keeps it.
  const size_t found = length(encoding, text, room + 1);
  return found <= room ? found : whole_characters(encoding, text, room);
}

void UserText::mask_all(TextEncoding encoding, char* text, size_t length) {
  if (encoding != TextEncoding::kUtf16) {
    memset(text, kMask, length);
    return;
  }
  for (size_t i = 0; i < length; ++i) memcpy(text + 2 * i, &kMask, 2);
}

bool UserText::read(TextEncoding encoding, const char* text, size_t length) {
  if (length > kMaxUnits) return false;
  units_ = room_.make(length);  // no character has more units than bytes
  encoding_ = encoding;
  length_ = length;
  masked_ = false;
  switch (encoding) {
    case TextEncoding::kGbk:
      // ASCII needs no table. Any other text has to fail here, because next_or_stray would
      // otherwise turn its characters into stray bytes and hide their words.
      if (!GbkTable::get() && !std::all_of(text, text + length, isascii)) return false;
      read_characters(text, GbkReader());
      return true;
    case TextEncoding::kUtf8:
      read_characters(text, Utf8Reader());
      return true;
    case TextEncoding::kUtf16:
      memcpy(units_, text, 2 * length);  // the game's text may lie at an odd address
      size_ = length;
      return true;
  }
  return false;
}

void UserText::mask(size_t first, size_t last) {
  // `last` must be below units().size(), as nothing checks it here.
  std::fill(units_ + first, units_ + last + 1, kMask);
  masked_ = true;
}

size_t UserText::write(char* text) const {
  // Nothing was masked, so the bytes stay untouched, and no NUL is written either.
  if (!masked_) return length_;
  switch (encoding_) {
    case TextEncoding::kGbk:
      return write_characters(text, GbkReader());
    case TextEncoding::kUtf8:
      return write_characters(text, Utf8Reader());
    case TextEncoding::kUtf16:
      memcpy(text, units_, 2 * size_);
      break;
  }
  return length_;
}

template <typename Read>
void UserText::read_characters(const char* text, Read read) {
  size_t size = 0;
  for (const char* end = text + length_; text != end;) {
    const Character character = next_or_stray(read, text, end);
    size += write_utf16(character.value, units_ + size);
    text += character.size;
  }
  size_ = size;
}

template <typename Read>
size_t UserText::write_characters(char* text, Read read) const {
  const char* next = text;
  char* output = text;
  const char* end = text + length_;
  for (size_t unit = 0; next != end;) {
    const Character character = next_or_stray(read, next, end);
    // A '*' byte that the player wrote takes this branch, too, and comes out the same.
    if (units_[unit] == kMask) {
      *output++ = kMask;
    } else {
      // After a mask has shortened the text, source and target can overlap, which memcpy doesn't
      // allow.
      memmove(output, next, character.size);
      output += character.size;
    }
    next += character.size;
    // Must match what write_utf16 stored for this character in read_characters.
    unit += character.value >= 0x10000 ? 2 : 1;
  }
  *output = 0;
  return output - text;
}

}  // namespace kyt_sdk_impl
