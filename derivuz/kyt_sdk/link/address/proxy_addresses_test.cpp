// How the proxies' addresses are found, kept and drawn.
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"

#include <gtest/gtest.h>

#include <set>
#include <string>
#include <utility>
#include <vector>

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

std::set<std::string> drawn(const KytSdkProxyAddresses& addresses, uint32_t proxy_type,
                            const std::vector<std::string>& avoid = {}, bool in_turn = false) {
  std::set<std::string> ips;
  for (int i = 0; i < 200; ++i) ips.insert(addresses.random_select_ip(proxy_type, avoid, in_turn));
  return ips;
}

TEST(ProxyAddresses, AreDrawnFromAllBehindTheHostName) {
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

TEST(ProxyAddresses, AreLeftOutInTheOrderOfTheirTroubleWhileOthersRemain) {
  const std::string a = "127.0.0.2", b = "127.0.0.3", c = "127.0.0.4";
  const FixedResolver names({{"data.test", {a, b, c}}});
  use_names("data.test", "");
  KytSdkProxyAddresses addresses;
  addresses.update_all_proxy_ip_info();
  HandMovedClock clock;
  const struct {
    const char* behaviour;
    int second;
    std::string silent;  // from now on
    std::vector<std::string> avoid;
    std::set<std::string> drawn;
  } kCases[] = {
      {"a was silent", 0, a, {}, {b, c}},
      {"a was silent, b was just lost", 0, "", {b}, {c}},
      {"a was silent, c takes nothing, b was just lost", 0, "", {c, b}, {a}},
      {"all are to be avoided", 0, "", {c, a, b}, {b}},
      {"b was silent later than a", 20, b, {c}, {a}},
      {"a was silent a minute ago", 60, "", {}, {a, c}},
      {"so was b", 80, "", {}, {a, b, c}},
  };
  int second = 0;
  for (const auto& row : kCases) {
    SCOPED_TRACE(row.behaviour);
    clock.advance(std::chrono::seconds(row.second - std::exchange(second, row.second)));
    if (!row.silent.empty()) addresses.note_silence(row.silent);
    EXPECT_EQ(drawn(addresses, kDataProxy, row.avoid), row.drawn);
  }
}

TEST(ProxyAddresses, ComeInTurnThoughAllWereSilent) {
  const std::string a = "127.0.0.2", b = "127.0.0.3", c = "127.0.0.4", frozen = "127.0.0.5";
  const FixedResolver names({{"data.test", {a, b, c, frozen}}});
  use_names("data.test", "");
  KytSdkProxyAddresses addresses;
  addresses.update_all_proxy_ip_info();
  for (const std::string& ip : {a, b, c}) addresses.note_silence(ip);
  std::string last = a;
  for (const std::string& next : {b, c, a, b, c, a, b, c, a}) {
    last = addresses.random_select_ip(kDataProxy, {frozen, last}, /*in_turn=*/true);
    EXPECT_EQ(last, next);
  }
}

// If games went on behind their last host, most would meet at one host after the backend has moved.
TEST(ProxyAddresses, AreDrawnFirstWhenTheTurnBeginsElsewhere) {
  const std::set<std::string> all = {"127.0.0.2", "127.0.0.3", "127.0.0.4"};
  const FixedResolver names({{"data.test", {all.begin(), all.end()}}});
  use_names("data.test", "");
  KytSdkProxyAddresses addresses;
  addresses.update_all_proxy_ip_info();
  for (const char* last : {"0.0.0.0", "127.0.0.9"})  // a new connection has 0.0.0.0
    EXPECT_EQ(drawn(addresses, kDataProxy, {last}, /*in_turn=*/true), all) << last;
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
