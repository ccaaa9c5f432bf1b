#include "derivuz/kyt_sdk/interface/text_check/from_game/game_text.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl {
namespace {

constexpr int kGbk = 0, kUtf8 = 1, kUtf16 = 2;
constexpr size_t kUpToNul = SIZE_MAX;

std::string utf16(std::u16string_view text) {
  return {reinterpret_cast<const char*>(text.data()), 2 * text.size()};
}

struct Case {
  const char* what;
  int encoding;
  std::string text;
  size_t length;
  std::string copied;  // into a place of 8 bytes
  uint32_t units;
};

// clang-format off
const Case kCases[] = {
    // behaviour                encoding  text                 length    copied              units
    {"a text that fits",        kUtf8,    "hello",             kUpToNul, "hello",            5},
    {"ended by its length",     kUtf8,    "hello",             3,        "hel",              3},
    {"ended by its NUL",        kUtf8,    "hel",               7,        "hel",              3},
    {"an empty text",           kUtf8,    "",                  kUpToNul, "",                 0},
    {"the longest text",        kUtf8,    "hello e",           kUpToNul, "hello e",          7},
    {"a text that is too long", kUtf8,    "hello everybody",   kUpToNul, "hello e",          7},
    {"no room for 3 bytes",     kUtf8,    "hello\xE4\xBD\xA0", kUpToNul, "hello",            5},
    {"no room for 2 bytes",     kUtf8,    "hello \xC3\xA9",    kUpToNul, "hello ",           6},
    {"room for 3 bytes",        kUtf8,    "hell\xE4\xBD\xA0!", kUpToNul, "hell\xE4\xBD\xA0", 7},
    {"GBK, no room for 2",      kGbk,     "hello \xC4\xE3",    kUpToNul, "hello ",           6},
    {"UTF-16 with a zero byte", kUtf16,   utf16(u"\x4E00"),    kUpToNul, utf16(u"\x4E00"),   1},
    {"UTF-16, ended by length", kUtf16,   utf16(u"hello"),     2,        utf16(u"he"),       2},
    {"UTF-16, too long",        kUtf16,   utf16(u"hello"),     kUpToNul, utf16(u"hel"),      3},
};
// clang-format on

TEST(GameText, IsCopiedWhereItFits) {
  for (const Case& c : kCases) {
    auto settings = default_config();
    settings->uic_config_.user_input_code_ = static_cast<int8_t>(c.encoding);
    set_config(settings);

    // On the heap, so that the address sanitiser notices a read behind the text's end.
    std::vector<char> source(c.text.begin(), c.text.end());
    source.resize(source.size() + 2);
    char place[8];
    memset(place, 'x', sizeof(place));
    EXPECT_EQ(copy_game_text(source.data(), place, c.length), c.units) << c.what;
    EXPECT_EQ(std::string(place, c.copied.size()), c.copied) << c.what;
    EXPECT_EQ(place[c.copied.size()], '\0') << c.what;
  }
  set_config(default_config());
}

TEST(GameText, MayFillItsField) {
  const char field[5] = {'h', 'e', 'l', 'l', 'o'};
  char place[8];
  EXPECT_EQ(copy_game_field(field, place), 5u);
  EXPECT_STREQ(place, "hello");
}

TEST(GameText, MayBeMissing) {
  char place[] = "old";
  EXPECT_EQ(copy_game_text(nullptr, place, 100), 0u);
  EXPECT_STREQ(place, "");
}

}  // namespace
}  // namespace kyt_sdk_impl
