/*
 * Brings texts into and out of UTF-16 one character at a time. On the way out, encode() first
 * mends its own copy of the units, then hands it to the system's converter or returns the units'
 * bytes as they lie in memory. On the way in, decode() picks a reader for the encoding, and
 * read_all() drives it over the bytes. Any encoding other than GBK and UTF-16 is treated as UTF-8.
 */
#include "derivuz/kyt_sdk/interface/java/vm/text.h"

#include <stdexcept>

#include "derivuz/kyt_sdk/uic/engine/characters/next_character.h"
#include "derivuz/kyt_sdk/uic/engine/characters/uic_transcoding.h"

namespace kyt_sdk_impl::java {
namespace {

bool is_surrogate(char32_t value) { return value >= 0xD800 && value <= 0xDFFF; }

// The text check accepts a character that is written with more bytes than it needs, and half of a
// surrogate pair. Neither is valid UTF-8, so Java doesn't get them.
Character read_strict_utf8(const char* text, const char* end) {
  // The index is the character's size in bytes. The bytes C0 BC read as 0x3C with size 2, which is
  // below 0x80, so C0 alone becomes a stray byte and BC is read anew.
  constexpr char32_t kSmallestOfSize[] = {0, 0, 0x80, 0x800, 0x10000};
  const Character next = Utf8Reader()(text, end);
  const bool sound = next.value >= kSmallestOfSize[next.size] && !is_surrogate(next.value);
  return sound ? next : Character{kStrayByte, 1};
}

template <class Read>
std::u16string read_all(std::string_view bytes, Read read) {
  std::u16string text;
  text.reserve(bytes.size());
  for (const char *next = bytes.data(), *end = next + bytes.size(); next != end;) {
    Character character = read(next, end);
    // With a size of 0, the loop would stay at the same byte forever.
    if (character.size == 0) character = {kStrayByte, 1};
    char16_t units[2];
    text.append(units, write_utf16(character.value, units));
    next += character.size;
  }
  return text;
}

}  // namespace

std::string encode(std::u16string text, TextEncoding encoding) {
  if (text.empty()) return {};
  for (char16_t *next = text.data(), *end = next + text.size(); next != end;) {
    const Character character = Utf16Reader()(next, end);
    if (character.value == 0 || is_surrogate(character.value)) *next = u'\uFFFD';
    next += character.size;
  }
  if (encoding == TextEncoding::kUtf16)
    return {reinterpret_cast<const char*>(text.data()), 2 * text.size()};

  const auto convert = encoding == TextEncoding::kGbk ? UicTranscoding::unicode_to_gbk
                                                      : UicTranscoding::unicode_to_utf8;
  std::string bytes(3 * text.size() + 1, '\0');  // no encoding needs more than 3 bytes for a unit
  // Goes in as the room in the buffer, and comes out as the number of bytes written.
  size_t length = bytes.size();
  if (convert(text.data(), text.size(), bytes.data(), &length) != 0)
    throw std::runtime_error("fail to convert a text");
  bytes.resize(length);
  return bytes;
}

std::u16string decode(std::string_view bytes, TextEncoding encoding) {
  if (encoding == TextEncoding::kGbk) return read_all(bytes, GbkReader());
  if (encoding != TextEncoding::kUtf16) return read_all(bytes, read_strict_utf8);
  // An odd last byte is dropped: 5 bytes give 2 units.
  std::u16string text(bytes.size() / 2, u'\0');
  bytes.copy(reinterpret_cast<char*>(text.data()), 2 * text.size());
  return text;
}

}  // namespace kyt_sdk_impl::java
