/*
 * Tests the engine alone, without files or threads, by comparing verdicts and masked texts with
 * the expected ones. One table holds texts that the vocabulary judges, another mostly those that
 * it can't judge or that are empty, broken or too long. The other tests cover GBK, UTF-16, many
 * rejected finds and the rule for lengths. A check masks in place, so the texts of both tables are
 * copied first.
 */
#include "derivuz/kyt_sdk/uic/engine/uic_mydirty.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

namespace {

using namespace kyt_sdk_impl;

// The members of an engine are const, so it can't be assigned later; it is built right in the
// return value.
UicMydirty engine_with(std::string_view vocabulary, UicCheckSettings settings = {}) {
  return {std::make_shared<Vocabulary>(vocabulary), std::make_shared<SpecialCharacters>(),
          settings};
}

struct Case {
  const char* behaviour;
  const char* vocabulary;
  UicCheckRequest request;
  std::string text;
  uint32_t result;
  uint32_t level;
  std::string masked;
};

WordTypes types(std::initializer_list<uint32_t> values) {
  WordTypes set;
  for (const uint32_t value : values) set.insert(value);
  return set;
}

const UicCheckRequest kMask = {.if_replace = true};

// A vocabulary line begins with the level and the word. The fourth field is the language, a 1 in
// the fifth lets the word be found anywhere, and the sixth is the word type. Level 12 gives result
// 2 here, and level 15 gives 1. In "bad and uglyx", bad brings result 1 and a mask; ugly is then
// rejected for the x behind it, which leaves level 0 but changes neither the result nor the mask.
// An emoji takes two 16-bit units, but becomes one mask.
const Case kCases[] = {
    // behaviour, vocabulary, request, text, result, level, text afterwards
    {"a clean text", "12 bad 1", kMask, "good", 0, 0, "good"},
    {"a dirty word", "12 bad 1", kMask, "too BAD!", 2, 12, "too ***!"},
    {"the highest level", "15 bad 1", kMask, "bad", 1, 15, "***"},
    {"no masks unless asked for", "15 bad 1", {}, "bad", 1, 15, "bad"},
    {"a character becomes one mask", "12 \u574f\u4eba 1", kMask, "x\u574f\u4eba\u4e2d", 2, 12,
     "x**\u4e2d"},

    {"letters must stand alone", "12 abc 1", kMask, "xabc", 0, 0, "xabc"},
    {"on both sides", "12 abc 1", kMask, "abcx", 0, 0, "abcx"},
    {"without Chinese between them", "12 abc 1", kMask,
     "a\u4e2d"
     "bc",
     0, 0,
     "a\u4e2d"
     "bc"},
    {"unless the word is found anywhere", "12 abc 1 0 1", kMask,
     "xa\u4e2d"
     "bcx",
     2, 12, "x****x"},

    {"below the door level", "5 bad 1", {.door_level = 10, .if_replace = true}, "bad", 0, 0, "bad"},
    {"another language",
     "12 bad 1 3",
     {.if_replace = true, .local_language = 2},
     "bad",
     0,
     0,
     "bad"},
    {"its own language",
     "12 bad 1 3",
     {.if_replace = true, .local_language = 3},
     "bad",
     2,
     12,
     "***"},
    {"another word type",
     "12 bad 1 0 0 4",
     {.if_replace = true, .word_types = types({3, 99})},
     "bad",
     0,
     0,
     "bad"},
    {"its own word type",
     "12 bad 1 0 0 4",
     {.if_replace = true, .word_types = types({3, 4})},
     "bad",
     2,
     12,
     "***"},

    {"letters set apart", "12 abc 1", kMask, "a,b,c", 2, 12, "*****"},
    {"letters and digits set apart", "12 a1 1", kMask, "a-1", 2, 12, "***"},
    {"full-width letters", "12 bad 1", kMask, "\uff22\uff21\uff24", 2, 12, "***"},
    {"traditional characters", "12 \u4e71\u8bf4 1", kMask, "\u4e82-\u8aaa", 2, 12, "***"},

    {"the level is that of the last word, the result that of the highest", "15 bad 1\n3 ugly 1",
     kMask, "bad and ugly", 1, 3, "*** and ****"},
    {"a word that doesn't stand alone takes the level back", "15 bad 1\n3 ugly 1", kMask,
     "bad and uglyx", 1, 0, "*** and uglyx"},

    {"characters beyond 16 bits stay", "12 bad 1", kMask, "\U0001F600 bad \U0001F600", 2, 12,
     "\U0001F600 *** \U0001F600"},
    {"and can be dirty", "12 \U0001F595 1", kMask, "<\U0001F595>", 2, 12, "<*>"},
    {"a stray byte hides nothing and stays", "12 bad 1", kMask, "\x80 bad \xff!", 2, 12,
     "\x80 *** \xff!"},
};

TEST(UicMydirty, Judges) {
  for (const Case& test : kCases) {
    SCOPED_TRACE(test.behaviour);
    std::string text = test.text;
    const UicVerdict verdict = engine_with(test.vocabulary).uic_check(test.request, text.data());
    EXPECT_EQ(verdict.code, 0);
    EXPECT_EQ(verdict.result, test.result);
    EXPECT_EQ(verdict.level, test.level);
    // The string keeps its old size when masks are shorter than what they replace, so only the
    // part before the NUL is compared. Two Chinese characters, 6 bytes, become two masks of one
    // byte each.
    EXPECT_EQ(text.c_str(), test.masked);
    EXPECT_EQ(verdict.length, test.masked.size() + 1);
  }
}

TEST(UicMydirty, MasksGbkInItsOwnBytes) {
  const UicMydirty engine = engine_with("12 \u574f 1", {.user_input_code_ = TextEncoding::kGbk});
  // Two characters of two bytes each, a stray byte, and the first character again: 7 bytes. The
  // second character is the dirty word and shrinks to one byte, so 6 bytes remain, or 7 with the
  // NUL.
  char text[] = "\xd6\xd0\xbb\xb5\xff\xd6\xd0";
  const UicVerdict verdict = engine.uic_check(kMask, text);
  EXPECT_EQ(verdict.result, 2u);
  EXPECT_STREQ(text, "\xd6\xd0*\xff\xd6\xd0");
  EXPECT_EQ(verdict.length, 7u);
}

TEST(UicMydirty, CutsALongUtf16Text) {
  const UicMydirty engine = engine_with("12 \u4e00 1", {.user_input_code_ = TextEncoding::kUtf16});
  std::u16string text(1500, u'x');
  text[0] = 0x4e00;  // its first byte is 0
  const UicVerdict verdict = engine.uic_check(kMask, reinterpret_cast<char*>(text.data()));
  EXPECT_EQ(verdict.result, 2u);
  // Of 1500 units, 1023 stay: the mask and 1022 times x. The NUL makes it 1024.
  EXPECT_EQ(verdict.length, 1024u);
  EXPECT_EQ(std::u16string(text.c_str()), u"*" + std::u16string(1022, u'x'));
}

TEST(UicMydirty, FindsAWordBehindAnyNumberOfHarmlessOnes) {
  std::string text;
  // This makes 1200 bytes, which is still below the 2048 of a chat line. Each sb has an x before
  // it, so 400 finds must be rejected before slur is reached.
  for (int i = 0; i < 400; ++i) text += "xsb";  // holds "sb", which doesn't stand alone
  const std::string harmless = text;
  text += " slur";
  const UicVerdict verdict = engine_with("3 sb 1\n15 slur 1").uic_check(kMask, text.data());
  EXPECT_EQ(verdict.result, 1u);
  EXPECT_EQ(text, harmless + " ****");
}

TEST(UicMydirty, AnswersWithoutAVocabulary) {
  struct Case {
    const char* behaviour;
    UicMydirty engine;
    const char* text;
    UicVerdict verdict;  // its code, result, level and length
    const char* masked;
  };
  // Must outlive the table, which keeps only pointers into it.
  const std::string long_text(15000, 'x');
  // Where there are no words, masks go by bytes: the Chinese character and the exclamation mark
  // take 4 bytes, hence four masks and a length of 5. An empty text then has length 1, but 0 if
  // there are words. The text of 15000 bytes can't be read and is never masked; the setting
  // changes only its result.
  const Case cases[] = {
      {"none yet", {nullptr, nullptr, {}}, "\u4e2d!", {-2, 2, 10, 5}, "****"},
      {"none yet, and not to matter",
       {nullptr, nullptr, {.if_shield_when_reload_ = false}},
       "a",
       {0, 0, 0, 2},
       "a"},
      {"an empty one", engine_with(""), "\u4e2d!", {-5, 2, 10, 5}, "****"},
      {"an empty one and an empty text", engine_with(""), "", {-5, 2, 10, 1}, ""},
      {"an empty text", engine_with("12 bad 1"), "", {0, 0, 0, 0}, ""},
      {"half a character is stray bytes",
       engine_with("12 bad 1"),
       "bad\xe4\xb8",
       {0, 2, 12, 6},
       "***\xe4\xb8"},
      {"also in GBK",
       engine_with("12 bad 1", {.user_input_code_ = TextEncoding::kGbk}),
       "bad\xd6",
       {0, 2, 12, 5},
       "***\xd6"},
      {"a text that is too long",
       engine_with("12 bad 1"),
       long_text.c_str(),
       {1000, 1, 0, 15001},
       long_text.c_str()},
      {"the same, not punished",
       engine_with("12 bad 1", {.if_conv_error_punish_ = false}),
       long_text.c_str(),
       {1000, 0, 0, 15001},
       long_text.c_str()},
      {"an unknown encoding",
       engine_with("12 bad 1", {.user_input_code_ = TextEncoding(3)}),
       "bad",
       {-1, 2, 10, 4},
       "bad"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.behaviour);
    std::string text = test.text;
    const UicVerdict verdict = test.engine.uic_check(kMask, text.data());
    EXPECT_EQ(verdict.code, test.verdict.code);
    EXPECT_EQ(verdict.result, test.verdict.result);
    EXPECT_EQ(verdict.level, test.verdict.level);
    EXPECT_EQ(verdict.length, test.verdict.length);
    // Whole strings can be compared here, since no mask in this table changes the number of bytes.
    EXPECT_EQ(text, test.masked);
  }
}

TEST(UicMydirty, AcceptsTextsWithTheirEndBelowTheLimit) {
  // The rule doesn't look at the vocabulary, so an empty one will do.
  const UicMydirty utf8 = engine_with("");
  const UicMydirty utf16 = engine_with("", {.user_input_code_ = TextEncoding::kUtf16});
  const std::string text(2048, 'x');
  const std::u16string wide(1024, u'x');
  const auto* wide_bytes = reinterpret_cast<const char*>(wide.data());

  EXPECT_EQ(utf8.uic_dirty_check_length("abc", 3), 0);
  EXPECT_EQ(utf8.uic_dirty_check_length("abc", 4), 0);
  EXPECT_EQ(utf8.uic_dirty_check_length("abc", 2), -1);
  EXPECT_EQ(utf8.uic_dirty_check_length("abc", 0), 0);
  // Starting one byte later leaves 2047 letters, the longest text that is accepted.
  EXPECT_EQ(utf8.uic_dirty_check_length(text.data() + 1, 2047), 0);
  EXPECT_EQ(utf8.uic_dirty_check_length(text.data(), 2048), -1);
  EXPECT_EQ(utf16.uic_dirty_check_length(wide_bytes + 2, 1023), 0);
  EXPECT_EQ(utf16.uic_dirty_check_length(wide_bytes, 1024), -1);
  // The units at 2 and 3 are both x, with one zero byte each, which must not pass for a NUL.
  EXPECT_EQ(utf16.uic_dirty_check_length(wide_bytes, 3), -1);
}

}  // namespace
