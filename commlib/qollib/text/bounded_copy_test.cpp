/*
 * Checks how many characters are copied, where the NUL goes and that nothing behind it is written.
 */
#include "commlib/qollib/text/bounded_copy.h"

#include <gtest/gtest.h>

#include <string>

namespace {

TEST(BoundedCopy, EndsTheFieldBehindWhatItCopied) {
  const struct {
    const char* source;
    size_t limit, copied;
    // The characters are listed one by one because a string made from a literal would end at the
    // first NUL.
    std::string field;  // of six bytes; those that were not written are '#'
  } kCases[] = {
      {"abcdef", 3, 3, {'a', 'b', 'c', '\0', '#', '#'}},
      {"ab", 5, 2, {'a', 'b', '\0', '#', '#', '#'}},
      {"", 5, 0, {'\0', '#', '#', '#', '#', '#'}},
      {"abcdef", 0, 0, {'\0', '#', '#', '#', '#', '#'}},
  };
  for (const auto& row : kCases) {
    std::string field(6, '#');
    EXPECT_EQ(QOL_LIB::bounded_strcpy(field.data(), row.source, row.limit), row.copied);
    EXPECT_EQ(field, row.field);
  }
}

TEST(BoundedCopy, FillsAFieldOfKnownSize) {
  // The size comes from the array's type: three characters and the NUL fill it.
  char field[4];
  EXPECT_EQ(QOL_LIB::bounded_strcpy(field, "abcdef"), 3u);
  EXPECT_STREQ(field, "abc");
}

}  // namespace
