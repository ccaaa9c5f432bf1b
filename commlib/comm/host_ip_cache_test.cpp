#include "commlib/comm/host_ip_cache.h"

#include <gtest/gtest.h>

#include "commlib/comm/result_code.h"
#include "testing/hand_moved_clock.h"
#include "testing/network/fixed_resolver.h"

namespace {

TEST(HostIpCache, LooksAgainWhenTheIntervalHasPassed) {
  const struct {
    const char* behaviour;
    int seconds_later;
    const char* host;
    const char* name_server_says;
    std::string address;
    bool changed;
  } kSteps[] = {
      {"an unknown name has no address", 0, "db.test", nullptr, "", false},
      {"the name is found as soon as it exists", 0, "db.test", "10.0.0.1", "10.0.0.1", true},
      {"within the interval, the name server isn't asked", 300, "db.test", "10.0.0.2", "10.0.0.1",
       false},
      {"after the interval, it is asked again", 1, "db.test", "10.0.0.2", "10.0.0.2", true},
      {"if the look-up fails, the address stays", 301, "db.test", nullptr, "10.0.0.2", false},
      {"another host doesn't inherit the address", 0, "other.test", nullptr, "", false},
      {"0.0.0.0 is no address", 0, "other.test", "0.0.0.0", "", false},
  };
  HandMovedClock clock;
  HostIpCache cache;
  for (const auto& step : kSteps) {
    SCOPED_TRACE(step.behaviour);
    FixedResolver::Names names;
    if (step.name_server_says) names[step.host] = {step.name_server_says};
    const FixedResolver resolver(names);
    clock.advance(std::chrono::seconds(step.seconds_later));

    cache.set_host(300, step.host);
    std::string address;
    bool changed = true;
    EXPECT_EQ(cache.get_ip_text(&address, &changed), step.address.empty() ? comm::kHostUnknown : 0);
    EXPECT_EQ(address, step.address);
    EXPECT_EQ(changed, step.changed);
  }
}

}  // namespace
