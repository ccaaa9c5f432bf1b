#include "derivuz/kyt_sdk/interface/feature_activation.h"

#include <gtest/gtest.h>

#include "include/kyt_sdk/anti_cheat.h"
#include "include/kyt_sdk/event_log.h"
#include "include/kyt_sdk/sensitive_operations.h"
#include "testing/log_lines.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

// Else the log would soon hold nothing more of why the library did not start.
TEST(FeatureActivation, DoesNotFloodTheLogOfAGameThatAsksForEachPlayer) {
  in_fresh_process([] {
    constexpr auto kIgnore = [](auto*) { return 0; };
    constexpr KytSdkAntiInitInfo kForPackets = {kIgnore};
    constexpr YufSdkSensitiveInitInfo kForOperations = {kIgnore, kIgnore, kIgnore};
    const LogLines log(kLogError);
    for (int player = 0; player < 1000; ++player) {
      EXPECT_EQ(kyt_sdk_get_wlax_interf(nullptr), nullptr);
      EXPECT_EQ(kyt_sdk_get_anti_interf(&kForPackets), nullptr);
      EXPECT_EQ(yuf_sdk_get_sensitive_interf(&kForOperations), nullptr);
    }
    for (const char* reason :
         {"[kyt_sdk_wlax_init] init fail, ret: 5", "[kyt_sdk_gs_channel_init] init fail, ret: 5",
          "[yuf_sdk_sensitive_init] yuf_sdk_sensitive_init fail. err=5"}) {
      EXPECT_NE(log.text().find(reason), std::string::npos) << reason;
    }
    EXPECT_LT(log.lines().size(), 50u);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
