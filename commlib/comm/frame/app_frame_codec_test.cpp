#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/wrappers.pb.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/frame/frame_monitor.h"
#include "commlib/comm/protocol/route.ksb.h"
#include "commlib/comm/result_code.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace {

class AppFrameCodec : public testing::Test {
 protected:
  AppFrameCodec() : frame_(Comm_App_Frame::create(70000)) {
    frame_->fill_framehead(50, 0, 7, 9);
    record_.services_type_ = 20039;
    record_.services_id_ = 1;

    // The log writes a repeated line only once in five seconds. So each test begins later than the
    // one before it, or its lines would be missing.
    static int tests = 0;
    clock_.advance(std::chrono::minutes(++tests));
  }

  bool logged(const std::string& text) const {
    const auto lines = log_.lines();
    return std::find(lines.begin(), lines.end(), "4 [TAG:][framework] " + text) != lines.end();
  }

  std::string data() const {
    const auto bytes = frame_->appdata();
    return {bytes.begin(), bytes.end()};
  }

  LogLines log_;
  HandMovedClock clock_;
  std::unique_ptr<Comm_App_Frame> frame_;
  ServicesIdInfo record_;  // 6 bytes
};

TEST_F(AppFrameCodec, CarriesRecordsMessagesAndPlainBytes) {
  size_t used = 0;
  EXPECT_EQ(frame_->appdata_encode(100, record_, 4, &used), 0);
  EXPECT_EQ(used, 6u);
  EXPECT_EQ(frame_->frame_len_, 60u);
  EXPECT_EQ(data().substr(4), std::string("\x4E\x47\0\0\0\1", 6));
  ServicesIdInfo unpacked;
  EXPECT_EQ(frame_->appdata_decode(unpacked, 4, &used), 0);
  EXPECT_EQ(unpacked.services_type_, 20039);

  google::protobuf::StringValue message, parsed;
  message.set_value("hello");
  EXPECT_EQ(frame_->appdata_encode(100, message, 0, &used), 0);
  EXPECT_EQ(used, message.ByteSizeLong());
  EXPECT_EQ(frame_->appdata_decode(parsed), 0);
  EXPECT_EQ(parsed.value(), "hello");

  EXPECT_EQ(frame_->appdata_write_buf(5, "plain", 5), 0);
  EXPECT_EQ(data(), "plain");
  EXPECT_EQ(log_.lines(), std::vector<std::string>{});
}

TEST_F(AppFrameCodec, KeepsTheFrameWhenTheDataDoNotFit) {
  google::protobuf::StringValue message;
  message.set_value("hello");
  EXPECT_EQ(frame_->appdata_encode(5, record_), -1);
  EXPECT_EQ(frame_->appdata_encode(10, record_, 11), -1) << "an offset beyond the capacity";
  EXPECT_EQ(frame_->appdata_encode(10, std::span<const uint8_t>(), 11), -1) << "even for nothing";
  EXPECT_EQ(frame_->appdata_encode(5, message), -2);
  EXPECT_EQ(frame_->appdata_write_buf(4, "plain", 5), comm::kTooLong);
  EXPECT_EQ(frame_->appdata_write_buf(4, nullptr, 0), comm::kMissingArgument);
  EXPECT_EQ(frame_->frame_len_, 50u);
  EXPECT_TRUE(logged("Comm_App_Frame::appdata_encode info pack failed, command:7 uin:9 ret=-1"));
  EXPECT_TRUE(logged("Comm_App_Frame::appdata_write_buf buffer out of size, command:7 uin:9"));
}

TEST_F(AppFrameCodec, NeverReadsPastAFrame) {
  google::protobuf::StringValue message;
  ASSERT_EQ(frame_->appdata_encode(100, record_), 0);
  EXPECT_EQ(frame_->appdata_decode(record_, 1), -2) << "one byte short";
  EXPECT_EQ(frame_->appdata_decode(record_, 7), -2) << "an offset beyond the frame";
  EXPECT_EQ(frame_->appdata_decode(message), -2) << "no message";
  frame_->frame_len_ = 49;
  EXPECT_EQ(frame_->appdata_decode(record_), -2) << "shorter than its head";
  EXPECT_TRUE(logged("Comm_App_Frame::appdata_decode info unpack failed, command:7 uin:9 ret=-2"));
}

