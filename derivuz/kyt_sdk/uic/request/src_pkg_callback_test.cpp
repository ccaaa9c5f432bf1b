#include "derivuz/kyt_sdk/uic/request/src_pkg_callback.h"

#include <gtest/gtest.h>

namespace kyt_sdk_impl {
namespace {

SrcPkgCallback package(uint32_t seq, uint32_t channel, uint32_t type, const std::string& account) {
  SrcPkgCallback result;
  result.seq_ = seq;
  result.channel_id_ = channel;
  result.account_type_ = type;
  account.copy(result.account_, account.size());
  return result;
}

std::string packed(const SrcPkgCallback& package) {
  char json[512];
  src_pkg_callback_pack(package, json);
  return json;
}

TEST(SrcPkgCallback, TravelsAsJson) {
  const std::string json = packed(package(12, 0, 1, "abc"));
  EXPECT_EQ(json, R"({"seq_":12,"channel_id_":0,"account_type_":1,"account_":"abc"})");
}

TEST(SrcPkgCallback, ComesBackAsFarAsItIsUsable) {
  struct Case {
    const char* behaviour;
    std::string json;
    std::optional<SrcPkgCallback> read;
  };
  const std::string quotes = "\"\\ \x01\xff";
  const Case kCases[] = {
      {"as it went", packed(package(12, 3, 1, quotes)), package(12, 3, 1, quotes)},
      {"the longest", packed(package(~0u, ~0u, ~0u, std::string(63, 1))),
       package(~0u, ~0u, ~0u, std::string(63, 1))},
      {"members of members", R"({"seq_":[1],"other":{"seq_":2,"account_":"abc"}})",
       package(0, 0, 0, "")},
      {"no account", R"({"seq_":12,"account_type_":1})", package(12, 0, 1, "")},
      {"no sequence number", R"({"seq_":-1,"account_":"abc"})", package(0, 0, 0, "abc")},
      {"numbers that don't fit", R"({"seq_":4294967296,"channel_id_":1.0,"account_type_":1e0})",
       package(0, 0, 0, "")},
      {"a number that is nearly 0", R"({"seq_":0.0000000001e-2147483639,"account_type_":1})",
       package(0, 0, 1, "")},
      {"an account that is a number", R"({"account_":5})", package(0, 0, 0, "")},
      {"an account that is too long", R"({"account_":")" + std::string(70, 'a') + "\"}",
       package(0, 0, 0, std::string(63, 'a'))},
      {"no object", "[1]", {}},
      {"nor is this", "1", {}},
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
