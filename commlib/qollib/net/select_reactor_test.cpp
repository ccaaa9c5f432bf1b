/*
 * Runs a reactor on real loopback connections and compares the calls that its handlers noted with
 * the expected ones. Recorder writes down each call as a string and returns what the test has set,
 * so that a test can also play a handler that ignores errors or doesn't leave. The fixture
 * connects a Recorder, hands the other end to the test and passes through handle_events a limited
 * number of times. The last tests cover the time-out, interrupts from another thread and the
 * reactor of the process.
 */
#include "commlib/qollib/net/select_reactor.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "commlib/qollib/net/tcp_connector.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_error.h"
#include "commlib/qollib/os/time/clock.h"
#include "testing/log_lines.h"
#include "testing/network/loopback_tcp.h"
#include "testing/process/held_descriptors.h"

namespace {

// Notes which functions the reactor calls, and returns what the test wants.
class Recorder : public QOL_Event_Handler {
 public:
  explicit Recorder(QOL_Reactor* reactor) : QOL_Event_Handler(reactor) {}

  int get_handle() override { return socket.get_handle(); }
  int handle_input() override {
    char bytes[16];
    const ssize_t count = socket.recv(bytes, sizeof(bytes));
    note(count > 0    ? "in " + std::string(bytes, static_cast<size_t>(count))
         : count == 0 ? "in end"
                      : "in error " + std::to_string(errno));
    // Runs in the middle of the reactor's pass, so a test can remove other handlers while their
    // sockets are still due.
    if (on_input) on_input();
    return count > 0 || ignores_errors ? 0 : -1;
  }
  int handle_output() override {
    note("out");
    return output_result;
  }
  int handle_exception() override {
    note("exception");
    return 0;
  }
  int handle_close() override {
    note("close");
    // Without the call of the base class, the entry stays in the reactor's table.
    return stays ? 0 : QOL_Event_Handler::handle_close();
  }

  void connect_to(const QOL_Sockaddr_In& remote) {
    QOL_Tcp_Connector().connect(&socket, remote, true);
    ASSERT_EQ(reactor()->register_handler(this, CONNECT_MASK), 0);
  }

  LoopbackSocket socket;
  std::vector<std::string> calls;
  std::function<void()> on_input;
  int output_result = 0;
  bool ignores_errors = false;
  bool stays = false;  // breaks the rule that handle_close() removes the handler

 private:
  void note(std::string call) { calls.push_back(std::move(call)); }
};

using Calls = std::vector<std::string>;

// These tests run with thousands of open descriptors, as a large game server does.
class SelectReactor : public testing::Test {
 protected:
  // Calls handle_events() until no socket is ready, but at most `passes` times.
  void run(int passes = 5) {
    // Starts at 1 so that the first pass takes place; from then on handle_events() sets it. A pass
    // that finds nothing within 50 ms ends the loop.
    int ready_count = 1;
    while (passes-- > 0 && ready_count > 0) {
      QOL_Time_Value timeout(0, 50000);
      reactor_.handle_events(&timeout, &ready_count);
    }
  }

  // Connects the handler, lets it wait for `mask`, and returns the other end of the connection.
  LoopbackSocket connect(Recorder* handler, uint32_t mask) {
    handler->connect_to(server_.address());
    LoopbackSocket peer = server_.accept();
    // No pass has run yet, so the connect is not reported and "out" doesn't get into the calls.
    // With CONNECT_MASK still set, the reactor would take any readiness for the outcome of the
    // connect.
    reactor_.cancel_wakeup(handler, QOL_Event_Handler::CONNECT_MASK);
    reactor_.schedule_wakeup(handler, mask);
    return peer;
  }

