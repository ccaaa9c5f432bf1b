#include "commlib/comm/frame/frame_account.h"

#include <gtest/gtest.h>

#include <cstring>

#include "commlib/comm/result_code.h"

namespace {

class FrameAccount : public testing::Test {
 protected:
  FrameAccount() : frame_(Comm_App_Frame::create(4096)) {
    frame_->frame_desc_ |= Comm_App_Frame::kAccountTail;
    frame_->set_appdata(4, "data");
    account_.construct();
    strcpy(account_.account_id_.account_, "abc");
    account_.game_id_ = 2;
  }

  std::unique_ptr<Comm_App_Frame> frame_;
  AccountRecord account_;
};

TEST_F(FrameAccount, TravelsBehindTheData) {
  ASSERT_EQ(CommFrameAcountParser::pack_account_to_frame(frame_.get(), 4096, &account_), 0);
  EXPECT_EQ(frame_->frame_len_, 54u + 43 + 4);

  AccountRecord unpacked;
  ASSERT_EQ(CommFrameAcountParser::unpack_account_from_frame(frame_.get(), &unpacked), 0);
  EXPECT_EQ(frame_->frame_len_, 54u);
  EXPECT_STREQ(unpacked.account_id_.account_, "abc");
  EXPECT_EQ(unpacked.game_id_, 2u);
}

TEST_F(FrameAccount, IsLeftOutUnlessTheOptionsAnnounceIt) {
  frame_->frame_desc_ = Comm_App_Frame::DESC_V1_VERSION;
  EXPECT_EQ(CommFrameAcountParser::pack_account_to_frame(frame_.get(), 4096, &account_), 0);
  EXPECT_EQ(CommFrameAcountParser::unpack_account_from_frame(frame_.get(), &account_), 0);
  EXPECT_EQ(frame_->frame_len_, 54u);
  EXPECT_STREQ(account_.account_id_.account_, "");
}

TEST_F(FrameAccount, NeedsRoomBehindTheFrame) {
  frame_->frame_len_ = 4096 - 108;
  EXPECT_EQ(CommFrameAcountParser::pack_account_to_frame(frame_.get(), 4096, &account_),
            comm::kTooLong);
  EXPECT_EQ(frame_->frame_len_--, 4096u - 108);
  EXPECT_EQ(CommFrameAcountParser::pack_account_to_frame(frame_.get(), 4096, &account_), 0);
}

TEST_F(FrameAccount, NeverReachesPastTheFrame) {
  const struct {
    const char* what;
    uint32_t frame_len;
    uint8_t account_len;
    int32_t result;
    uint32_t length_after;
  } kCases[] = {
      {"a frame too short for an account", 93, 40, comm::kTooLong, 93},
      {"an account longer than the frame", 94, 95, comm::kAccountLengthInvalid, 90},
      {"an account that reaches into the head", 94, 41, comm::kAccountLengthInvalid, 90},
      {"an account that takes all data, but is none", 94, 40, ksb::kInputShort, 90},
  };
  for (const auto& c : kCases) {
    std::memset(frame_->appdata_start(), 0x7F, 200);
    frame_->frame_len_ = c.frame_len;
    std::memcpy(frame_->end() - 4, "\0\0\0", 3);
    frame_->end()[-1] = c.account_len;
    EXPECT_EQ(CommFrameAcountParser::unpack_account_from_frame(frame_.get(), &account_), c.result)
        << c.what;
    EXPECT_EQ(frame_->frame_len_, c.length_after) << c.what;
  }
}

}  // namespace