TEST_F(AppFrameCodec, CarriesOnlyCompleteMessages) {
  google::protobuf::UninterpretedOption::NamePart message;  // has two required fields
  message.set_name_part("hello");
  EXPECT_EQ(frame_->appdata_encode(100, message), -3);
  EXPECT_EQ(frame_->appdata_write_buf(100, "\x0A\1x", 3), 0);
  EXPECT_EQ(frame_->appdata_decode(message), -2);
}

TEST_F(AppFrameCodec, DumpsWhatIsMonitored) {
  struct : FrameMonitor {
    bool is_monitor_uin(uint32_t) const override { return false; }
    bool is_monitor_cmd(uint32_t command) const override { return command == 7; }
    void count_failure(Failure, uint32_t) override {}
  } monitor;
  FrameMonitor::install(&monitor);
  EXPECT_EQ(frame_->appdata_encode(100, record_), 0);
  FrameMonitor::install(nullptr);

  // The option stays in the frame, so decoding writes it to the log without a monitor, too.
  EXPECT_TRUE(frame_->frame_desc_ & Comm_App_Frame::DESC_MONITOR_TRACK);
  EXPECT_EQ(frame_->appdata_decode(record_), 0);

  const std::string head =
      "Framedesc:0x 16842752 Command:7 Uin:9 TransactionID:0 BackfillTransID:0 ProcessHandler:0 "
      "Sendip:0Rcvsvr:0|0 Sndsvr:0|0 Proxysvr:0|0 data:";
  const std::string readable = "uin:[9]cmd:[7][services_type_]: 20039\n[services_id_]: 1\n";
  EXPECT_EQ(log_.lines(),
            (std::vector<std::string>{
                "4 [framework] [[app_encode_monitor][binary]]Len:50 " + head,
                "4 [app_encode_monitor][readable]" + readable,
                "4 [framework] [[app_decode_monitor][binary]]Len:56 " + head + "4E4700000001",
                "4 [app_decode_monitor][readable]" + readable,
            }));
}

// A route takes 12 bytes, and 6 more for each receiver. The length behind it takes 4.
TEST_F(AppFrameCodec, AppendsTheRoute) {
  const struct {
    const char* what;
    uint32_t length;
    uint32_t receivers;
    int32_t result;
    uint32_t length_after;
    size_t room = 70000;
  } kCases[] = {
      {"two receivers", 100, 2, 0, 128},
      {"the longest frame that can have a route", 65452, 0, 0, 65468},
      {"room for the route, but not for its length", 65453, 0, comm::kTooLong, 65465},
      {"room for a part of the route", 65460, 0, ksb::kOutputFull, 65460},
      {"a frame beyond the limit", 65500, 0, ksb::kOutputFull, 65500},
      {"a block that the route fills", 100, 2, 0, 128, 128},
      {"a block too small for the length", 100, 2, comm::kTooLong, 124, 127},
      {"a block too small for the route", 100, 2, ksb::kOutputFull, 100, 123},
      {"a full block", 100, 2, ksb::kOutputFull, 100, 100},
  };
  for (const auto& c : kCases) {
    FrameRouteInfo route;
    route.construct();
    route.recver_count_ = c.receivers;
    frame_->frame_len_ = c.length;
    EXPECT_EQ(frame_->fill_routeinfo(c.room, route), c.result) << c.what;
    EXPECT_EQ(frame_->frame_len_, c.length_after) << c.what;
    if (c.result == 0) {
      EXPECT_EQ(frame_->end()[-1], 12 + 6 * c.receivers);
    }
  }
}

}  // namespace
