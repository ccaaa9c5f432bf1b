#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"

#include <algorithm>
#include <cstring>

#include "derivuz/kyt_sdk/uic/engine/characters/next_character.h"

namespace kyt_sdk_impl {
namespace {

constexpr char16_t kMask = u'*';

}  // namespace

size_t UserText::length(TextEncoding encoding, const char* text, size_t most) {
  if (encoding != TextEncoding::kUtf16) return strnlen(text, most);
  size_t units = 0;
  while (units < most && (text[2 * units] != 0 || text[2 * units + 1] != 0)) ++units;
  return units;
}

void UserText::mask_all(TextEncoding encoding, char* text, size_t length) {
  if (encoding != TextEncoding::kUtf16) {
    memset(text, kMask, length);
    return;
  }
  for (size_t i = 0; i < length; ++i) memcpy(text + 2 * i, &kMask, 2);
}

bool UserText::read(TextEncoding encoding, const char* text, size_t length) {
  encoding_ = encoding;
  length_ = length;
  masked_ = false;
  switch (encoding) {
    case TextEncoding::kGbk:
      return read_characters(text, GbkReader());
    case TextEncoding::kUtf8:
      return read_characters(text, Utf8Reader());
    case TextEncoding::kUtf16:
      if (length > kMaxUnits) return false;
      memcpy(units_, text, 2 * length);  // the game's text may lie at an odd address
      size_ = length;
      return true;
  }
  return false;
}

void UserText::mask(size_t first, size_t last) {
  std::fill(units_ + first, units_ + last + 1, kMask);
  masked_ = true;
}

size_t UserText::write(char* text) const {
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
bool UserText::read_characters(const char* text, Read read) {
  size_t size = 0;
  for (const char* end = text + length_; text != end;) {
    const Character character = read(text, end);
    if (character.size == 0 || size + (character.value >= 0x10000) >= kMaxUnits) return false;
    size += write_utf16(character.value, units_ + size);
    text += character.size;
  }
  size_ = size;
  return true;
}

template <typename Read>
size_t UserText::write_characters(char* text, Read read) const {
  const char* next = text;
  char* output = text;
  const char* end = text + length_;
  for (size_t unit = 0; next != end;) {
    const Character character = read(next, end);
    if (units_[unit] == kMask) {
      *output++ = kMask;
    } else {
      memmove(output, next, character.size);
      output += character.size;
    }
    next += character.size;
    unit += character.value >= 0x10000 ? 2 : 1;
  }
  *output = 0;
  return output - text;
}

}  // namespace kyt_sdk_impl
