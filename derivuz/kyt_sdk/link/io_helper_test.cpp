// How frames get through the pipes, in both directions.
#include "derivuz/kyt_sdk/link/io_helper.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <thread>
#include <vector>

#include "commlib/ksb/runtime/byte_order.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/link/frame/received_frame.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/link/testing/receive_message.h"
#include "derivuz/kyt_sdk/protocol/dp/punishment.ksb.h"
#include "testing/hand_moved_clock.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

class Road : public testing::Test {
 protected:
  Road() : buffer_(0x10000) {
    EXPECT_EQ(KytSdkBusMgr::instance().init(), 0);
    account_.construct();
    strcpy(account_.account_id_.account_, "abc");
  }
  ~Road() override { KytSdkBusMgr::instance().fini(); }

  // Takes the next frame to be sent, as the I/O thread does.
  LightFrameHead* sent() {
    const size_t taken = KytSdkBusMgr::instance().drain_send_bus(1, [this](const void* frame) {
      memcpy(buffer_.data(), frame, ksb::load<uint32_t>(frame));
      return true;
    });
    return taken ? reinterpret_cast<LightFrameHead*>(buffer_.data()) : nullptr;
  }

  Comm_App_Frame* next_frame() {
    return KytSdkIOHelper::get_recv_appframe(buffer_.data(), 0x10000, &account_, &result_);
  }

  AccountRecord account_;
  std::vector<uint8_t> buffer_;
  int32_t result_ = 0;
};

TEST_F(Road, CarriesFramesOfEachPlayerInOrder) {
  constexpr uint32_t kPlayers = 8;
  constexpr uint32_t kFrames = 5000;
  std::vector<std::thread> senders;
  for (uint32_t player = 1; player <= kPlayers; ++player)
    senders.emplace_back([player] {
      std::string data(player * 50, static_cast<char>(player));
      for (uint32_t i = 0; i < kFrames;) {
        memcpy(data.data(), &i, sizeof(i));
        const auto size = static_cast<uint32_t>(data.size());
        const int32_t result =
            KytSdkIOHelper::send_data({.command = 1, .uin = player}, data.data(), size);
        if (result == 0)
          ++i;
        else
          ASSERT_EQ(result, kSendPipeFull);
      }
    });

  std::vector<uint32_t> next(kPlayers + 1, 0);
  for (uint32_t received = 0; received < kPlayers * kFrames;) {
    LightFrameHead* head = sent();
    if (!head) continue;
    ++received;
    const auto data = head->app_frame().appdata();
    ASSERT_EQ(data.size(), head->uin_ * 50);
    ASSERT_EQ(data.back(), head->uin_);
    uint32_t number;
    memcpy(&number, data.data(), sizeof(number));
    ASSERT_EQ(number, next[head->uin_]++);
  }
  for (auto& sender : senders) sender.join();
}

TEST_F(Road, AllocatesNothingOnceWarm) {
  const AccountRecord account = account_;
  int before = 0;
  for (int i = 0; i < 100; ++i) {
    if (i == 10) before = allocations();
    KytSdkCommSvc::send_pkg_to_data_proxy(1, &account, account_);
    LightFrameHead* head = sent();
    head->turn_to_network();
    uint32_t frame_len = 0;
    ASSERT_EQ(preprocess_recv_frame(buffer_, &frame_len), 0);
    ASSERT_EQ(KytSdkBusMgr::instance().push_recv_bus(buffer_.data()), 0);
    ASSERT_TRUE(next_frame());
  }
  EXPECT_EQ(allocations(), before);
}

TEST_F(Road, GivesTheNextFrameFromTheBackend) {
  EXPECT_FALSE(next_frame());
  EXPECT_EQ(result_, kReceivePipeEmpty);

  receive_message(7, "hello", "def");
  const Comm_App_Frame* frame = next_frame();
  ASSERT_TRUE(frame);
  EXPECT_EQ(result_, 0);
  EXPECT_EQ(frame->frame_command_, 7u);
  EXPECT_STREQ(account_.account_id_.account_, "def");

  EXPECT_FALSE(KytSdkIOHelper::get_recv_appframe(buffer_.data(), 0xFFFF, &account_, &result_));
  EXPECT_EQ(result_, kBadArgument);
}

TEST_F(Road, TakesPlainBytesUpToItsLimit) {
  const std::string data(65436, 'x');
  AccountRecord longest = account_;
  memset(longest.account_id_.account_, 'a', sizeof(longest.account_id_.account_) - 1);
  const struct {
    const void* data;
    uint32_t length;
    const AccountRecord* account;
    int32_t result;
  } kCases[] = {
      {data.data(), 65419, nullptr, 0},
      {data.data(), 65420, nullptr, kBadArgument},
      {nullptr, 0, nullptr, kBadArgument},
      {data.data(), 65327, &longest, 0},
      {data.data(), 65328, &longest, kNoRoomForAccount},
      {data.data(), 65388, &account_, 0},
      {data.data(), 65389, &account_, kNoRoomForAccount},  // a frame has 65535 bytes at most
  };
  for (const auto& c : kCases)
    EXPECT_EQ(KytSdkIOHelper::send_data({.account = c.account}, c.data, c.length), c.result)
        << c.length;
}

TEST_F(Road, HasALimitForTheDataOfMobileProtection) {
  const HandMovedClock clock;
  const struct {
    uint32_t command;
    uint32_t length;
    bool too_much;
  } kFrames[] = {{56000000, 10'000'000, false}, {56000002, 10'000'000, false},
                 {56000001, 485'760, false},    {56000004, 1, true},
                 {56000002, 1, false},          {56000000, 0, true}};
  for (const auto& [command, length, too_much] : kFrames)
    EXPECT_EQ(KytSdkIOHelper::overload_protect_for_vaj_yufsdk(command, length), too_much);
}

TEST_F(Road, AnswersAnOrderToPunish) {
  EXPECT_EQ(KytSdkCommSvc::response_punish_result(&account_, 12, 3, 99), 0);
  const Comm_App_Frame& frame = sent()->app_frame();
  PunishClientResult answer;
  EXPECT_EQ(frame.appdata_decode(answer), 0);
  EXPECT_EQ(answer.room_id_, 12u);
  EXPECT_EQ(answer.result_, 3u);
  EXPECT_EQ(frame.frame_command_, 300004u);
  EXPECT_EQ(frame.backfill_trans_id_, 99u);
}

TEST_F(Road, CountsWhatItCarriesAndLoses) {
  auto& reporter = KytSdkReporter::instance();
  reporter.take_values();
  const std::string data(40000, 'x');
  EXPECT_EQ(KytSdkCommSvc::send_pkg_to_backend(11, &account_, data.data(), 40000, {5500, 0},
                                               {kDataProxy, 0}),
            0);
  KytSdkBusMgr::instance().fini();
  EXPECT_EQ(KytSdkCommSvc::send_pkg_to_data_proxy(11, nullptr, account_), -1);
  EXPECT_EQ(reporter.value(KytSdkStatId::kFramesQueued, 0, 11), 1u);
  EXPECT_EQ(reporter.value(KytSdkStatId::kSendsFailed, 0, 11), 1u);
}

}  // namespace
}  // namespace kyt_sdk_impl
