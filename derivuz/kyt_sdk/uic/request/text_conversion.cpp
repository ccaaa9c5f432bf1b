#include "derivuz/kyt_sdk/uic/request/text_conversion.h"

#include <algorithm>
#include <cstring>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/uic/engine/characters/uic_transcoding.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"

namespace kyt_sdk_impl {
namespace {

constexpr size_t kMostUnits = 2048;

}  // namespace

int32_t game_text_to_utf8(TextEncoding encoding, std::span<const char> text, std::span<char> utf8) {
  const size_t given = text.size() / unit_size(encoding);
  const size_t most =
      std::min(utf8.size() - 1, encoding == TextEncoding::kUtf16 ? kMostUnits : SIZE_MAX);
  const size_t length = given <= most ? UserText::length(encoding, text.data(), given)
                                      : UserText::fitting_length(encoding, text.data(), most);
  size_t room = utf8.size();
  utf8[0] = '\0';
  if (!is_known(encoding)) {
    SDK_LOG_LIMITED(kLogError, "input code = %u, is not unicode/gbk/utf8",
                    static_cast<uint32_t>(encoding));
    return 0;
  }
  if (length == 0) return 0;
  if (encoding == TextEncoding::kUtf8) {
    QOL_LIB::bounded_strcpy(utf8.data(), text.data(), length);
    return 0;
  }
  const bool gbk = encoding == TextEncoding::kGbk;
  char16_t units[kMostUnits];
  if (!gbk) memcpy(units, text.data(), 2 * length);  // the text may lie at an odd address
  const int32_t result = gbk ? UicTranscoding::gbk_to_utf8(text.data(), length, utf8.data(), &room)
                             : UicTranscoding::unicode_to_utf8(units, length, utf8.data(), &room);
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "%s to utf8 fail...ret = %d", gbk ? "gbk" : "unicode", result);
  return result;
}

size_t replace_game_text(TextEncoding encoding, const char* utf8, std::span<char, 2048> text) {
  const size_t size = strlen(utf8);
  if (size == 0) {
    text[0] = text[1] = '\0';
    return 0;
  }
  if (encoding == TextEncoding::kUtf8)
    return QOL_LIB::bounded_strcpy(text.data(), utf8, text.size() - 1);

  const bool gbk = encoding == TextEncoding::kGbk;
  char16_t converted[text.extent / 2];
  size_t length = gbk ? sizeof(converted) : std::size(converted);
  const int32_t result =
      gbk ? UicTranscoding::utf8_to_gbk(utf8, size, reinterpret_cast<char*>(converted), &length)
          : UicTranscoding::utf8_to_unicode(utf8, size, converted, &length);
  if (result != 0 || !is_known(encoding)) {
    SDK_LOG_LIMITED(kLogError, "utf8 to %s failed = %d", gbk ? "gbk" : "unicode", result);
    const size_t old_length = UserText::length(encoding, text.data());
    UserText::mask_all(encoding, text.data(), old_length);
    return old_length;
  }
  memcpy(text.data(), converted, (length + 1) * unit_size(encoding));
  return length;
}

}  // namespace kyt_sdk_impl
