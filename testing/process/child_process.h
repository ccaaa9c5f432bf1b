// ChildProcess runs a function in a process of its own, beside the test.
//
//   ChildProcess reader([&] { return read_all() ? 0 : 1; });
//   reader.signal(SIGKILL);
//   EXPECT_EQ(reader.wait(), 128 + SIGKILL);
//
// No other thread may run when the object is made. The process is killed at the end of the object,
// or when the test program ends before.
#pragma once

#include <signal.h>
#include <sys/types.h>

#include <functional>
#include <optional>

class ChildProcess {
 public:
  // `body` returns the exit code. The process then ends at once, without the destructors of static
  // objects.
  explicit ChildProcess(const std::function<int()>& body);
  ~ChildProcess();
  ChildProcess(const ChildProcess&) = delete;
  ChildProcess& operator=(const ChildProcess&) = delete;

  pid_t pid() const { return pid_; }
  void signal(int number);

  // Waits until the process has ended. Returns its exit code, or 128 plus the number of the signal
  // that ended it, or -1 if it still runs after kTestPatience.
  int wait();

 private:
  bool has_ended(int wait_options);

  pid_t pid_;
  std::optional<int> result_;
};
