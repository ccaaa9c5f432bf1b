/*
 * Judges one text by the vocabulary. uic_check() first answers the cases that need no search, then
 * converts the text into 16-bit units, lets go of those that clean_texts_ takes for clean, and
 * leaves the rest to TextCheck. Masks for dirty words reach the caller's text only when the units
 * are written back. Lengths count bytes or, for UTF-16, units. uic_dirty_check_length() stands
 * apart and looks only at a claimed length.
 */
#include "derivuz/kyt_sdk/uic/engine/uic_mydirty.h"

#include <utility>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/engine/text_check.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kLevelUnjudged = 10;  // of a text that is dirty without having been judged

// The room that a chat line has, with its NUL.
constexpr uint32_t kMaxBytes = 2048;
constexpr uint32_t kMaxUtf16Units = 1024;

}  // namespace

UicMydirty::UicMydirty(std::shared_ptr<const Vocabulary> vocabulary,
                       std::shared_ptr<const SpecialCharacters> special_characters,
                       const UicCheckSettings& settings)
    : vocabulary_(std::move(vocabulary)),
      special_characters_(std::move(special_characters)),
      settings_(settings) {
  // Uses the members, since the parameters have been moved from and are null by now. Without a
  // vocabulary, the special characters aren't touched and may be null too.
  if (vocabulary_) clean_texts_.emplace(*vocabulary_, *special_characters_);
}

UicVerdict UicMydirty::uic_check(const UicCheckRequest& request, char* text) const {
  const TextEncoding encoding = settings_.user_input_code_;
  if (!text) {
    SDK_LOG_BARE_LIMITED(kLogError, "in UicMydirty::uic_check, param error");
    return {.code = kInvalid};
  }

  size_t length = UserText::length(encoding, text);
  const auto dirty_for_want_of_words = [&](int32_t code) {
    // In UTF-8 this makes one mask per byte, not per character: a Chinese character and an
    // exclamation mark, 4 bytes, become four masks.
    if (request.if_replace) UserText::mask_all(encoding, text, length);
    return UicVerdict{.code = code, .result = 2, .level = kLevelUnjudged, .length = length + 1};
  };
  if (!vocabulary_) {
    SDK_LOG_LIMITED(kLogInfo, "the vocabulary lib is rebuilding, msg:%s", text);
    if (!settings_.if_shield_when_reload_) return {.length = length + 1};
    SDK_LOG_LIMITED(kLogInfo, "return evil when lib is rebuilding, msg:%s", text);
    return dirty_for_want_of_words(kFirstLoadRuns);
  }
  // Comes before the test for an empty text, so without words even that one counts as dirty.
  if (vocabulary_->size() == 0) {
    SDK_LOG_LIMITED(kLogError, "word info map is empty!!");
    return dirty_for_want_of_words(kEmptyVocabulary);
  }
  if (length == 0) {
    SDK_LOG_LIMITED(kLogInfo, "input msg len is zero,so return normal");
    return {};
  }
  if (!is_known(encoding)) {
    SDK_LOG_BARE_LIMITED(kLogError, "in UicMydirty::uic_check, unknown code %u",
                         static_cast<uint32_t>(encoding));
    return {.code = kInvalid, .result = 2, .level = kLevelUnjudged, .length = length + 1};
  }

  // Only several texts at once may be longer than a chat line, and those are UTF-8. So a UTF-16
  // text that is longer gets cut.
  if (encoding == TextEncoding::kUtf16 && length >= kMaxUtf16Units) {
    SDK_LOG_BARE_LIMITED(
        kLogError,
        "in UicMydirty::uic_check, tmp_len is bigger than MAX_UIC_MESSAGE_LEN, tmp_len = %zu",
        length);
    // Of 1500 units, 1023 stay, and the unit at index 1023, bytes 2046 and 2047, becomes the NUL.
    length = kMaxUtf16Units - 1;
    text[2 * length] = text[2 * length + 1] = 0;
  }
  UserText user_text;
  if (!user_text.read(encoding, text, length)) {
    SDK_LOG_BARE_LIMITED(kLogError,
                         "in UicMydirty::uic_check, %s_to_unicode failed%s, ret -1, pszContent_len "
                         "%zu, pszContent: %s",
                         encoding == TextEncoding::kGbk ? "gbk" : "utf8",
                         settings_.if_conv_error_punish_ ? ", but need punish" : "", length,
                         text_for_log(text));
    return {.code = kUnreadableText,
            .result = settings_.if_conv_error_punish_ ? 1u : 0u,
            .length = length + 1};
  }
  if (clean_texts_->contain(user_text.units())) return {.length = length + 1};

  TextCheck check(*vocabulary_, request, user_text);
  check.run(settings_, *special_characters_);
  // Masking can shorten the text, so the length is taken anew: in GBK, a character of two bytes
  // becomes a mask of one. This must follow run(), or the caller's text would get no masks.
  UicVerdict verdict{.length = user_text.write(text) + 1};
  check.conclude(&verdict);
  return verdict;
}

int32_t UicMydirty::uic_dirty_check_length(const char* text, uint32_t length) const {
  const TextEncoding encoding = settings_.user_input_code_;
  if (!is_known(encoding)) {
    SDK_LOG_BARE_LIMITED(kLogError, "in UicCheck::uic_dirty_check_length, code_ error: %u",
                         static_cast<uint32_t>(encoding));
    return -1;
  }
  if (length == 0) return 0;

  const bool wide = encoding == TextEncoding::kUtf16;
  if (length >= (wide ? kMaxUtf16Units : kMaxBytes)) {
    SDK_LOG_BARE_LIMITED(kLogError, "in UicCheck::uic_dirty_check_length, message too long");
    return -1;
  }
  const auto ends_at = [&](size_t i) {
    // Both bytes must be 0, because a unit such as 0x4e00 has one zero byte of its own.
    return wide ? text[2 * i] == 0 && text[2 * i + 1] == 0 : text[i] == 0;
  };
  // For "abc", a length of 4 finds the NUL by the first test, 3 finds it by the second, and 2
  // fails. The order matters: if the length counts the NUL, nothing behind the NUL is read.
  if (!ends_at(length - 1) && !ends_at(length)) {
    SDK_LOG_BARE_LIMITED(
        kLogError, "in KytSdkUicPlugin::on_client_msg, user_message->message_ not end with 0");
    return -1;
  }
  return 0;
}

}  // namespace kyt_sdk_impl
