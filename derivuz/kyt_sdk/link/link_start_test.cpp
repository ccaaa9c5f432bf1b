// The start of the link. It happens once in a process, so each test has a process of its own.
#include "derivuz/kyt_sdk/link/link_start.h"

#include <gtest/gtest.h>

#include "commlib/qollib/net/reactor.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/link/io_thread.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/eventually.h"
#include "testing/network/fixed_resolver.h"
#include "testing/process/allocations.h"
#include "testing/process/child_process.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

void use_proxies(const char* data, const char* busi) {
  const ProxyDomains domains{data, busi, nullptr, nullptr};
  KytSdkEnvironmentControler::instance().set_environment_type(kProductEnvironment);
  KytSdkEnvironmentControler::instance().save_customized_domain_if_need(&domains, 1);
}

void send_to(uint16_t proxy) {
  const FrameHeading heading{
      .command = proxy, .uin = 1, .receiver = {5500, 0}, .proxy = {proxy, 0}};
  EXPECT_EQ(KytSdkIOHelper::send_data(heading, "hello", 5), 0);
}

void start_without_the_data_proxy() {
  StandInBackend data, busi;
  const FixedResolver names({{"data.test", {data.ip()}}, {"busi.test", {busi.ip()}}});
  use_proxies("data.test", "busi.test");
  data.stop();

  ASSERT_EQ(KytSdkCommService::init(9001, [] { return 0; }), 0);
  EXPECT_EQ(KytSdkFramework::get_frame_init_network_status(), kBackendUnreachable);

  data.start();
  EXPECT_TRUE(eventually([] { return KytSdkFramework::get_frame_init_network_status() == 0; }))
      << "though nothing is sent";

  // One connection to each proxy, and each gets its own frames.
  send_to(kBusiProxy);
  EXPECT_EQ(busi.wait_for_messages(1).at(0).command, uint32_t{kBusiProxy});
  send_to(kDataProxy);
  EXPECT_EQ(data.wait_for_messages(1).at(0).app_id, 9001u);
  KytSdkIOTask::instance().finish();
}

TEST(CommService, StartsWhetherTheBackendIsThereOrNot) {
  in_fresh_process(start_without_the_data_proxy);
}

// Starts the link while the n-th allocation fails. If the start fails, it is taken back and
// repeated. Returns false if a start has fewer allocations.
bool start_short_of_memory(int n) {
  StandInBackend backend;
  use_proxies(backend.ip().c_str(), "");
  const std::function<int32_t()> start_cfg_task = [] {
    operator delete(operator new(1));  // the last step can fail too
    return 0;
  };

  const int before = allocations();
  fail_allocation(n);
  const int32_t result = KytSdkCommService::init(9001, start_cfg_task);
  if (result != 0) KytSdkCommService::take_back();
  const bool was_short = fail_allocation(0) == 0;
  if (result != 0) {
    EXPECT_EQ(allocations() - before, n) << "none after the one that failed";
    EXPECT_EQ(QOL_Reactor::instance(), nullptr);
    EXPECT_EQ(KytSdkIOTask::instance().thread_id(), 0u);
    EXPECT_EQ(KytSdkCommService::init(9001, start_cfg_task), 0);
  }
  send_to(kDataProxy);
  EXPECT_EQ(backend.wait_for_messages(1).size(), 1u);
  KytSdkIOTask::instance().finish();
  return was_short;
}

TEST(CommService, TakesAFailedStartBackWithoutMemory) {
  in_fresh_process([] {
    enum { kGoOn, kFailed, kNoneLeft };
    int outcome = kGoOn;
    for (int n = 1; outcome == kGoOn; ++n) {
      SCOPED_TRACE(n);
      outcome = ChildProcess([n] {
                  const bool was_short = start_short_of_memory(n);
                  return HasFailure() ? kFailed : was_short ? kGoOn : kNoneLeft;
                }).wait();
    }
    EXPECT_EQ(outcome, kNoneLeft);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
