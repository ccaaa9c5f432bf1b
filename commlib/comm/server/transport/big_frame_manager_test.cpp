/*
 * Tests how messages are cut into pieces and joined again, without a bus or a second process.
 * cut() posts a message through sender_ into a sink that keeps the frames; the tests reorder,
 * alter or leave out frames; join() hands them to receiver_. Both managers live as long as a test,
 * so message numbers and unfinished messages carry over from one call to the next.
 */
#include "commlib/comm/server/transport/big_frame_manager.h"

#include <gtest/gtest.h>

#include <functional>

#include "commlib/comm/frame/frame_account.h"
#include "commlib/comm/protocol/framework_config.ksb.h"
#include "commlib/comm/protocol/route.ksb.h"
#include "commlib/comm/server/testing/frames.h"
#include "commlib/qollib/timer/timer_wheel.h"
#include "testing/hand_moved_clock.h"

namespace {

using namespace std::chrono_literals;
using Frames = std::vector<std::string>;

class BigFrames : public testing::Test {
 protected:
  BigFrames() {
    // Members are constructed before this body, so clock_ is already in place when the timer queue
    // is made.
    QOL_Timer_Queue::instance(std::make_unique<QOL_Timer_Wheel>(
        4, 1h, 100ms, QOL_Timer_Queue::TriggerMode::kMonotonic, true));
    // The fields get different values, so that a head with two of them mixed up compares unequal.
    head_.frame_desc_ |= Comm_App_Frame::DESC_HIGH_PRIORITY;
    head_.frame_uin_ = 9;
    head_.send_service_ = {1, 2};
    head_.recv_service_ = {3, 4};
    head_.proxy_service_ = {5, 6};
    head_.transaction_id_ = 11;
    head_.backfill_trans_id_ = 12;
    head_.process_handler_ = 13;
  }
  ~BigFrames() override { QOL_Timer_Queue::delete_instance(); }

  Frames cut(const std::string& data, MessageExtras extras = {}) {
    KeepingSink sink;
    EXPECT_EQ(sender_.post_buf_to_msgqueue(head_, bytes_of(data), sink, extras), 0);
    return sink.frames;
  }

  // Returns the messages that become whole.
  Frames join(Frames pieces) {
    Frames frames;
    for (auto& piece : pieces) {
      // This has no first value: the loop relies on proc_recv_frame() setting it for each piece,
      // refused ones too.
      Comm_App_Frame* whole;
      refused_ += receiver_.proc_recv_frame(frame_in(piece), &whole) == -1;
      if (whole) frames.push_back(make_frame(*whole, data_of(*whole)));
    }
    return frames;
  }

  size_t timers_fired_after(std::chrono::milliseconds time) {
    clock_.advance(time);
    return QOL_Timer_Queue::instance()->expire();
  }

