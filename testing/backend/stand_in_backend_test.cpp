// The stand-in backend against a plain socket. As long as these tests pass, a test of the library
// that uses the stand-in and fails has found a fault of the library.
#include "testing/backend/stand_in_backend.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "commlib/qollib/net/tcp_connector.h"

namespace {

// A client that connects while it is constructed, so that Peer(backend).connected tells whether
// the backend can be reached at this moment.
class Peer {
 public:
  explicit Peer(const StandInBackend& backend) {
    connected = QOL_Tcp_Connector().connect(&socket_, backend.address(), false) == 0;
  }
  void send(const std::string& bytes) { socket_.send_n(bytes.data(), bytes.size()); }

  // Returns `length` bytes, or fewer if the connection ends or the time is over before they have
  // come.
  std::string receive(size_t length, int seconds = 10) {
    std::string bytes(length, 0);
    size_t count = 0;
    QOL_Time_Value timeout(seconds);
    while (count < length) {
      const ssize_t got = socket_.recv(bytes.data() + count, length - count, &timeout);
      // The end of the connection, an error and a timeout all lead here, so an empty result alone
      // doesn't tell them apart.
      if (got <= 0) break;
      count += static_cast<size_t>(got);
    }
    bytes.resize(count);
    return bytes;
  }

  bool connected;

 private:
  LoopbackSocket socket_;
};

TEST(StandInBackend, AnswersByScript) {
  StandInBackend backend(0);
  backend.answer(
      1, [](const WireMessage& asked) { return asked.reply(2, "re: " + asked.body).encode(); });
  const WireMessage asked = {.command = 1, .transaction_id = 5, .body = "hello"};
  const std::string reply = asked.reply(2, "re: hello").encode();

  Peer peer(backend);
  // Held before anything is sent, or the answer could reach the peer ahead of the unasked bytes.
  backend.hold_answers(true);
  // Two frames in one write show that the backend splits them. Command 3 has no answer, so it is
  // kept but adds nothing to the replies.
  peer.send(asked.encode() + WireMessage{.command = 3}.encode());
  // The second message is kept only after the first one's answer has been put aside, so from here
  // on there is an answer to hold back.
  EXPECT_EQ(backend.wait_for_messages(2).at(0).body, "hello");
  backend.send("unasked");
  EXPECT_EQ(peer.receive(7), "unasked") << "the answer is held back";
  backend.hold_answers(false);
  EXPECT_EQ(peer.receive(reply.size()), reply);
  EXPECT_EQ(WireMessage::decode(reply).backfill_transaction_id, 5u);
  EXPECT_TRUE(backend.faults().empty());
}

TEST(StandInBackend, NamesTheReasonIfAnAnswerThrows) {
  StandInBackend backend(0);
  backend.answer(1, [](const WireMessage&) -> std::string { throw std::out_of_range("no body"); });
  Peer peer(backend);
  peer.send(WireMessage{.command = 1}.encode());
  EXPECT_EQ(peer.receive(1), "") << "the connection ends";
  // The fault is recorded before the connection is closed, so it is there once the peer has seen
  // the end.
  EXPECT_EQ(backend.faults(), std::vector<std::string>{"no body"});
  // A new connection shows that the exception hasn't stopped the backend's thread.
  EXPECT_TRUE(Peer(backend).connected);
}

TEST(StandInBackend, AnswersAlsoWhatItDoesNotKeep) {
  StandInBackend backend(0);
  backend.keep_no_messages();
  backend.answer(1, [](const WireMessage&) { return std::string("heard"); });
  Peer peer(backend);
  peer.send(WireMessage{.command = 1}.encode());
  EXPECT_EQ(peer.receive(5), "heard");
  // A count of 0 returns at once. The reply has already come, so the message would be in the list
  // if it had been kept.
  EXPECT_TRUE(backend.wait_for_messages(0).empty());
}

TEST(StandInBackend, GoesAndComesBack) {
  StandInBackend backend(0);
  Peer peer(backend);
  // A peer can be connected before the backend has accepted it. Without this wait,
  // close_connections() might find no connection to end.
  EXPECT_EQ(backend.wait_for_connections(1), 1u);
  backend.close_connections();
  EXPECT_EQ(peer.receive(1), "");
  EXPECT_TRUE(Peer(backend).connected);
  backend.stop();
  // No wait is needed here, since stop() returns only after the listener is closed; start()
  // likewise returns once it is open.
  EXPECT_FALSE(Peer(backend).connected);
  backend.start();
  EXPECT_TRUE(Peer(backend).connected);
}

TEST(StandInBackend, NamesThePortThatAnotherProgramHas) {
  LoopbackSocket other;
  QOL_Sockaddr_In address;
  // Port 0 lets the system choose a free port, which getsockname() then reports. INADDR_ANY takes
  // that port on all local addresses, so it also collides with the backend's own.
  address.set(INADDR_ANY, 0);
  ASSERT_EQ(other.open(&address, AF_INET, 0, false), 0);
  ASSERT_EQ(other.getsockname(&address), 0);
  std::string reason;
  try {
    StandInBackend backend(address.port());
  } catch (const std::exception& error) {
    reason = error.what();
  }
  EXPECT_EQ(reason,
            "cannot open port " + std::to_string(address.port()) + ": Address already in use");
}

TEST(StandInBackend, ReadsStrictly) {
  // The player is needed for the first case: without one, no account and no account length stand
  // at the end.
  const std::string good = WireMessage{.body = "hello", .player = WirePlayer{}}.encode();
  std::string long_account = good, long_frame = good, wrong_length = good;
  long_account.back() = 127;  // the account's length stands at the end
  // This is the highest byte of the length, so the frame claims over two thousand million bytes,
  // far above the limit of 65536.
  long_frame[0] = 127;        // the light frame's length, at the beginning
  // The light head fills bytes 0 to 49, so this length stands in bytes 50 to 53.
  wrong_length[53] = 127;     // the last byte of the app frame's length, behind the light head
  const std::pair<std::string, std::string> kCases[] = {
      {long_account, "the account is longer than the frame"},
      {long_frame, "the frame is too long"},
      {wrong_length, "the app frame's length is wrong"},
  };
  for (const auto& [bytes, fault] : kCases) {
    // Each case has a backend of its own, so faults() holds just the one fault.
    StandInBackend backend(0);
    Peer peer(backend);
    peer.send(bytes);
    EXPECT_EQ(peer.receive(1), "") << "the connection ends";
    EXPECT_EQ(backend.faults(), std::vector<std::string>{fault});
  }
}

}  // namespace
