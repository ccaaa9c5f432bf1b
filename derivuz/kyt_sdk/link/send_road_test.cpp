// The road of a packet, from the sender's call to the bytes that the proxy reads, and back.

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/link/bus_mgr.h"
#include "derivuz/kyt_sdk/link/comm_svc.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/link/received_frame.h"
#include "testing/stand_in_backend.h"

namespace kyt_sdk_impl {
namespace {

AccountRecord player(const char* name) {
  AccountRecord account;
  account.construct();
  strcpy(account.account_id_.account_, name);
  account.account_id_.account_type_ = 1;
  account.game_id_ = 2;
  return account;
}

// Takes the frame out of the send pipe as the I/O thread does, and reads it as a proxy does.
WireMessage sent() {
  std::vector<uint8_t> buffer(kLongestFrame);
  EXPECT_EQ(KytSdkBusMgr::instance().pop_send_bus(buffer.data()), 0);
  auto& head = *reinterpret_cast<LightFrameHead*>(buffer.data());
  const uint32_t length = head.frame_len_;
  head.turn_to_network();
  return WireMessage::decode(std::string(buffer.begin(), buffer.begin() + length));
}

TEST(SendRoad, CarriesTheRecordAndThePlayer) {
  KytSdkBusMgr::instance().init();
  const AccountRecord account = player("abc");
  EXPECT_EQ(
      KytSdkCommSvc::send_pkg_to_backend(313030, &account, "hello", 5, {5500, 0}, {kDataProxy, 0}),
      0);
  const WireMessage message = sent();
  EXPECT_EQ(message.body, "hello");
  EXPECT_EQ(message.player.value().account, "abc");
  KytSdkBusMgr::instance().fini();
}

}  // namespace
}  // namespace kyt_sdk_impl
