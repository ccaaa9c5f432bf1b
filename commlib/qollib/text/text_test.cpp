/*
 * Checks the changes in place, the skip functions and the comparisons, including empty texts and
 * bytes beyond ASCII.
 */
#include "commlib/qollib/text/text.h"

#include <gtest/gtest.h>

#include <string>

namespace QOL_LIB {
namespace {

// The parameter is a copy that may be changed. The returned pointer leads into it, so it is made a
// string before the copy goes away.
std::string changed(char* (*change)(char*), std::string text) { return change(text.data()); }

TEST(Text, ChangesInPlace) {
  // 0xE4 and 0xC4 are a pair of letters in Latin-1, but must stay as they are.
  const struct {
    char* (*change)(char*);
    const char *before, *after;
  } kCases[] = {
      {strupr, "aB1-\xe4", "AB1-\xe4"},
      {strlwr, "aB1-\xc4", "ab1-\xc4"},
      {trim_left, " \t a b ", "a b "},
      {trim_right, " a b \r\n", " a b"},
      {trim, "  a b  ", "a b"},
      {trim, "   ", ""},
      {trim, "", ""},
  };
  for (const auto& row : kCases) EXPECT_EQ(changed(row.change, row.before), row.after);
}

TEST(Text, FindsWhereToGoOn) {
  EXPECT_STREQ(skip_space(" \n one two"), "one two");
  EXPECT_STREQ(skip_word("  one two"), " two");
  EXPECT_STREQ(skip_word("one"), "");
  EXPECT_STREQ(skip_line("one\ntwo\n"), "two\n");
  EXPECT_STREQ(skip_line("one"), "");
  EXPECT_STREQ(skip_past_char("key=value", '='), "value");
  EXPECT_STREQ(skip_past_char("key", '='), "");
}

TEST(Text, ComparesWithoutCase) {
  EXPECT_EQ(strcasecmp("Frame", "fRAME"), 0);
  EXPECT_LT(strcasecmp("a", "B"), 0);
  // The shorter text has its NUL where the other has 's', and so comes first.
  EXPECT_LT(strcasecmp("Frame", "frames"), 0);
  EXPECT_GT(strcasecmp("\xe4", "z"), 0) << "bytes are compared as unsigned numbers";
  // Five characters leave out the letters that differ. With six, 'B' against 'A' decides.
  EXPECT_EQ(strncasecmp("FrameA", "frameB", 5), 0);
  EXPECT_GT(strncasecmp("FrameB", "frameA", 6), 0);
}

}  // namespace
}  // namespace QOL_LIB