  // Stands first because members are constructed in this order: the descriptors are already held
  // when the reactor and the server open theirs.
  HeldDescriptors held_{2000};
  QOL_Select_Reactor reactor_;
  LoopbackListener server_;
};

TEST_F(SelectReactor, ReportsTheOutcomeOfAConnectOnce) {
  LoopbackAddress refusing;
  SilentAddress silent;
  Recorder refused(&reactor_), careless(&reactor_), unanswered(&reactor_);
  Recorder connected(&reactor_), unwanted(&reactor_);
  // It returns 0 in spite of the error, so it stays registered. A second report would show up as a
  // second entry in its calls.
  careless.ignores_errors = true;
  refused.connect_to(refusing.address());
  careless.connect_to(refusing.address());
  unanswered.connect_to(silent.address());
  connected.connect_to(server_.address());
  unwanted.connect_to(server_.address());
  unwanted.output_result = -1;
  run();
  const std::string failure = "in error " + std::to_string(QOL_OS::kConnectionRefused);
  EXPECT_EQ(refused.calls, (Calls{failure, "close"}));
  EXPECT_EQ(careless.calls, Calls{failure});
  EXPECT_EQ(unanswered.calls, Calls{});
  EXPECT_EQ(connected.calls, Calls{"out"});
  EXPECT_EQ(unwanted.calls, (Calls{"out", "close"}));
  // Of the five handlers, refused and unwanted returned -1 and were closed, which leaves three.
  EXPECT_EQ(reactor_.size(), 3u) << "careless, unanswered and connected";
}

TEST_F(SelectReactor, CallsAHandlerForWhatItWaitsFor) {
  const struct {
    uint32_t mask;
    Calls calls;
  } cases[] = {
      {0, {}},
      {QOL_Event_Handler::READ_MASK, {"in hello"}},
      {QOL_Event_Handler::WRITE_MASK, {"out"}},
      {QOL_Event_Handler::READ_MASK | QOL_Event_Handler::WRITE_MASK, {"in hello", "out"}},
      {QOL_Event_Handler::EXCEPT_MASK, {"exception"}},
  };
  for (const auto& c : cases) {
    Recorder handler(&reactor_);
    LoopbackSocket peer = connect(&handler, c.mask);
    peer.send("hello", 5);
    // The urgent byte makes the socket exceptional and stays out of the normal stream, so that
    // recv() gives "hello" without it. Each row thus meets the same three kinds of readiness, and
    // only the mask decides which functions are called.
    peer.send("!", 1, MSG_OOB);
    // Just one pass, since the socket stays writable and a second one would note "out" again.
    run(1);
    EXPECT_EQ(handler.calls, c.calls) << c.mask;
    // The reactor keeps a plain pointer, so the handler must be removed before it goes out of
    // scope at the end of the round.
    EXPECT_EQ(reactor_.remove_handler(&handler, false), 0);
    EXPECT_EQ(handler.event_mask(), 0u);
  }
}

TEST_F(SelectReactor, ClosesAHandlerWhosePeerResets) {
  Recorder lost(&reactor_), other(&reactor_);
  LoopbackSocket lost_peer = connect(&lost, QOL_Event_Handler::READ_MASK);
  LoopbackSocket other_peer = connect(&other, QOL_Event_Handler::READ_MASK);
  // The handler waits only for READ_MASK, so it learns of the reset through handle_input, where
  // recv() fails.
  lost_peer.reset();
  other_peer.send("a", 1);
  run();
  EXPECT_EQ(lost.calls, (Calls{"in error " + std::to_string(QOL_OS::kConnectionReset), "close"}));
  EXPECT_EQ(other.calls, Calls{"in a"});
}

TEST_F(SelectReactor, RegistersASocketOnce) {
  Recorder handler(&reactor_);
  // Although true is passed, handle_close() isn't called for a handler that is not registered: the
  // calls at the end hold a single "close".
  EXPECT_EQ(reactor_.remove_handler(&handler, true), -1);
  EXPECT_EQ(reactor_.schedule_wakeup(&handler, QOL_Event_Handler::READ_MASK), -1);
  LoopbackSocket peer = connect(&handler, QOL_Event_Handler::READ_MASK);
  EXPECT_EQ(reactor_.register_handler(&handler, QOL_Event_Handler::READ_MASK), -1);
  // The entry is erased before handle_close() is called. So the removal that the base class tries
  // from there finds nothing and just returns -1.
  EXPECT_EQ(reactor_.remove_handler(&handler, true), 0);
  EXPECT_EQ(handler.calls, Calls{"close"});
}

TEST_F(SelectReactor, ARemovedHandlerCannotRemoveAnotherOneWithItsNumber) {
  Recorder old(&reactor_), current(&reactor_);
  LoopbackSocket peer = connect(&current, QOL_Event_Handler::READ_MASK);
  // Now both handlers give the same number, and only the comparison of the pointers in
  // is_registered() tells them apart.
  old.socket.set_handle(current.get_handle());
  EXPECT_EQ(reactor_.remove_handler(&old, false), -1);
  EXPECT_EQ(reactor_.schedule_wakeup(&old, QOL_Event_Handler::WRITE_MASK), -1);
  // Gives up the borrowed number, so that only current still refers to that socket.
  old.socket.set_handle(-1);
  peer.send("a", 1);
  run();
  EXPECT_EQ(current.calls, Calls{"in a"});
}

TEST_F(SelectReactor, NeverCallsAHandlerThatAnotherHandlerRemoved) {
  Recorder first(&reactor_), second(&reactor_);
  LoopbackSocket first_peer = connect(&first, QOL_Event_Handler::READ_MASK);
  LoopbackSocket second_peer = connect(&second, QOL_Event_Handler::READ_MASK);
  // The handler that is called first removes the other one, and a new socket gets the number of the
  // closed socket.
  Recorder newcomer(&reactor_);
  // The removal comes before the close, since the table is searched by socket number. The system
  // hands out the lowest free number, so the newcomer gets the one just released.
  const auto replace = [&](Recorder* other) {
    reactor_.remove_handler(other, false);
    other->socket.close();
    newcomer.connect_to(server_.address());
  };
  first.on_input = [&] { replace(&second); };
  second.on_input = [&] { replace(&first); };
  first_peer.send("a", 1);
  second_peer.send("b", 1);
  LogLines log;
  // Both sockets are due in this one pass. The handler called first replaces the other one, whose
  // entry then has no owner: the reactor logs that and leaves the loop.
  run(1);
  // Which of the two is called first isn't fixed, so the test counts their calls together.
  EXPECT_EQ(first.calls.size() + second.calls.size(), 1u);
  EXPECT_EQ(log.lines(), Calls{"3 [TAG:][qollib] process_ready find_event_handler fail,maybe one "
                               "handle is close previous."});
  EXPECT_EQ(newcomer.calls, Calls{}) << "the next call reports its connect";
  run(1);
  EXPECT_EQ(newcomer.calls, Calls{"out"});
}

TEST_F(SelectReactor, CloseEndsAlsoWhenAHandlerStays) {
  Recorder leaves(&reactor_), stays(&reactor_);
  stays.stays = true;
  LoopbackSocket first_peer = connect(&leaves, QOL_Event_Handler::READ_MASK);
  LoopbackSocket second_peer = connect(&stays, QOL_Event_Handler::READ_MASK);
  // close() erases the entry of a handler that stays; otherwise its loop would meet the same entry
  // again and again.
  EXPECT_EQ(reactor_.close(), 0);
  EXPECT_EQ(reactor_.size(), 0u);
  EXPECT_EQ(leaves.calls, Calls{"close"});
  EXPECT_EQ(stays.calls, Calls{"close"});
  // close() cancels the wake-ups before it calls handle_close(), so these bytes must not lead to a
  // call.
  second_peer.send("a", 1);
  run();
  EXPECT_EQ(stays.calls, Calls{"close"}) << "the reactor no longer watches it";
}

TEST_F(SelectReactor, SleepsForTheTimeOutWithoutAHandler) {
  // Both are a millisecond: the second one as -1 s and 1.001 s.
  for (QOL_Time_Value timeout : {QOL_Time_Value(0, 1000), QOL_Time_Value(-1, 1001000)}) {
    const QOL_Time_Value start = QOL_OS::get_uptime();
    // Starts at 1 to show that a wait without a ready socket sets it to 0.
    int ready_count = 1;
    EXPECT_EQ(reactor_.handle_events(&timeout, &ready_count), 0);
    EXPECT_EQ(ready_count, 0);
    // The wait is subtracted from the time-out but must leave zero, not a negative rest, even if
    // it took longer than a millisecond.
    EXPECT_EQ(timeout, QOL_Time_Value());
    EXPECT_GE((QOL_OS::get_uptime() - start).to_usec(), 1000);
  }
}

// If an interrupt got lost, this test would never end.
TEST_F(SelectReactor, EveryInterruptEndsAWait) {
  constexpr int kRounds = 20000;
  std::atomic<int> asked{0}, answered{0};
  std::thread sleeper([&] {
    while (answered < kRounds) {
      int ready_count;
      // Null means no limit, and no handler is registered, so only an interrupt can end this wait.
      reactor_.handle_events(nullptr, &ready_count);
      answered = asked.load();
    }
  });
  for (int round = 1; round <= kRounds; ++round) {
    // Set before the interrupt, so that the sleeper finds the new round once it wakes up. Waiting
    // for the answer keeps two interrupts from merging into one. The interrupt may also come
    // before the sleeper waits again, and must then end that next wait.
    asked = round;
    reactor_.interrupt();
    while (answered < round) std::this_thread::yield();
  }
  sleeper.join();
}

TEST(ReactorInstance, ClosesAndDeletesThePreviousReactor) {
  EXPECT_EQ(QOL_Reactor::instance(), nullptr);
  auto* const first = new QOL_Select_Reactor(64);
  // The test doesn't delete it: instance() passes the reactor to a unique_ptr.
  QOL_Reactor::instance(first);
  // Must return early, or it would close and delete the very reactor that is being installed.
  QOL_Reactor::instance(first);
  EXPECT_EQ(QOL_Reactor::instance(), first) << "installing it again changes nothing";

  LoopbackListener server;
  Recorder handler(first);
  handler.connect_to(server.address());
  // The former reactor is closed before it is replaced, so the handler can still remove itself
  // from it in handle_close().
  QOL_Reactor::instance(new QOL_Select_Reactor(64));
  EXPECT_EQ(handler.calls, Calls{"close"});
  QOL_Reactor::delete_instance();
  EXPECT_EQ(QOL_Reactor::instance(), nullptr);
}

}  // namespace
