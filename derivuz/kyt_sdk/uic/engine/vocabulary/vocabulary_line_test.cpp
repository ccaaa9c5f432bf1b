/*
 * Runs a table of lines through parse_vocabulary_line() and compares the word and the rules.
 */
#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary_line.h"

#include <gtest/gtest.h>

namespace {

using kyt_sdk_impl::parse_vocabulary_line;
using kyt_sdk_impl::WordInfo;

struct Case {
  const char* behaviour;
  std::string_view line;
  std::string_view word;  // empty: no fields to use
  WordInfo info;
};

// 17 is 10001 in binary, so its lowest 4 bits are 1; -1 has all bits set, which gives 15. In "1,2"
// the type is 1, and the ',' ends the numbers, so the language stays 0.
const Case kCases[] = {
    {"all fields", "12 bad 1 2 3 4", "bad", {12, 1, 2, 3, 4}},
    {"what is missing is 0", "12 bad 1", "bad", {12, 1, 0, 0, 0}},
    {"a bar ends the word", "12 abc|xyz 1", "abc", {12, 1, 0, 0, 0}},
    {"any blanks, and a line from Windows", "\t12  bad\t1 2\r", "bad", {12, 1, 2, 0, 0}},
    {"numbers keep 4 bits", "17 bad -1 +2", "bad", {1, 15, 2, 0, 0}},
    {"what isn't a number ends the line", "12 bad 1 x 3", "bad", {12, 1, 0, 0, 0}},
    {"what stands behind a number spoils none", "12 bad 1,2", "bad", {12, 1, 0, 0, 0}},
    {"no type", "12 bad", "", {}},
    {"no level", "bad 1 2", "", {}},
    {"nothing", "", "", {}},
};

TEST(VocabularyLine, Parses) {
  for (const Case& test : kCases) {
    SCOPED_TRACE(test.behaviour);
    const auto line = parse_vocabulary_line(test.line);
    // A case with an empty `word` expects no result, and is done after this check.
    ASSERT_EQ(line.has_value(), !test.word.empty());
    if (!line) continue;
    EXPECT_EQ(line->word, test.word);
    EXPECT_TRUE(line->info == test.info);
  }
}

}  // namespace
