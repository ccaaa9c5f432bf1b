/*
 * Checks the conversions with fixed strings: both directions between the three encodings,
 * characters that need a surrogate pair, failures, and stray bytes. The helper convert() calls the
 * given function and turns a failure into the text "-", so that each case is a single comparison.
 */
#include "derivuz/kyt_sdk/uic/engine/characters/uic_transcoding.h"

#include <gtest/gtest.h>

#include <string>

namespace {

namespace UicTranscoding = kyt_sdk_impl::UicTranscoding;

// Calls one conversion with `room` as the output's length. `room` must not exceed 100, the size of
// the buffer. The type of the output follows from the function's signature.
template <typename To, typename From>
std::basic_string<To> convert(int32_t (*function)(const From*, size_t, To*, size_t*),
                              const std::basic_string<From>& text, size_t room = 100) {
  To output[100];
  size_t length = room;
  if (function(text.data(), text.size(), output, &length) != 0) return {'-'};
  // The returned length leaves out the NUL, which must stand right behind the text.
  EXPECT_EQ(output[length], 0);
  return {output, length};
}

TEST(UicTranscoding, ConvertsBothWays) {
  const std::string utf8 = "a\u00e9\u4e2d\u6587";
  const std::u16string units = u"a\u00e9\u4e2d\u6587";
  const std::string gbk = "a\xa8\xa6\xd6\xd0\xce\xc4";
  EXPECT_EQ(convert(UicTranscoding::utf8_to_unicode, utf8), units);
  EXPECT_EQ(convert(UicTranscoding::unicode_to_utf8, units), utf8);
  EXPECT_EQ(convert(UicTranscoding::gbk_to_unicode, gbk), units);
  EXPECT_EQ(convert(UicTranscoding::unicode_to_gbk, units), gbk);
  EXPECT_EQ(convert(UicTranscoding::gbk_to_utf8, gbk), utf8);
  EXPECT_EQ(convert(UicTranscoding::utf8_to_gbk, utf8), gbk);
}

TEST(UicTranscoding, KeepsCharactersBeyond16Bits) {
  const std::string utf8 = "\U0001F600!";
  const std::u16string units = u"\U0001F600!";
  EXPECT_EQ(convert(UicTranscoding::utf8_to_unicode, utf8), units);
  EXPECT_EQ(convert(UicTranscoding::unicode_to_utf8, units), utf8);
  // GBK has no such character, so it becomes one '?', and there is no way back to test.
  EXPECT_EQ(convert(UicTranscoding::utf8_to_gbk, utf8), "?!");
}

TEST(UicTranscoding, FailsForHalfACharacterAndForShortRoom) {
  const std::u16string failure = u"-";
  // E4 announces three bytes, but only two are there. The "a" before it doesn't make the call
  // succeed.
  EXPECT_EQ(convert(UicTranscoding::utf8_to_unicode, std::string("a\xe4\xb8")), failure);
  EXPECT_EQ(convert(UicTranscoding::utf8_to_unicode, std::string()), failure);
  // Three characters and the NUL need room for four.
  EXPECT_EQ(convert(UicTranscoding::utf8_to_unicode, std::string("abc"), 3), failure);
  EXPECT_EQ(convert(UicTranscoding::utf8_to_unicode, std::string("abc"), 4), u"abc");
}

TEST(UicTranscoding, AStrayByteTakesNothingWithIt) {
  // 80 and FF begin no character, and E4 isn't followed by a continuation byte, so each becomes
  // U+FFFD alone. The literal is split because "\x80a" would be read as one longer escape.
  EXPECT_EQ(convert(UicTranscoding::utf8_to_unicode, std::string("\x80"
                                                                 "abcd\xff\xe4"
                                                                 "e")),
            u"\xfffd"
            "abcd\xfffd\xfffd"
            "e");
  // Unlike in UTF-8, half a character at the end is no failure here: the last D6 becomes U+FFFD.
  EXPECT_EQ(convert(UicTranscoding::gbk_to_unicode, std::string("a\xff\xd6\xd0\xd6")),
            u"a\xfffd\u4e2d\xfffd");
  const std::string nul_in_three_bytes = "\xe0\x80\x80";
  EXPECT_EQ(convert(UicTranscoding::utf8_to_unicode, nul_in_three_bytes), u"\xfffd\xfffd\xfffd");
  // With a fourth byte, Utf8Reader takes its quick way first. Both ways must refuse a NUL in three
  // bytes.
  EXPECT_EQ(convert(UicTranscoding::utf8_to_unicode, nul_in_three_bytes + "a"),
            u"\xfffd\xfffd\xfffd"
            "a");
}

}  // namespace
