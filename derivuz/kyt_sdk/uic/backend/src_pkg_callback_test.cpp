/*
 * Checks the exact JSON that a package becomes, and how much of a damaged one can still be read.
 */
#include "derivuz/kyt_sdk/uic/backend/src_pkg_callback.h"

#include <gtest/gtest.h>

namespace kyt_sdk_impl {
namespace {

SrcPkgCallback package(uint32_t seq, uint32_t channel, uint32_t type, std::string account) {
  SrcPkgCallback result;
  result.seq_ = seq;
  result.channel_id_ = channel;
  result.account_type_ = type;
  result.account_ = std::move(account);
  return result;
}

TEST(SrcPkgCallback, TravelsAsJson) {
  // The whole string is compared, so the order of the members is fixed as well.
  const std::string json = src_pkg_callback_pack(package(12, 0, 1, "abc"));
  EXPECT_EQ(json, R"({"seq_":12,"channel_id_":0,"account_type_":1,"account_":"abc"})");
}

TEST(SrcPkgCallback, ComesBackAsFarAsItIsUsable) {
  struct Case {
    const char* behaviour;
    std::string json;
    std::optional<SrcPkgCallback> read;
  };
  // A quote and a backslash, which JSON has to escape, a control character, and a byte that isn't
  // valid UTF-8. The account must survive both ways unchanged.
  const std::string quotes = "\"\\ \x01\xff";
  // The rows from "no object" on expect no package at all, where the earlier ones fall back to 0
  // or an empty account. An account of 70 letters returns with 63.
  const Case kCases[] = {
      {"as it went", src_pkg_callback_pack(package(12, 3, 1, quotes)), package(12, 3, 1, quotes)},
      {"no account", R"({"seq_":12,"account_type_":1})", package(12, 0, 1, "")},
      {"no sequence number", R"({"seq_":-1,"account_":"abc"})", package(0, 0, 0, "abc")},
      {"an account that is a number", R"({"account_":5})", package(0, 0, 0, "")},
      {"an account that is too long", R"({"account_":")" + std::string(70, 'a') + "\"}",
       package(0, 0, 0, std::string(63, 'a'))},
      {"no object", "[1]", {}},
      {"cut", R"({"seq_":12)", {}},
      {"nested without end", std::string(100000, '['), {}},
      {"empty", "", {}},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    EXPECT_EQ(src_pkg_callback_unpack(c.json), c.read);
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
