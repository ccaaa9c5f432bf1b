/*
 * Drives a real client against a loopback server whose side the test plays by hand. The fixture
 * aims the client at a listener, a test accepts the connection as `peer_`, and prepared bytes are
 * sent to the client while it reads. Replies are built by the same piece manager that the
 * transport uses, so a long one arrives as several frames. Where a call could block both sides,
 * one of them runs on a second thread, and the future or thread is joined before the data that it
 * uses go away.
 */
#include "commlib/comm/server/transport/send_recv_package.h"

#include <google/protobuf/wrappers.pb.h>
#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "commlib/comm/server/testing/frames.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "testing/log_lines.h"
#include "testing/network/loopback_tcp.h"

namespace {

using namespace std::chrono_literals;
using google::protobuf::BytesValue;

constexpr ServicesId kServer(1, 1), kClient(6, 7);
constexpr uint32_t kRequest = 10, kReply = 11;
// `kLong` is an upper bound for waits that should end by themselves, so it costs no time when a
// test passes. `kShort` is for waits that are meant to run out.
constexpr QOL_Time_Value kLong(20), kShort(50ms);

BytesValue message_of(const std::string& text) {
  BytesValue message;
  message.set_value(text);
  return message;
}

// The bytes that a server sends for a reply: one frame, or its pieces.
std::string on_the_wire(const std::string& data, uint32_t command = kReply,
                        ServicesId receiver = kClient) {
  // The manager leaves the frames in the sink with their heads in host order. Each head is
  // converted in place before its frame is appended, as the client expects network order.
  KeepingSink sink;
  Comm_Big_AppFrame_Mgr().post_buf_to_msgqueue({command, 50, 0, kServer, receiver, 0},
                                               bytes_of(data), sink);
  std::string bytes;
  for (auto& frame : sink.frames) {
    frame_in(frame).framehead_hton();
    bytes += frame;
  }
  return bytes;
}

// The serialized message is a little longer than its text: "x" becomes three bytes (tag, length,
// text), and so a frame of 53 bytes with the head of 50.
std::string reply_of(const std::string& text) {
  return on_the_wire(message_of(text).SerializeAsString());
}

// Reads the next frame that the client sends. Its head is in host order, or all zeros if none
// comes.
std::string read_frame(LoopbackSocket& peer) {
  std::string frame(50, '\0');
  if (peer.recv_n(frame.data(), 50) != 50) return frame;
  // The length can be read only after the conversion. It counts the head too, so what is left to
  // read is the length minus 50.
  frame_in(frame).framehead_ntoh();
  frame.resize(frame_in(frame).frame_len_);
  peer.recv_n(frame.data() + 50, frame.size() - 50);
  return frame;
}

class BlockingClient : public testing::Test {
 protected:
  BlockingClient() { aim_at(listener_); }

  // This is a function of its own because ASSERT_EQ returns from the function it stands in, which
  // a constructor doesn't allow.
  void aim_at(const LoopbackAddress& server, size_t frame_size = 65536,
              size_t big_frame_size = 200000, ServicesId own = kClient) {
    ASSERT_EQ(client_.set_svcinfo(server.address().ip_text().c_str(), server.address().port(),
                                  kServer, own, {}, frame_size, big_frame_size),
              0);
  }

  void connect() {
    // One thread can do both steps: the system completes the connection for the listening socket
    // before accept() is called.
    ASSERT_EQ(client_.connect_server(), 0);
    peer_ = listener_.accept();
  }

  // Sends the bytes from another thread, so that the client can read meanwhile. The destructor of
  // the result waits for that thread.
  [[nodiscard]] std::future<void> serve(std::string bytes, bool then_close = false) {
    // The lambda has its own copy of the bytes but uses the fixture's `peer_`. So `peer_` must not
    // be replaced until the future has been waited for.
    return std::async(std::launch::async, [=, this] {
      peer_.send_n(bytes.data(), bytes.size());
      if (then_close) peer_.close();
    });
  }

