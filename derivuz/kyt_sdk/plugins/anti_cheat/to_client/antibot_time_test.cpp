/*
 * Feeds hand-built packages to proc_special_antibot_pkg() and compares the result and the whole
 * buffer, so that a write in a wrong place is noticed, too.
 */
#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/antibot_time.h"

#include <gtest/gtest.h>

#include <string>

#include "commlib/ksb/runtime/result.h"
#include "derivuz/kyt_sdk/plugins/testing/packets.h"

namespace kyt_sdk_impl {
namespace {

using namespace packets;

TEST(AntibotTime, GoesIntoThePackagesThatMeasureDelay) {
  // Eight different bytes, which reveal a wrong byte order.
  const std::string time = number(uint64_t{0x0102030405060708});
  // The lengths lie on the edge: command 120 needs 2 + 20 = 22 bytes and has its time at 2 + 12 =
  // 14. With 21 bytes the package is refused and stays as it was.
  const struct {
    const char* what;
    std::string data;
    int32_t result;
    std::string changed;
  } kCases[] = {
      {"down", u16(120) + zeros(20), 0, u16(120) + zeros(12) + time},
      {"down, with more behind", u16(120) + zeros(30), 0, u16(120) + zeros(12) + time + zeros(10)},
      {"up", u16(121) + zeros(32), 0, u16(121) + zeros(20) + time + zeros(4)},
      {"down, cut short", u16(120) + zeros(19), ksb::kInputShort, u16(120) + zeros(19)},
      {"up, cut short", u16(121) + zeros(31), ksb::kInputShort, u16(121) + zeros(31)},
      {"another package", u16(122) + zeros(40), 0, u16(122) + zeros(40)},
      {"one byte", "x", 0, "x"},
      {"nothing", "", 0, ""},
  };
  for (const auto& c : kCases) {
    std::string data = c.data;
    const std::span bytes(reinterpret_cast<uint8_t*>(data.data()), data.size());
    EXPECT_EQ(proc_special_antibot_pkg(bytes, 0x0102030405060708), c.result) << c.what;
    EXPECT_EQ(data, c.changed) << c.what;
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
