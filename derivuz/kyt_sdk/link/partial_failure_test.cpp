// Traffic while a part of the backend fails.
#include <atomic>
#include <string>
#include <thread>
#include <vector>

#include "derivuz/kyt_sdk/link/testing/traffic_fixture.h"
#include "testing/network/loopback_tcp.h"

namespace kyt_sdk_impl {
namespace {

class PartialFailure : public Traffic {};

// The proxies share the buffers.
TEST_F(PartialFailure, OfTheDataProxyLeavesTextsAlone) {
  LoopbackListener slow(9000);
  StandInBackend business;
  const FixedResolver names(
      {{"data.test", {slow.address().ip_text()}}, {"busi.test", {business.ip()}}});
  connections_ = 1;
  start("busi.test");
  std::jthread proxy([&](std::stop_token stop) {
    LoopbackSocket peer = slow.accept();
    std::vector<char> buffer(1 << 16);
    while (!stop.stop_requested()) {
      peer.recv(buffer.data(), buffer.size());
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
  });
  std::atomic<int> refused{0};
  std::jthread players([&](std::stop_token stop) {
    const std::string packet(300, 'x');
    while (!stop.stop_requested()) refused += try_to_send(1, packet) == kSendPipeFull;
  });
  ASSERT_TRUE(eventually([&] { return refused > 0; }));

  const FrameHeading text{.command = 25000013, .receiver = {2014, 0}, .proxy = {kBusiProxy, 0}};
  for (size_t i = 1; i <= 20; ++i) {
    ASSERT_EQ(KytSdkIOHelper::send_data(text, "hello", 5), 0);
    ASSERT_EQ(business.wait_for_messages(i).size(), i);
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
