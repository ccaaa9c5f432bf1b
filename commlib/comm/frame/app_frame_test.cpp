#include "commlib/comm/frame/app_frame.h"

#include <gtest/gtest.h>

#include <sstream>
#include <string>
#include <vector>

#include "commlib/comm/result_code.h"

namespace {

std::string head_bytes(const Comm_App_Frame& frame) {
  return {reinterpret_cast<const char*>(&frame), sizeof(frame)};
}

std::string text_of(const Comm_App_Frame& frame,
                    void (Comm_App_Frame::*dump)(std::ostream&) const) {
  std::ostringstream text;
  (frame.*dump)(text);
  return text.str();
}

Comm_App_Frame request() {
  Comm_App_Frame frame(7, 50, 99, ServicesId(5043, 1), ServicesId(5500, 2), 0);
  frame.set_proxy_service(20039, 3);
  frame.transaction_id_ = 70;
  frame.backfill_trans_id_ = 90;
  frame.process_handler_ = 5;
  return frame;
}

TEST(AppFrame, ConvertsItsHeadForTheWireAndBack) {
  Comm_App_Frame plain;
  plain.framehead_hton();
  EXPECT_EQ(head_bytes(plain), std::string("\0\0\0\x32\1\0\0\0", 8) + std::string(42, '\0'));

  Comm_App_Frame frame = request();
  frame.send_ip_ = 0x7F000001;
  const std::string in_host_order = head_bytes(frame);
  frame.framehead_hton();
  EXPECT_EQ(head_bytes(frame).substr(16, 6), std::string("\x13\xB3\0\0\0\1", 6));
  EXPECT_EQ(head_bytes(frame).substr(46), std::string("\x7F\0\0\1", 4));
  frame.framehead_ntoh();
  EXPECT_EQ(head_bytes(frame), in_host_order);
}

TEST(AppFrame, FillsItsHeadWithVersion1) {
  Comm_App_Frame frame = request();
  frame.fill_framehead(60, 0x02000001, 8, 9);
  EXPECT_EQ(text_of(frame, &Comm_App_Frame::dump_framehead_text),
            "Len:60 Framedesc:0x 16777217 Command:8 Uin:9 TransactionID:0 BackfillTransID:0 "
            "ProcessHandler:0 Sendip:0Rcvsvr:0|0 Sndsvr:0|0 Proxysvr:0|0");
  EXPECT_EQ(text_of(frame, &Comm_App_Frame::dump_option_names),
            "DESC_HIGH_PRIORITY DESC_V1_VERSION ");
}

TEST(AppFrame, AddressesAReply) {
  Comm_App_Frame reply(8);
  reply.fill_reply_framehead(request());
  EXPECT_EQ(text_of(reply, &Comm_App_Frame::dump_framehead_text),
            "Len:50 Framedesc:0x 16777216 Command:8 Uin:99 TransactionID:70 BackfillTransID:90 "
            "ProcessHandler:5 Sendip:0Rcvsvr:5043|1 Sndsvr:5500|2 Proxysvr:20039|3");
  reply.fill_reply_framehead_swap_trans(request());
  EXPECT_EQ(reply.transaction_id_, 90u);
  EXPECT_EQ(reply.backfill_trans_id_, 70u);
}

TEST(AppFrame, TakesPlainBytesUpToItsLimit) {
  const auto frame = Comm_App_Frame::create(70000);
  const std::vector<char> data(70000, 'x');
  EXPECT_EQ(frame->set_appdata(65470, data.data()), comm::kTooLong);
  EXPECT_EQ(frame->frame_len_, 50u);
  EXPECT_EQ(frame->set_appdata(65469, data.data()), 0);
  EXPECT_EQ(frame->frame_len_, 65519u);
}

TEST(AppFrame, PrintsItsData) {
  const auto frame = Comm_App_Frame::new_frame_with_data(2, "\x0A\xFF");
  EXPECT_EQ(text_of(*frame, &Comm_App_Frame::dump_appdata_text), " data:");
  frame->frame_len_ = 52;
  EXPECT_EQ(text_of(*frame->clone_frame(), &Comm_App_Frame::dump_appdata_text), " data:0AFF");
}

TEST(ServicesId, IsOrderedByTypeThenId) {
  EXPECT_LT(ServicesId(5, 0), ServicesId(5, 1));
  EXPECT_LT(ServicesId(5, 0xFFFFFFFF), ServicesId(6, 0));
  EXPECT_NE(ServicesId(5, 0), ServicesId(6, 0));
}

}  // namespace
