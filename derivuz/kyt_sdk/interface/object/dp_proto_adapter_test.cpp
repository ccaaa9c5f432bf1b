#include "derivuz/kyt_sdk/interface/object/dp_proto_adapter.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/plugins/testing/packets.h"

namespace kyt_sdk_impl::KytSdkDpProtoAdapter {
namespace {

using namespace packets;

Packet bytes(const std::string& text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// Returns "yes", "no", or the error.
std::string ask(int32_t (*is_needed)(const AccountRecord&, Packet, bool*),
                const std::string& packet) {
  bool needed = false;
  const int32_t result = is_needed(AccountRecord{}, bytes(packet), &needed);
  return result != 0 ? std::to_string(result) : needed ? "yes" : "no";
}

TEST(DpProtoAdapter, KnowsWhichPacketsHaveAHead) {
  const struct {
    const char* what;
    std::string packet;
    const char* add_on_the_way_up;
    const char* cut_on_the_way_down;
  } kCases[] = {
      {"three bytes", "abc", "-1", "-1"},
      {"the lowest start of a dp package", u32(0x10000), "yes", "-2"},
      {"four bytes that are no dp package", u32(0xFFFF), "-2", "-2"},
      {"four zeros", u32(0), "-2", "yes"},
      {"a package of the channel", package(7, ""), "yes", "no"},
      {"an encrypted package", package(0x010A0009, ""), "no", "no"},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(ask(is_need_add_dp_head, c.packet), c.add_on_the_way_up) << c.what;
    EXPECT_EQ(ask(is_need_cut_dp_head, c.packet), c.cut_on_the_way_down) << c.what;
  }
}

TEST(DpProtoAdapter, AddsAHeadWhereThereIsRoom) {
  std::vector<uint8_t> headed;
  EXPECT_TRUE(add_dp_pkg_head(bytes(zeros(65531)), &headed));
  EXPECT_TRUE(add_dp_pkg_head(bytes("data"), &headed));
  EXPECT_EQ(std::string(headed.begin(), headed.end()), u16(9) + u16(0) + u8(1) + "data");
  EXPECT_FALSE(add_dp_pkg_head(bytes(zeros(65532)), &headed));
  EXPECT_TRUE(headed.empty());
}

TEST(DpProtoAdapter, CutsTheHeadOfAntiCheatData) {
  const struct {
    const char* what;
    std::string packet;
    const char* payload;
  } kCases[] = {
      {"data", zeros(8) + u8(1) + "data", "data"},
      {"no data", zeros(8) + u8(1), ""},
      {"another type", zeros(8) + u8(2) + "data", "refused"},
      {"a head cut short", zeros(8), "refused"},
      {"three bytes", zeros(3), "refused"},
  };
  for (const auto& c : kCases) {
    const auto payload = cut_dp_pkg_head(bytes(c.packet));
    EXPECT_EQ(payload ? std::string(payload->begin(), payload->end()) : "refused", c.payload)
        << c.what;
  }
}

}  // namespace
}  // namespace kyt_sdk_impl::KytSdkDpProtoAdapter