  LoopbackListener listener_;
  LoopbackSocket peer_;
  Plov_SendRecv_Package client_;
  BytesValue reply_;
};

TEST_F(BlockingClient, SendsARequestInPiecesAndDecodesAReplyOfAMegabyte) {
  aim_at(listener_, 200000, 10485760);
  const std::string question = patterned(150000), answer = patterned(1 << 20);
  auto pieces = std::async(std::launch::async, [&] {
    peer_ = listener_.accept();
    Comm_Big_AppFrame_Mgr manager;
    Comm_App_Frame* whole = nullptr;
    int count = 0;
    // The count goes up after the last piece too, before `whole` is looked at, so it is the number
    // of all pieces.
    for (std::string piece; !whole; ++count) {
      piece = read_frame(peer_);
      EXPECT_EQ(manager.proc_recv_frame(frame_in(piece), &whole), 0);
    }
    EXPECT_EQ(whole->frame_command_, kRequest);
    EXPECT_TRUE(data_of(*whole) == message_of(question).SerializeAsString());
    serve(reply_of(answer)).wait();
    return count;
  });
  // No connect() comes before this: the request itself opens the connection that the other thread
  // accepts.
  EXPECT_EQ(client_.send_svc_package(9, kRequest, message_of(question), kLong), 0);
  EXPECT_EQ(client_.receive_svc_package(kReply, reply_, false, kLong), 0);
  EXPECT_TRUE(reply_.value() == answer);
  EXPECT_EQ(pieces.get(), 3);
}

TEST_F(BlockingClient, AddressesAndNumbersItsRequestsAcrossConnections) {
  // The transaction ids go on from 2 to 4 although the connection is closed in between, and the
  // second send_buf() connects again by itself.
  for (const uint32_t transaction : {2, 4}) {
    EXPECT_EQ(client_.send_buf(bytes_of("hello"), 9, kRequest, kLong, 13, 12, 0x2000001), 0);
    peer_ = listener_.accept();
    Comm_App_Frame head(kRequest, 50, 9, kClient, kServer, 0x2000001);
    head.transaction_id_ = transaction;
    head.backfill_trans_id_ = 12;
    head.process_handler_ = 13;
    EXPECT_EQ(read_frame(peer_), make_frame(head, "hello"));
    client_.close_socket();
  }
}

TEST_F(BlockingClient, TellsWhatTheServerDidWrong) {
  const auto with_length = [](const char* length) {
    // The count of 4 is needed because the lengths contain zero bytes, at which a plain C string
    // would end. The two used below are 49, one less than a head, and 65537, one more than the
    // frame size.
    return reply_of("x").replace(0, 4, length, 4);
  };
  // The order matters in one place: the whole reply of 70000 bytes follows a connection that broke
  // off between pieces, and shows that the piece kept from there is dropped. The 200000 bytes are
  // too long because tag and length make them 200004, above the limit of 200000.
  const struct {
    const char* behaviour;
    std::string bytes;
    bool closes;
    int32_t result;
    bool stays_connected = false;
  } kCases[] = {
      {"closes", "", true, comm::kPeerClosed},
      {"closes within a head", reply_of("x").substr(0, 20), true, comm::kPeerClosed},
      {"closes within the data", reply_of("hello").substr(0, 52), true, comm::kPeerClosed},
      {"closes between pieces", reply_of(patterned(70000)).substr(0, 63962), true,
       comm::kPeerClosed},
      {"is right, after the half reply above", reply_of(patterned(70000)), false, 0, true},
      {"a length below a head's", with_length("\0\0\0\x31"), false, comm::kReceiveFailed},
      {"a length above the capacity", with_length("\0\1\0\1"), false, comm::kReceiveFailed},
      {"pieces above the capacity", reply_of(patterned(200000)), false, comm::kReceiveFailed},
      {"a piece without data", on_the_wire(std::string(50, 'x'), 300000003), false,
       comm::kReceiveFailed},
      {"another receiver", on_the_wire("", kReply, {6, 8}), false, comm::kReceiveFailed},
      {"another command", on_the_wire("", kReply + 1), false, comm::kUnexpectedCommand},
      {"another command, in pieces", on_the_wire(patterned(70000), kReply + 1), false,
       comm::kUnexpectedCommand},
      {"no data", on_the_wire(""), false, 0, true},
      {"data that are no record", on_the_wire("\xFF"), false, -2, true},
  };
  for (const auto& c : kCases) {
    connect();
    // The future is destroyed at the end of the round, so the sending thread has finished before
    // the next connect() replaces `peer_`.
    const auto server = serve(c.bytes, c.closes);
    EXPECT_EQ(client_.receive_svc_package(kReply, reply_, false, kLong), c.result) << c.behaviour;
    EXPECT_EQ(client_.is_connected(), c.stays_connected) << c.behaviour;
    if (c.stays_connected) client_.close_socket();
  }
}

// Both replies come over one connection. The first is joined completely and only then fails to
// decode, so its pieces must be gone when those of the second arrive.
TEST_F(BlockingClient, ABigReplyThatFailsToDecodeIsNotTheBeginningOfTheNext) {
  connect();
  const auto server = serve(on_the_wire(std::string(70000, '\xFF')) + reply_of(patterned(70000)));
  EXPECT_EQ(client_.receive_svc_package(kReply, reply_, false, kLong), -2);
  EXPECT_EQ(client_.receive_svc_package(kReply, reply_, false, kLong), 0);
  EXPECT_TRUE(reply_.value() == patterned(70000));
}

TEST_F(BlockingClient, WaitsNoLongerThanItsTimeOut) {
  connect();
  EXPECT_EQ(client_.receive_svc_package(kReply, reply_, false, kShort), comm::kReceiveFailed)
      << "silence";

  connect();
  // Doubling a frame of 50 bytes ten times gives 51200 bytes, or 1024 unwanted replies for one
  // send. The time-out must hold for the whole call, not start again with each of them.
  std::string others = on_the_wire("", kReply + 1);
  while (others.size() < 50000) others += others;
  // This loop ends when the client closes the connection after its time-out, which makes send_n()
  // fail. Without that, the join at the end of the test would hang.
  std::jthread flood([&] {
    while (peer_.send_n(others.data(), others.size()) > 0) continue;
  });
  EXPECT_EQ(client_.receive_svc_package(kReply, reply_, true, kShort), comm::kReceiveFailed)
      << "endless others";

  // connect() would assign `peer_` while the flooding thread may still use it, so this connection
  // is not accepted. As nobody reads from it, 64 MiB fill the buffers and the sending has to wait.
  ASSERT_EQ(client_.connect_server(), 0);
  EXPECT_EQ(client_.send_raw_buf(bytes_of(std::string(64 << 20, 'x')), kShort), comm::kSendFailed)
      << "unread";

  const SilentAddress silent;
  aim_at(silent);
  EXPECT_EQ(client_.connect_server(kShort), comm::kConnectFailed);
}

// The numbers are those of error_number.h.
TEST_F(BlockingClient, LogsInWordsWhyAConnectionEnded) {
  const LogLines log;
  connect();
  client_.recv_frame(kShort);
  EXPECT_NE(log.text().find("error[10060|Connection timed out]"), std::string::npos);
  connect();
  peer_.close();
  client_.recv_frame(kLong);
  EXPECT_NE(log.text().find("error[10054|Connection reset by peer]"), std::string::npos);
}

TEST_F(BlockingClient, GivesUpWhenItIsToldTo) {
  std::atomic<bool> give_up = false;
  connect();
  auto result = std::async(std::launch::async, [&] {
    // The scope is set up on the thread that waits. The 20 ms below show that recv_frame(), which
    // has no time-out here, is really waiting before the flag is set.
    const QOL_OS::InterruptibleScope scope(give_up);
    return client_.recv_frame();
  });
  EXPECT_EQ(result.wait_for(20ms), std::future_status::timeout);
  give_up = true;
  EXPECT_EQ(result.get(), comm::kReceiveFailed);
}

TEST_F(BlockingClient, LearnsItsIdFromTheFirstReplyAndSkipsOtherCommands) {
  // The id 0xFFFFFFFF is `kUnknownId`. The first frame is addressed to id 7, which the client
  // takes as its own, so the last frame, for id 8, is refused.
  aim_at(listener_, 65536, 200000, {6, 0xFFFFFFFF});
  connect();
  serve(on_the_wire("", kReply + 1) + on_the_wire(patterned(70000), kReply + 1) +
        reply_of("hello") + on_the_wire("", kReply, {6, 8}))
      .wait();
  EXPECT_EQ(client_.receive_svc_package(kReply, reply_, true, kLong), 0);
  EXPECT_EQ(reply_.value(), "hello");
  EXPECT_EQ(client_.receive_svc_package(kReply, reply_, true, kLong), comm::kReceiveFailed);
}

TEST_F(BlockingClient, HandsOutPlainData) {
  connect();
  serve(on_the_wire("", 5) + on_the_wire("", 5) + on_the_wire("toolong") + on_the_wire("fits"))
      .wait();
  uint32_t command = 0;
  EXPECT_EQ(client_.recv_frame_cmd(&command, kLong), 0);
  EXPECT_EQ(command, 5u);
  char buffer[6];
  size_t length = sizeof(buffer);
  // The first call above has used up one frame with command 5. The second such frame is refused,
  // then "toolong" with 7 bytes for a buffer of 6, and then "fits" is copied. The unary plus
  // yields plain integers, as the braced list needs one type for all its elements.
  for (const int32_t result : {+comm::kUnexpectedCommand, +comm::kReceiveFailed, 0}) {
    EXPECT_EQ(client_.recv_frame_to_buf(kReply, buffer, &length, kLong), result);
  }
  EXPECT_EQ(std::string(buffer, length), "fits");
}

TEST_F(BlockingClient, RefusesWhatCannotBeSent) {
  connect();
  // A frame of 65536 bytes has room for 65486 bytes after its head, so 65487 is one too many. The
  // raw data give the client's own code, and the message gives the pack result.
  EXPECT_EQ(client_.send_buf(bytes_of(patterned(65487)), 0, kRequest), comm::kTooLong);
  EXPECT_EQ(client_.send_svc_package(0, kRequest, message_of(patterned(65487))), -2);
  EXPECT_TRUE(client_.is_connected());

  const LoopbackAddress nobody;
  aim_at(nobody);
  EXPECT_EQ(client_.send_buf({}, 0, kRequest), comm::kConnectFailed);
  EXPECT_EQ(client_.set_svcinfo("a.name", 1, kServer, kClient, {}, 0, 0), comm::kNoIpv4Address);
}

}  // namespace
