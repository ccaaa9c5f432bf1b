/*
 * Checks the checksums against known values and zlib, in one piece and in several.
 */
#include "commlib/qollib/hash/crc.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <random>
#include <string>

namespace QOL_LIB {
namespace {

TEST(Crc, GivesThePublishedCheckValues) {
  EXPECT_EQ(~crc32(0xFFFFFFFF, "123456789", 9), 0xCBF43926);
  EXPECT_EQ(crc16(0, "123456789", 9), 0xBB3D);
}

TEST(Crc, EqualsZlibAtEveryCutAndAlignment) {
  std::string data(100, '\0');
  std::mt19937 random(1);
  for (char& byte : data) byte = static_cast<char>(random());
  for (size_t cut = 0; cut <= data.size(); ++cut) {
    // The cuts at 0 and 100 leave the head or the rest empty, so empty pieces are covered too.
    const char* rest = data.data() + cut;
    const size_t length = data.size() - cut;
    EXPECT_EQ(~crc32(0xFFFFFFFF, rest, length),
              ::crc32(0, reinterpret_cast<const Bytef*>(rest), static_cast<uInt>(length)));

    // The head isn't inverted before it is passed on, since crc32() continues from the raw value.
    const uint32_t head = crc32(0xFFFFFFFF, data.data(), cut);
    EXPECT_EQ(crc32(head, rest, length), crc32(0xFFFFFFFF, data.data(), data.size()));
    EXPECT_EQ(crc16(crc16(0, data.data(), cut), rest, length), crc16(0, data.data(), data.size()));
  }
  EXPECT_EQ(crc32(7, nullptr, 0), 7u);
}

TEST(Crc, KeepsAStateForItsCaller) {
  // Starting at 1 shows that crc32_init() really sets the state to 0.
  uint32_t state = 1, out = 1;
  crc32_init(&state);
  crc32_update(&state, "1234", 4);
  crc32_update_out(&state, "56789", 5, &out);
  EXPECT_EQ(state, crc32(0, "123456789", 9));
  EXPECT_EQ(out, state);
}

}  // namespace
}  // namespace QOL_LIB
