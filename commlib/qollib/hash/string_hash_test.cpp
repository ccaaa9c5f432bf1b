/*
 * Compares the four hashes with a table of fixed values. The empty text shows the start values,
 * and the longer texts make the hashes wrap at 64 bits.
 */
#include "commlib/qollib/hash/string_hash.h"

#include <gtest/gtest.h>

#include <string>

namespace QOL_LIB {
namespace {

// The expected values were calculated from the definitions, with numbers of unlimited size.
TEST(StringHash, FollowsItsDefinition) {
  // The literal with \xff is split, because the digits after it would otherwise belong to the
  // escape. That byte also shows whether bytes are read as unsigned.
  const struct {
    std::string text;
    uint64_t djb, bkdr, js, ap;
  } kCases[] = {
      {"", 0x1505, 0, 0x4e67c6a7, 0},
      {"a", 0x2b606, 0x61, 0x9aef5004d, 0x61},
      {"player\xff"
       "10001",
       0xd8dd0f5770d7d5e3, 0xcc9811aa74fe0840, 0x5e12b137435462f4, 0x4c416eb5797603e2},
      {"The quick brown fox jumps", 0x4278837656a11767, 0xf99f84ebbe096f74, 0x1125635e24788d3d,
       0x4740eae2a8b081a3},
  };
  for (const auto& [text, djb, bkdr, js, ap] : kCases) {
    EXPECT_EQ(djb_hash(text.data(), text.size()), djb) << text;
    EXPECT_EQ(bkdr_hash(text.data(), text.size()), bkdr) << text;
    EXPECT_EQ(js_hash(text.data(), text.size()), js) << text;
    EXPECT_EQ(ap_hash(text.data(), text.size()), ap) << text;
  }
}

}  // namespace
}  // namespace QOL_LIB
