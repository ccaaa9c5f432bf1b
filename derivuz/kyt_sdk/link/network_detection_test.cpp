// In which network the game server finds itself.
#include "derivuz/kyt_sdk/link/network_detection.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <set>
#include <string>

#include "commlib/qollib/os/thread/interruption.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/log_lines.h"
#include "testing/network/fixed_resolver.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

// Runs four situations in one process, and their order matters. Once the network is settled,
// nothing sets that back, so the two rows that expect false have to come before those that
// succeed.
void detect_each_network() {
  auto& controler = KytSdkEnvironmentControler::instance();
  const StandInBackend backend;
  const LoopbackAddress refusing(9000);
  const std::string up = backend.ip(), down = refusing.address().ip_text();
  const struct {
    const char* behaviour;
    std::string inside, outside;
    int32_t result;
    uint32_t network;
    bool settled;
  } kCases[] = {
      {"neither is there", down, down, kConnectFailed, kDataCentreNetwork, false},
      {"neither has an address", "", "", kHostNotFound, kDataCentreNetwork, false},
      {"the data centre's is there", up, up, 0, kDataCentreNetwork, true},
      {"only the other one is there", down, up, 0, kOtherNetwork, true},
  };
  controler.set_environment_type(kProductEnvironment);
  // get_proxy_domain() answers for the network in force, so each network is put in force once to
  // learn its host name. The loop leaves kOtherNetwork behind, which does no harm, since the
  // detection sets the network itself.
  std::string names_of_proxy[2];  // by network
  for (const NetworkType network : {kDataCentreNetwork, kOtherNetwork}) {
    controler.set_network_type(network);
    names_of_proxy[network] = controler.get_proxy_domain(kDataProxy);
  }
  for (const auto& row : kCases) {
    SCOPED_TRACE(row.behaviour);
    const FixedResolver names({{names_of_proxy[kDataCentreNetwork], {row.inside}},
                               {names_of_proxy[kOtherNetwork], {row.outside}}});
    const LogLines log(QOL_LIB::kLogError);
    EXPECT_EQ(detect_network_and_environment_type(true), row.result);
    // The line appears only if the data centre's proxy has an address but can't be connected to,
    // as in the first and the last row. Without an address, the probe ends before it connects. The
    // line says net: 0 because that network is tried first.
    EXPECT_EQ(
        log.text().find("connect proxy(20039) error with net: 0, env: 1001") != std::string::npos,
        row.inside == down)
        << log.text();
    // When both networks fail, the detection goes back to the data centre's, so the first two rows
    // expect that one too.
    EXPECT_EQ(controler.network_type(), row.network);
    EXPECT_EQ(is_network_settled(), row.settled);
  }

  // The game knows better where its own proxies are.
  const FixedResolver names({{"data.test", {up}}});
  const ProxyDomains domains{"data.test", "", nullptr, nullptr};
  controler.save_customized_domain_if_need(&domains, kDataCentreNetwork);
  EXPECT_EQ(detect_network_and_environment_type(true), 0);
  // The last row left kOtherNetwork in force, and with the game's own names the detection doesn't
  // go through the networks. So this checks that the earlier finding doesn't persist.
  EXPECT_EQ(controler.network_type(), kDataCentreNetwork);
}

// A game outside the data centre may get no answer from the hosts inside.
void detect_from_outside() {
  auto& controler = KytSdkEnvironmentControler::instance();
  controler.set_environment_type(kProductEnvironment);
  // This has to be read before the network is switched. It relies on a new process starting with
  // the data centre's network.
  const std::string inside = controler.get_proxy_domain(kDataProxy);
  controler.set_network_type(kOtherNetwork);
  const StandInBackend backend;
  // There are two silent hosts because the client tries twice, so that neither try meets a host
  // that answers.
  const SilentAddress silent[] = {SilentAddress(9000), SilentAddress(9000)};
  const FixedResolver names(
      {{inside, {silent[0].address().ip_text(), silent[1].address().ip_text()}},
       {controler.get_proxy_domain(kDataProxy), {backend.ip()}}});
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(detect_network_and_environment_type(true), 0);
  const uint32_t limit = KytSdkFramework::get_init_network_detect_connect_timeout_seconds();
  // Both tries inside share one limit, and the extra second is for the host outside, which
  // answers. If the limit is 3, this demands less than 4 seconds, while two full tries would
  // already take 6.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(limit + 1));
}

// With names of its own, the game has a single data proxy to probe, so the tests that call this
// don't depend on the choice between networks.
void use_own_names() {
  const ProxyDomains domains{"data.test", "", nullptr, nullptr};
  KytSdkEnvironmentControler::instance().save_customized_domain_if_need(&domains, 1);
}

// The host that refuses may be back in a moment, so it stays in play.
void detect_beside_a_host_that_refuses() {
  const StandInBackend backend;
  const LoopbackAddress refusing(9000);
  const std::set<std::string> ips = {backend.ip(), refusing.address().ip_text()};
  const FixedResolver names({{"data.test", {ips.begin(), ips.end()}}});
  use_own_names();
  std::set<std::string> drawn;
  // The choice is random, so it is repeated. If both hosts are equally likely, 20 draws miss one
  // of them with a chance of 2 / 2^20, about 1 in 500,000.
  for (int i = 0; i < 20; ++i) {
    // This has to succeed in each round, also when the refusing host is tried first: the second
    // try must then reach the other one.
    EXPECT_EQ(detect_network_and_environment_type(true), 0);
    drawn.insert(KytSdkProxyAddresses::instance().random_select_ip(kDataProxy));
  }
  EXPECT_EQ(drawn, ips);
}

void detect_with_odd_settings() {
  const SilentAddress silent(9000);
  const FixedResolver names({{"data.test", {silent.address().ip_text()}}});
  use_own_names();
  // Both values lie outside the 1 to 10 seconds that init_plov() allows: 0 becomes 1, and 1u << 31
  // = 2147483648 becomes 10. Taken as it is, 0 would leave no time for an answer, and the other is
  // too large for a signed 32-bit number.
  for (const uint32_t seconds : {0u, 1u << 31}) {
    const auto settings = default_config();
    settings->connect_config_.init_network_detect_connect_timeout_seconds_ = seconds;
    set_config(settings);
    const std::atomic<bool> never{false};
    // Sets a limit of one second around the detection, well below the 10 seconds that the larger
    // setting is cut to.
    const QOL_OS::InterruptibleScope bounded(never, std::chrono::seconds(1));
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(detect_network_and_environment_type(true), kConnectFailed);
    // Half a second tells a real wait from one that ended at once, and leaves a margin below the
    // limit of one second.
    EXPECT_GT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(500)) << seconds;
  }
}

// The network that was found stays for the life of the process, so this test has one of its own.
TEST(NetworkDetection, TakesTheFirstNetworkWhoseDataProxyAnswers) {
  in_fresh_process(detect_each_network);
}

// The environment and the network that this test puts in force are global, so a process of its own
// keeps them from the other tests.
TEST(NetworkDetection, WaitsForEachNetworkNoLongerThanTheSettingSays) {
  in_fresh_process(detect_from_outside);
}

TEST(NetworkDetection, AsksAnotherHostAfterARefusal) {
  in_fresh_process(detect_beside_a_host_that_refuses);
}

// set_config() replaces the settings for the whole process, and the test doesn't put them back.
TEST(NetworkDetection, WaitsForAnAnswerWhateverTheSettingSays) {
  in_fresh_process(detect_with_odd_settings);
}

}  // namespace
}  // namespace kyt_sdk_impl
