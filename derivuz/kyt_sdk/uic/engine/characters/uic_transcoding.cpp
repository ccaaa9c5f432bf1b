/*
 * All six conversions run through one loop, convert(), which is given a reader for the source
 * encoding and a writer for the target. The reader yields one code point and the size it took, and
 * the writer encodes it into a small buffer, which is copied to the output if there is room. A
 * size or count of 0 from either ends the conversion with a failure.
 */
#include "derivuz/kyt_sdk/uic/engine/characters/uic_transcoding.h"

#include <algorithm>

#include "commlib/qollib/at_scope_end.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/uic/engine/characters/gbk_table.h"
#include "derivuz/kyt_sdk/uic/engine/characters/next_character.h"

namespace kyt_sdk_impl::UicTranscoding {
namespace {

// Fills the bytes from the last to the first, six bits each, and what remains goes into the lead
// byte. U+4E2D needs three: 0xAD, then 0xB8, and the remaining 4 makes the lead byte 0xE4.
size_t write_utf8(char32_t value, char* output) {
  const size_t size = value < 0x80 ? 1 : value < 0x800 ? 2 : value < 0x10000 ? 3 : 4;
  constexpr unsigned char kLead[] = {0, 0x00, 0xC0, 0xE0, 0xF0};
  for (size_t i = size - 1; i > 0; --i, value >>= 6) {
    output[i] = static_cast<char>(0x80 | (value & 0x3F));
  }
  output[0] = static_cast<char>(kLead[size] | value);
  return size;
}

// Without the table, it fails for a character beyond ASCII. If it wrote '?' instead, a dirty text
// would look clean.
struct GbkWriter {
  const GbkTable* const table = GbkTable::get();

  size_t operator()(char32_t value, char* output) const {
    if (value >= 0x80 && !table) return 0;
    // Without the upper bound, U+1F600 would be cut to 16 bits and looked up as U+F600.
    const uint16_t pair = value >= 0x80 && value < 0x10000 ? table->bytes(value) : 0;
    if (pair == 0) {
      output[0] = value < 0x80 ? static_cast<char>(value) : '?';
      return 1;
    }
    output[0] = static_cast<char>(pair >> 8);
    output[1] = static_cast<char>(pair);
    return 2;
  }
};

template <typename From, typename To, typename Read, typename Write>
int32_t convert(const char* function, const From* text, size_t size, To* output, size_t* length,
                Read read, Write write) {
  const auto fail = [function](const char* reason) {
    SDK_LOG_BARE_LIMITED(kLogError, "in UicTranscoding::%s, %s", function, reason);
    return -1;
  };
  // This comes before the guard below, which writes to the output and so needs a valid pointer and
  // room for at least the NUL.
  if (!text || size == 0 || !output || !length || *length == 0) return fail("param error");

  size_t written = 0;
  // Ends the output on every return from here on. It refers to `written`, so the NUL follows the
  // last character that was copied whole.
  const QOL_LIB::AtScopeEnd ending([&] { output[written] = 0; });
  for (const From* end = text + size; text != end;) {
    const Character character = read(text, end);
    // Going on with a size of 0 would never advance `text`.
    if (character.size == 0) return fail("a character can't be read");
    To encoded[4];
    const size_t count = write(character.value, encoded);
    if (count == 0) return fail("no converter");
    // ">=" keeps one place for the NUL: "abc" needs a length of 4, and with 3 it fails at the "c".
    if (written + count >= *length) return fail("the output is too short");
    std::copy_n(encoded, count, output + written);
    written += count;
    text += character.size;
  }
  *length = written;
  return 0;
}

}  // namespace

int32_t utf8_to_unicode(const char* text, size_t bytes, char16_t* output, size_t* length) {
  // __func__ is taken here, not in convert(), so that the log names the function that was called.
  return convert(__func__, text, bytes, output, length, Utf8Reader(), write_utf16);
}

int32_t unicode_to_utf8(const char16_t* text, size_t units, char* output, size_t* length) {
  return convert(__func__, text, units, output, length, Utf16Reader(), write_utf8);
}

int32_t gbk_to_unicode(const char* text, size_t bytes, char16_t* output, size_t* length) {
  return convert(__func__, text, bytes, output, length, GbkReader(), write_utf16);
}

int32_t gbk_to_utf8(const char* text, size_t bytes, char* output, size_t* length) {
  return convert(__func__, text, bytes, output, length, GbkReader(), write_utf8);
}

int32_t unicode_to_gbk(const char16_t* text, size_t units, char* output, size_t* length) {
  return convert(__func__, text, units, output, length, Utf16Reader(), GbkWriter());
}

int32_t utf8_to_gbk(const char* text, size_t bytes, char* output, size_t* length) {
  return convert(__func__, text, bytes, output, length, Utf8Reader(), GbkWriter());
}

}  // namespace kyt_sdk_impl::UicTranscoding
