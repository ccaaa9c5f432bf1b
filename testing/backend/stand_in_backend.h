// StandInBackend: a TCP server that plays the data proxy, the business proxy and the
// services behind them, for tests and for the demo.
//
//   StandInBackend backend;                            // on an address of its own, port 9000
//   FixedResolver names({{"proxy.test", {backend.ip()}}});
//   backend.answer(300004, [](const WireMessage& asked) {
//     return asked.reply(300005, "well done").encode();
//   });
//   ...
//   EXPECT_EQ(backend.wait_for_messages(1).at(0).body, "...");
//
// It reads each frame strictly: a frame with a fault ends its connection, and the fault is added to
// faults(). The same happens if an answer() throws. A message whose command has no answer() gets no
// reply.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "testing/backend/wire_message.h"
#include "testing/network/loopback_tcp.h"

class StandInBackend {
 public:
  // Returns the bytes to write back: a frame, several, half of one, or nonsense. It runs on
  // the backend's thread.
  using Answer = std::function<std::string(const WireMessage& asked)>;

  struct Received : WireMessage {
    int connection;  // numbered from 0 in the order in which they came
  };

  explicit StandInBackend(uint16_t port = 9000);
  ~StandInBackend();

  const QOL_Sockaddr_In& address() const { return address_; }
  std::string ip() const;

  void answer(uint32_t command, Answer answer);

  // Makes the backend slow: it keeps its answers until the next call with false.
  void hold_answers(bool hold);

  // Makes the backend hang: it reads nothing, so its peers can write only until the sockets'
  // buffers are full. The next call with false ends this.
  void stop_reading(bool stop);

  // Writes the bytes to every connection, though nobody has asked for them.
  void send(const std::string& bytes);

  // Ends every connection, and goes on accepting new ones.
  void close_connections();

  // Ends every connection, and refuses new ones until start() is called.
  void stop();
  void start();

  // Waits until `count` messages have come since the backend was made, or until kTestPatience is
  // over. Returns all messages so far.
  std::vector<Received> wait_for_messages(size_t count);

  // Does the same for connections, but counts only those that are open now.
  size_t wait_for_connections(size_t count);

  // For a backend that runs for hours: messages that come from now on are answered, but not kept
  // for wait_for_messages().
  void keep_no_messages();

  std::vector<std::string> faults() const;

 private:
  struct Connection {
    int number;
    LoopbackSocket socket;
    std::string unread;
    std::string held;  // answers that wait for hold_answers(false)
    std::string unsent;
    bool ended = false;
  };
  using Lock = std::unique_lock<std::mutex>;

  // These run on the backend's own thread, which alone uses the sockets.
  void run();
  void open_or_close();
  void accept_all();
  void read(Connection& connection, Lock& lock);
  void take_frames(Connection& connection, Lock& lock);
  void write(Connection& connection);

  // Wakes the backend's thread, so that it acts on the members that the caller has changed, and
  // waits until `done` returns true. Throws if that takes longer than kTestPatience.
  void change(Lock& lock, const std::function<bool()>& done);

  QOL_Sockaddr_In address_;
  const int wake_event_;

  mutable std::mutex mutex_;  // guards all members below but the thread
  std::condition_variable changed_;
  LoopbackSocket listener_;
  std::list<Connection> connections_;
  int connections_so_far_ = 0;
  std::map<uint32_t, Answer> answers_;
  std::vector<Received> messages_;
  bool keeps_messages_ = true;
  std::vector<std::string> faults_;
  bool holding_ = false;
  bool deaf_ = false;
  bool open_ = false;
  bool finished_ = false;

  std::thread thread_;
};
