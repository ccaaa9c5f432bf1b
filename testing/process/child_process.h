// ChildProcess runs a function in a process of its own, beside the test.
//
//   ChildProcess reader([&] { return read_all() ? 0 : 1; });
//   reader.signal(SIGKILL);
//   EXPECT_EQ(reader.wait(), 128 + SIGKILL);
//
// No other thread may run when it is made. It never outlives the object, nor the test program.
#pragma once

#include <signal.h>
#include <sys/types.h>

#include <functional>
#include <optional>

class ChildProcess {
 public:
  // What `body` returns is the exit code. No destructors run at its end.
  explicit ChildProcess(const std::function<int()>& body);
  ~ChildProcess();
  ChildProcess(const ChildProcess&) = delete;
  ChildProcess& operator=(const ChildProcess&) = delete;

  pid_t pid() const { return pid_; }
  void signal(int number);

  // The exit code, 128 and the number of the signal that ended it, or -1 when it still runs after
  // a test's patience.
  int wait();

 private:
  bool has_ended(int wait_options);

  pid_t pid_;
  std::optional<int> result_;
};
