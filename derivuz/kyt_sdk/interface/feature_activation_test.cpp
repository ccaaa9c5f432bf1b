#include "derivuz/kyt_sdk/interface/feature_activation.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

#include "include/kyt_sdk/anti_cheat_versions.h"
#include "include/kyt_sdk/event_log.h"
#include "include/kyt_sdk/light_feature.h"
#include "include/kyt_sdk/picture_check.h"
#include "include/kyt_sdk/sensitive_operations.h"
#include "include/kyt_sdk/text_check.h"
#include "testing/eventually.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

constexpr auto kIgnore = [](auto*) { return 0; };
constexpr KytSdkAntiInitInfoV6 kAntiCheat = {kIgnore, kIgnore};
constexpr KytSdkAntiInitInfoV6 kWithoutPackets = {nullptr, kIgnore};
constexpr KytSdkPictureCheckInitInfo kPictureCheck = {kIgnore};

// An attempt to start the text check can take seconds.
TEST(FeatureActivation, ThreadsDoNotQueueForAnAttemptEach) {
  constexpr int kThreads = 16;
  FeatureActivation activation;
  std::atomic<int> asking{0}, attempts{0};
  std::vector<std::jthread> threads;
  for (int i = 0; i < kThreads; ++i) {
    threads.emplace_back([&] {
      ++asking;
      const int32_t result = activation.activate({{KytSdkPluginId::kUserInputCheck}}, [&] {
        ++attempts;
        EXPECT_TRUE(eventually([&] { return asking == kThreads; }));
        std::this_thread::sleep_for(std::chrono::milliseconds(10));  // until all of them wait
      });
      EXPECT_EQ(result, kCallFailed);
    });
  }
  threads.clear();
  EXPECT_LT(attempts, kThreads / 2);

  const int before = attempts;
  activation.activate({}, [&] { ++attempts; });
  EXPECT_EQ(attempts, before + 1) << "a later call tries again";
}

// If every failure were logged, these lines would soon fill the log, and push out those that say
// why the library did not start.
TEST(FeatureActivation, DoesNotFloodTheLogOfAGameThatAsksForEachPlayer) {
  in_fresh_process([] {
    constexpr KytSdkAntiInitInfo kForPackets = {kIgnore};
    constexpr YufSdkSensitiveInitInfo kForOperations = {kIgnore, kIgnore, kIgnore};
    const LogLines log(kLogError);
    for (int player = 0; player < 1000; ++player) {
      EXPECT_EQ(kyt_sdk_get_wlax_interf(nullptr), nullptr);
      EXPECT_EQ(kyt_sdk_get_anti_interf(&kForPackets), nullptr);
      EXPECT_EQ(yuf_sdk_get_sensitive_interf(&kForOperations), nullptr);
    }
    for (const char* reason :  // 50431223 is kNeverInitialised: the library doesn't run
         {"kyt_sdk_wlax_init] init fail, ret: 50431223",
          "kyt_sdk_gs_channel_init] init fail, ret: 50431223",
          "yuf_sdk_sensitive_init] yuf_sdk_sensitive_init fail. err=50431223"}) {
      EXPECT_NE(log.text().find(reason), std::string::npos) << reason;
    }
    EXPECT_LT(log.lines().size(), 50u);
  });
}

// These lines are logged inside lambdas, or in code that several features share. The log has to
// name the function of the feature all the same. The result 3 in them is kCallFailed.
TEST(FeatureActivation, LogsWhichFunctionHasFailed) {
  in_fresh_process([] {
    const struct {
      const void* (*get)();
      const char* line;
    } kCases[] = {
        {[]() -> const void* { return kyt_sdk_get_anti_interf_v6(&kAntiCheat); },
         "[kyt_sdk_get_anti_interf_v6] gs channel init fail, ret: 3"},
        {[]() -> const void* { return kyt_sdk_get_anti_interf_v1(&kAntiCheat); },
         "[kyt_sdk_get_anti_interf_v1] gs channel init fail, ret: 3"},
        {[]() -> const void* { return kyt_sdk_get_anti_interf_v1(&kWithoutPackets); },
         "[kyt_sdk_get_anti_interf_v1] init anti interface error: invalid arg"},
        {[]() -> const void* { return kyt_sdk_get_light_feature_interf(); },
         "[kyt_sdk_impl::kyt_sdk_light_feature_init] init fail, ret: 50431223"},
        {[]() -> const void* { return kyt_sdk_get_picture_check_interf(&kPictureCheck); },
         "[kyt_sdk_impl::kyt_sdk_picture_check_init] init fail, ret: 50431223"},
        {[]() -> const void* { return kyt_sdk_get_uic_interf_multi_text(nullptr); },
         "[kyt_sdk_get_uic_interf_multi_text] invalid args, init_info=(nil)"},
    };
    HandMovedClock clock;
    for (const auto& c : kCases) {
      clock.advance(std::chrono::minutes(1));  // the log's throttle forgets the case before
      const LogLines log(kLogError);
      EXPECT_EQ(c.get(), nullptr);
      EXPECT_NE(log.text().find(c.line), std::string::npos) << log.text();
    }
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
