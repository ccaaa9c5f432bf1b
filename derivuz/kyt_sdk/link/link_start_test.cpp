// The start of the link. It happens once in a process, so there is one test.
#include "derivuz/kyt_sdk/link/link_start.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/link/io_thread.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/eventually.h"
#include "testing/network/fixed_resolver.h"

namespace kyt_sdk_impl {
namespace {

TEST(CommService, StartsOnceWhetherTheBackendIsThereOrNot) {
  StandInBackend data, busi;
  const FixedResolver names({{"data.test", {data.ip()}}, {"busi.test", {busi.ip()}}});
  const ProxyDomains domains{"data.test", "busi.test", nullptr, nullptr};
  KytSdkEnvironmentControler::instance().set_environment_type(kProductEnvironment);
  KytSdkEnvironmentControler::instance().save_customized_domain_if_need(&domains, 1);
  data.stop();

  int started = 0;
  const auto start_cfg_task = [&] { return ++started, 0; };
  ASSERT_EQ(KytSdkCommService::init(9001, start_cfg_task), 0);
  EXPECT_EQ(KytSdkFramework::get_frame_init_network_status(), kBackendUnreachable);
  EXPECT_EQ(KytSdkCommService::init(9001, start_cfg_task), 0);
  EXPECT_EQ(started, 1);

  data.start();
  EXPECT_TRUE(eventually([] { return KytSdkFramework::get_frame_init_network_status() == 0; }))
      << "though nothing is sent";

  // One connection to each proxy, and each gets its own frames.
  const auto send = [](uint16_t proxy) {
    const FrameHeading heading{
        .command = proxy, .uin = 1, .receiver = {5500, 0}, .proxy = {proxy, 0}};
    EXPECT_EQ(KytSdkIOHelper::send_data(heading, "hello", 5), 0);
  };
  send(kBusiProxy);
  EXPECT_EQ(busi.wait_for_messages(1).at(0).command, uint32_t{kBusiProxy});
  send(kDataProxy);
  EXPECT_EQ(data.wait_for_messages(1).at(0).app_id, 9001u);
  KytSdkIOTask::instance().finish();
}

}  // namespace
}  // namespace kyt_sdk_impl
