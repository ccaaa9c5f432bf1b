// How the proxies' addresses are found, kept and drawn.
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "testing/hand_moved_clock.h"
#include "testing/network/fixed_resolver.h"

namespace kyt_sdk_impl {
namespace {

void use_names(const char* data, const char* busi) {
  const ProxyDomains names{data, busi, nullptr, nullptr};
  KytSdkEnvironmentControler::instance().set_customized_domain_and_network(names, 1);
}

std::set<std::string> drawn(const KytSdkProxyAddresses& addresses, uint32_t proxy_type) {
  std::set<std::string> ips;
  for (int i = 0; i < 200; ++i) ips.insert(addresses.random_select_ip(proxy_type));
  return ips;
}

TEST(ProxyAddresses, AreDrawnFromAllOfTheHost) {
  const FixedResolver names({{"data.test", {"127.0.0.2", "0.0.0.1", "127.0.0.3", "127.0.0.4"}},
                             {"busi.test", {"127.0.0.9"}}});
  use_names("data.test", "busi.test");
  KytSdkProxyAddresses addresses;
  EXPECT_EQ(addresses.random_select_ip(kDataProxy), "");
  addresses.update_all_proxy_ip_info();
  EXPECT_EQ(drawn(addresses, kDataProxy),
            (std::set<std::string>{"127.0.0.2", "127.0.0.3", "127.0.0.4"}));
  EXPECT_EQ(drawn(addresses, kBusiProxy), std::set<std::string>{"127.0.0.9"});
}

TEST(ProxyAddresses, ThatFailedAreDrawnLastForAMinute) {
  const FixedResolver names({{"data.test", {"127.0.0.2", "127.0.0.3", "127.0.0.4"}}});
  use_names("data.test", "");
  KytSdkProxyAddresses addresses;
  addresses.update_all_proxy_ip_info();
  HandMovedClock clock;
  const struct {
    const char* fails;
    std::set<std::string> drawn;
  } kCases[] = {
      {"127.0.0.3", {"127.0.0.2", "127.0.0.4"}},
      {"127.0.0.2", {"127.0.0.4"}},
      {"127.0.0.4", {"127.0.0.3"}},  // all have: it is the longest ago
      {"127.0.0.3", {"127.0.0.2"}},
  };
  for (const auto& row : kCases) {
    clock.advance(std::chrono::seconds(1));
    addresses.note_failure(row.fails);
    EXPECT_EQ(drawn(addresses, kDataProxy), row.drawn) << row.fails;
  }
  clock.advance(std::chrono::seconds(58));
  EXPECT_EQ(drawn(addresses, kDataProxy), std::set<std::string>{"127.0.0.2"});
  clock.advance(std::chrono::seconds(1));
  EXPECT_EQ(drawn(addresses, kDataProxy), (std::set<std::string>{"127.0.0.2", "127.0.0.4"}));
}

TEST(ProxyAddresses, ThatTakeNothingAreDrawnOnceTheOthersHaveFailedForThreeSeconds) {
  const FixedResolver names({{"data.test", {"127.0.0.2", "127.0.0.3"}}});
  use_names("data.test", "");
  KytSdkProxyAddresses addresses;
  addresses.update_all_proxy_ip_info();
  HandMovedClock clock;
  for (const char* drawn : {"127.0.0.2", "127.0.0.2", "127.0.0.3"}) {
    addresses.note_failure("127.0.0.2");
    addresses.note_stall("127.0.0.3");
    EXPECT_EQ(addresses.random_select_ip(kDataProxy), drawn);
    clock.advance(std::chrono::seconds(2));
  }
}

TEST(ProxyAddresses, OutliveALookUpThatFails) {
  const FixedResolver names({{"data.test", {"127.0.0.2"}}, {"off.test", {"0.0.0.1"}}});
  const struct {
    const char* domain;
    int32_t result;
    bool current;
  } kCases[] = {
      {"data.test", 0, true},
      {"unknown.test", kHostNotFound, false},
      {"off.test", kNoUsableAddress, false},
      {"", -1, true},
      {"data.test", 0, true},
  };
  KytSdkProxyAddresses addresses;
  for (const auto& [domain, result, current] : kCases) {
    use_names(domain, "");
    EXPECT_EQ(addresses.update_proxy_ip_info(kDataProxy), result) << domain;
    EXPECT_EQ(addresses.random_select_ip(kDataProxy), "127.0.0.2") << domain;
    EXPECT_EQ(addresses.is_current(kDataProxy), current) << domain;
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
