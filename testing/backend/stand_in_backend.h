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
// It reads each frame strictly: what is wrong with one ends its connection, and stands in
// faults(). Where no answer is set for a command, it stays silent.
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

  // Slow: answers are held back until the next call with false.
  void hold_answers(bool hold);

  // Deaf: reads nothing more, so its peers can't write for long.
  void stop_reading(bool stop);

  // Writes to every connection, unasked.
  void send(const std::string& bytes);

  // Ends every connection; new ones are welcome.
  void close_connections();

  // Gone: connections end, and new ones are refused until it comes back.
  void stop();
  void start();

  // All so far, once there are `count` of them or a test's patience has run out.
  std::vector<Received> wait_for_messages(size_t count);
  size_t wait_for_connections(size_t count);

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

  // Everything that touches a socket runs on the backend's thread.
  void run();
  void open_or_close();
  void accept_all();
  void read(Connection& connection, Lock& lock);
  void take_frames(Connection& connection, Lock& lock);
  void write(Connection& connection);

  // Has the thread look at what was changed, and waits until `done`.
  void change(Lock& lock, const std::function<bool()>& done);

  QOL_Sockaddr_In address_;
  const int wake_event_;

  mutable std::mutex mutex_;  // guards all below
  std::condition_variable changed_;
  LoopbackSocket listener_;
  std::list<Connection> connections_;
  int connections_so_far_ = 0;
  std::map<uint32_t, Answer> answers_;
  std::vector<Received> messages_;
  std::vector<std::string> faults_;
  bool holding_ = false;
  bool deaf_ = false;
  bool open_ = false;
  bool finished_ = false;

  std::thread thread_;
};
