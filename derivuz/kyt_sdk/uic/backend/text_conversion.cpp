/*
 * Converts texts between the game's encoding and the backend's UTF-8. On the way out a failure
 * gives an empty text and an error; on the way back it masks the game's own text, so unjudged
 * words don't stay readable.
 */
#include "derivuz/kyt_sdk/uic/backend/text_conversion.h"

#include <algorithm>
#include <cstring>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/uic/engine/characters/uic_transcoding.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"

namespace kyt_sdk_impl {
namespace {

constexpr size_t kMostUnits = 2048;

}  // namespace

TextEncoding get_text_encoding() {
  // The configured number is cast unchecked, so the switches below have to cope with values that
  // name no encoding.
  return static_cast<TextEncoding>(KytSdkFramework::get_uic_user_input_code());
}

int32_t game_text_to_utf8(TextEncoding encoding, std::span<const char> text, std::span<char> utf8) {
  // A unit takes at least one byte in UTF-8, so more units than this can't fit: 1023 for a buffer
  // of 1024. `utf8` must not be empty, or the subtraction wraps around.
  const size_t most = std::min(text.size() / unit_size(encoding), utf8.size() - 1);
  size_t room = utf8.size();
  utf8[0] = '\0';
  int32_t result = 0;
  switch (encoding) {
    case TextEncoding::kGbk: {
      const size_t length = UserText::length(encoding, text.data(), most);
      if (length > 0) result = UicTranscoding::gbk_to_utf8(text.data(), length, utf8.data(), &room);
      break;
    }
    case TextEncoding::kUtf8:
      QOL_LIB::bounded_strcpy(utf8.data(), text.data(), most);
      break;
    case TextEncoding::kUtf16: {
      char16_t units[kMostUnits];
      const size_t length =
          UserText::length(encoding, text.data(), std::min(most, std::size(units)));
      memcpy(units, text.data(), 2 * length);  // the text may lie at an odd address
      if (length > 0) result = UicTranscoding::unicode_to_utf8(units, length, utf8.data(), &room);
      break;
    }
    default:
      SDK_LOG_LIMITED(kLogError, "input code = %u, is not unicode/gbk/utf8",
                      static_cast<uint32_t>(encoding));
  }
  // Drops what was converted before the error, so the caller doesn't take a part for the whole.
  if (result != 0) utf8[0] = '\0';
  return result;
}

size_t replace_game_text(TextEncoding encoding, const char* utf8, std::span<char, 2048> text) {
  const size_t size = strlen(utf8);
  if (size == 0) {
    // Two zero bytes, because one doesn't end a text in UTF-16.
    text[0] = text[1] = '\0';
    return 0;
  }
  char converted[2048] = {};
  size_t length = sizeof(converted);
  // Stays -1 for an unknown encoding, which then ends in masking like a failed conversion.
  int32_t result = -1;
  switch (encoding) {
    case TextEncoding::kGbk:
      result = UicTranscoding::utf8_to_gbk(utf8, size, converted, &length);
      break;
    case TextEncoding::kUtf8:
      length = QOL_LIB::bounded_strcpy(converted, utf8);
      result = 0;
      break;
    case TextEncoding::kUtf16: {
      char16_t units[sizeof(converted) / 2] = {};
      length = std::size(units);
      result = UicTranscoding::utf8_to_unicode(utf8, size, units, &length);
      memcpy(converted, units, sizeof(converted));
      break;
    }
  }
  if (result != 0) {
    const size_t old_length = UserText::length(encoding, text.data());
    UserText::mask_all(encoding, text.data(), old_length);
    return old_length;
  }
  // Copies the zeros behind the new text too, so nothing of a longer old text remains after it.
  memcpy(text.data(), converted, sizeof(converted));
  return length;
}

}  // namespace kyt_sdk_impl