  HandMovedClock clock_;
  Comm_App_Frame head_{7};
  Comm_Big_AppFrame_Mgr sender_, receiver_;
  // Grows with each join() of a test, so a test that wants a fresh count must reset it.
  int refused_ = 0;
};

TEST_F(BigFrames, ArriveAsTheyWereSent) {
  // A head has 50 bytes and the longest uncut frame 63962, which leaves 63912 for data. A piece
  // has two heads and so carries 63862. 10485710 bytes and a head are exactly 10 MiB: 164 full
  // pieces and one of 12342 bytes.
  const std::pair<size_t, size_t> kFramesByLength[] = {
      {0, 1}, {63912, 1}, {63913, 2}, {2 * 63862, 2}, {10485710, 165}};
  for (const auto& [length, frames] : kFramesByLength) {
    const std::string data = patterned(length);
    const Frames pieces = cut(data);
    EXPECT_EQ(pieces.size(), frames) << length;
    EXPECT_TRUE(join(pieces) == Frames{make_frame(head_, data)}) << length;
  }
}

TEST_F(BigFrames, AReceivedMessageOfMoreThan10MiBIsRefused) {
  Frames pieces = cut(patterned(10485710));
  // The last piece becomes an ordinary one, and a copy with the next index follows it. The message
  // is then as long as is allowed, so only the copy is refused.
  frame_in(pieces.back()).frame_command_ = frame_pieces::kPieceCommand;
  pieces.push_back(pieces.back());
  ++frame_in(pieces.back()).backfill_trans_id_;
  join(pieces);
  EXPECT_EQ(refused_, 1);
}

TEST_F(BigFrames, APieceHasItsOwnHeadAndThatOfTheMessage) {
  cut(patterned(70000));  // message 0
  const std::string data = patterned(63913);
  // The second piece carries the 51 bytes from 63862 on. Its inner head is in network order, while
  // the outer one is not converted.
  std::string inner = make_frame(head_, data.substr(63862));
  frame_in(inner).framehead_hton();
  Comm_App_Frame outer = head_;
  outer.frame_command_ = 300000003;
  outer.transaction_id_ = 1;     // message 1
  outer.backfill_trans_id_ = 1;  // its second piece

  // A message is always sent with version 1, and without the sender's address.
  head_.frame_desc_ = Comm_App_Frame::DESC_V2_VERSION | Comm_App_Frame::DESC_HIGH_PRIORITY;
  head_.send_ip_ = 99;
  Frames pieces = cut(data);
  EXPECT_EQ(pieces.at(0).size(), 63962u);
  EXPECT_EQ(frame_in(pieces[0]).frame_command_, 300000001u);
  EXPECT_EQ(pieces.at(1), make_frame(outer, inner));
}

TEST_F(BigFrames, MessagesMayBeInterleaved) {
  const Frames a = cut(std::string(70000, 'a')), b = cut(std::string(70000, 'b'));
  Frames relayed = a;
  // Only the sender in the outer head changes; the message number stays that of a. The receiver
  // must keep the two apart by the sender, and the joined message shows the sender of the outer
  // head.
  for (auto& piece : relayed) frame_in(piece).send_service_ = {8, 8};
  Frames whole = join({a[0], b[0], relayed[0], b[1], relayed[1], a[1]});
  ASSERT_EQ(whole.size(), 3u);
  EXPECT_EQ(whole[0].back(), 'b');
  EXPECT_EQ(frame_in(whole[1]).send_service_, ServicesId(8, 8));
  EXPECT_TRUE(whole[2] == make_frame(head_, std::string(70000, 'a')));
  // A finished message must leave no timer behind.
  EXPECT_EQ(QOL_Timer_Queue::instance()->size(), 0u);
}

TEST_F(BigFrames, ABadPieceSpoilsItsMessage) {
  // Sets the length in both heads, so that they agree and only the length itself can be at fault.
  // Below 100 bytes there is no complete inner head to change.
  const auto resized = [](std::string piece, uint32_t length) {
    piece.resize(length);
    frame_in(piece).frame_len_ = length;
    if (length >= 100) (&frame_in(piece))[1].frame_len_ = ksb::big_endian(length - 50);
    return piece;
  };
  const std::pair<const char*, std::function<std::string(Frames)>> kSecondPieces[] = {
      {"the third", [](Frames f) { return f[2]; }},
      {"no inner head", [&](Frames f) { return resized(f[1], 50); }},
      {"no data", [&](Frames f) { return resized(f[1], 100); }},
      {"too long", [&](Frames f) { return resized(f[1], 65537); }},
      {"a wrong inner length", [](Frames f) { return f[1].replace(50, 4, "\0\0\xFF\xFF", 4); }},
  };
  for (const auto& [fault, make] : kSecondPieces) {
    const Frames good = cut(patterned(150000));
    refused_ = 0;
    EXPECT_EQ(join({good[0], make(good), good[1], good[2]}).size(), 0u) << fault;
    // The bad piece is refused, and so are the two good ones behind it, since their message is
    // gone by then.
    EXPECT_EQ(refused_, 3) << fault;
  }
  const Frames good = cut(patterned(150000));
  // The bounds themselves are valid: 101 bytes hold two heads and one byte of data, and 65536 is
  // the longest piece.
  EXPECT_EQ(join({resized(good[0], 101), resized(good[1], 65536), good[2]}).size(), 1u);
}

TEST_F(BigFrames, AFirstPieceBeginsItsMessageAnew) {
  Comm_Big_AppFrame_Mgr killed;  // the next sender numbers its messages from 0, too
  KeepingSink half;
  half.room = 2;
  killed.post_buf_to_msgqueue(head_, bytes_of(patterned(150000)), half);
  EXPECT_EQ(join(half.frames).size(), 0u);
  // This message has the same sender and number as the half one, of which pieces 0 and 1 have
  // arrived. Its first piece must replace them, although piece 2 is due.
  EXPECT_EQ(join(cut(patterned(140000))).size(), 1u);
}

TEST_F(BigFrames, AnUnfinishedMessageIsDroppedAfterTenSeconds) {
  const Frames pieces = cut(patterned(150000));
  join({pieces[0]});
  EXPECT_EQ(timers_fired_after(9900ms), 0u);
  // The ten seconds count from the first piece: this one, after 9.9 seconds, does not start them
  // anew.
  join({pieces[1]});
  EXPECT_EQ(timers_fired_after(100ms), 1u);
  EXPECT_EQ(receiver_.unfinished_messages(), 0u);
  EXPECT_EQ(join({pieces[2]}).size(), 0u);
}

TEST_F(BigFrames, AManagerTakesItsTimersWithIt) {
  std::string piece = cut(patterned(70000))[0];
  Comm_App_Frame* whole;
  // The temporary manager dies at the end of this statement with a message unfinished. A timer
  // left behind would outlive the object it belongs to.
  Comm_Big_AppFrame_Mgr().proc_recv_frame(frame_in(piece), &whole);
  EXPECT_EQ(timers_fired_after(10s), 0u);
}

TEST_F(BigFrames, CarryTheAccountBehindTheirData) {
  AccountRecord account, arrived;
  account.construct();
  account.role_id_ = 77;
  head_.frame_desc_ |= Comm_App_Frame::kAccountTail;
  const std::string data = patterned(100000);
  std::string whole = join(cut(data, {.account = &account})).at(0);
  EXPECT_EQ(CommFrameAcountParser::unpack_account_from_frame(&frame_in(whole), &arrived), 0);
  EXPECT_EQ(arrived.role_id_, 77u);
  // The data must come out alone, without the record behind it.
  EXPECT_TRUE(data_of(frame_in(whole)) == data);
}

TEST_F(BigFrames, SayWhyTheyWereNotSent) {
  KeepingSink sink;
  const auto post = [&](size_t length, size_t key_values) {
    // Key and value together have `key_values` characters: 200 pass and 201 are refused, whether
    // the message is cut or not.
    const std::map<std::string, std::string> map{{"k", std::string(key_values - 1, 'v')}};
    return sender_.post_buf_to_msgqueue(head_, bytes_of(std::string(length, 'x')), sink,
                                        {.key_values = &map});
  };
  EXPECT_EQ(post(10485711, 1), -1);
  EXPECT_EQ(post(10, 201), -1);
  EXPECT_EQ(post(70000, 201), -1);
  // A message refused for its size must not leave a first piece in the sink.
  EXPECT_EQ(sink.frames.size(), 0u);
  sink.room = 2;
  EXPECT_EQ(post(10, 200), 0);
  EXPECT_EQ(post(70000, 200), comm::kSendPipeFull);
}

TEST_F(BigFrames, PostRecordsAndKnowTheReceiversVersion) {
  CommonInfo config;
  config.construct();
  config.recvsvr_proto_version_cnt_ = 2;
  for (uint32_t i = 0; i < 2; ++i) {
    // Type 3 is listed twice, with versions 1 and 2, and the first entry counts. A type that is
    // not listed gives 0.
    config.recvsvr_proto_version_list_[i].svr_type_ = 3;
    config.recvsvr_proto_version_list_[i].proto_version_ = i + 1;
  }
  sender_.set_proto_versions(config);
  EXPECT_EQ(sender_.get_recv_proto_version({3, 4}), 1u);
  EXPECT_EQ(sender_.get_recv_proto_version({4, 3}), 0u);

  KeepingSink sink;
  FrameRouteInfo record;
  record.construct();
  EXPECT_EQ(sender_.post_msg_to_msgqueue(head_, record, sink), 0);
  record.recver_count_ = 101;
  EXPECT_LT(sender_.post_msg_to_msgqueue(head_, record, sink), 0);
  // The record with 101 receivers has sent nothing, and the empty one packs to 12 zero bytes.
  EXPECT_EQ(sink.frames, Frames{make_frame(head_, std::string(12, '\0'))});
}

}  // namespace
