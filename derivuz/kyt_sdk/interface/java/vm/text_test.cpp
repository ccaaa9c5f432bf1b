/*
 * Checks encode() and decode() against tables of cases, each a text in Java's UTF-16 and its
 * bytes. The first table holds in both directions. The other two hold in one direction, since
 * U+FFFD or '?' has taken the place of something that can't be brought back.
 */
#include "derivuz/kyt_sdk/interface/java/vm/text.h"

#include <gtest/gtest.h>

namespace kyt_sdk_impl::java {
namespace {

using namespace std::string_literals;
using enum TextEncoding;

// `behaviour` names the case in a failure. Texts with a NUL inside need the suffix s, or they
// would end at the NUL.
struct Case {
  const char* behaviour;
  TextEncoding encoding;
  std::u16string java;
  std::string bytes;
};

TEST(JavaText, GoesBothWays) {
  const Case kCases[] = {
      {"nothing", kUtf8, u"", ""},
      {"one to three bytes", kUtf8, u"aé中", "a\xC3\xA9\xE4\xB8\xAD"},
      {"an emoji has four", kUtf8, u"😀", "\xF0\x9F\x98\x80"},
      {"GBK", kGbk, u"a中", "a\xD6\xD0"},
      {"UTF-16", kUtf16, u"a😀", "a\0\x3D\xD8\0\xDE"s},
  };
  for (const Case& c : kCases) {
    EXPECT_EQ(encode(c.java, c.encoding), c.bytes) << c.behaviour;
    EXPECT_EQ(decode(c.bytes, c.encoding), c.java) << c.behaviour;
  }
}

TEST(JavaText, KeepsWhatFollowsAStrangeCharacter) {
  const Case kCases[] = {
      {"a NUL", kUtf8, u"\0x"s, "\xEF\xBF\xBDx"},
      {"a NUL in UTF-16", kUtf16, u"\0x"s, "\xFD\xFFx\0"s},
      {"half of a surrogate pair", kUtf8, {0xD83D, u'x'}, "\xEF\xBF\xBDx"},
      {"not in GBK", kGbk, u"😀x", "?x"},
  };
  for (const Case& c : kCases) EXPECT_EQ(encode(c.java, c.encoding), c.bytes) << c.behaviour;
}

// Each bad byte gives a U+FFFD of its own: E4 B8 lacks its third byte and gives two, and ED A0 BD
// gives three.
TEST(JavaText, ReplacesEachBadByte) {
  const Case kCases[] = {
      {"a stray byte", kUtf8, u"\uFFFDx", "\xFFx"},
      {"a character cut short", kUtf8, u"x\uFFFD\uFFFD", "x\xE4\xB8"},
      {"too many bytes for a '<'", kUtf8, u"\uFFFD\uFFFD", "\xC0\xBC"},
      {"half of a surrogate pair", kUtf8, u"\uFFFD\uFFFD\uFFFDx", "\xED\xA0\xBDx"},
      {"GBK cut short", kGbk, u"x\uFFFD", "x\xD6"},
  };
  for (const Case& c : kCases) EXPECT_EQ(decode(c.bytes, c.encoding), c.java) << c.behaviour;
}

}  // namespace
}  // namespace kyt_sdk_impl::java
