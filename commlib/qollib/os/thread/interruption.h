// Lets one thread end the waits of another.
//
//   int32_t svc() override {
//     const QOL_OS::InterruptibleScope scope(ending_);  // another thread sets ending_, and joins
//     while (!QOL_OS::interrupted()) ask_the_server();
//   }
//
// Once the flag is set, these waits of the thread end as if their time were up:
//
//   - for sockets: those of socket_wait.h, and so all transfers and connects that take a pointer to
//     a time-out
//   - for name servers: the look-ups of resolver.h that fill in addresses
//   - for file locks: those of QOL_File_Lock that take a patience
//
// A signal handler may set the flag.
#pragma once

#include <algorithm>
#include <atomic>
#include <chrono>
#include <optional>

namespace QOL_OS {

class InterruptibleScope {
 public:
  // With a limit, the thread also counts as interrupted once that much time has passed. A scope
  // within another one is also over when the outer one is.
  explicit InterruptibleScope(const std::atomic<bool>& flag,
                              std::optional<std::chrono::seconds> limit = {});
  ~InterruptibleScope();
  InterruptibleScope(const InterruptibleScope&) = delete;
  InterruptibleScope& operator=(const InterruptibleScope&) = delete;

  bool is_over() const;

 private:
  const std::atomic<bool>& flag_;
  std::optional<std::chrono::microseconds> deadline_;  // uptime
  const InterruptibleScope* const outer_;
};

bool is_interruptible();  // whether this thread is in such a scope
bool interrupted();       // whether that scope is over: long work has to ask this now and then

// Throws a std::runtime_error if the thread is interrupted. It is for work that can't end in
// another way, such as a sort or a constructor.
void throw_if_interrupted();

// How long a wait may go on without a look at the flag.
inline constexpr std::chrono::milliseconds kInterruptionLook(50);

// Makes a long wait out of short ones: calls `wait` with a time limit, again and again, until it
// returns true. Returns false if the patience runs out or the thread is interrupted before that.
// `wait` is called at least once.
template <class Wait>
bool wait_interruptibly(std::chrono::nanoseconds patience, Wait wait) {
  using std::chrono::nanoseconds;
  const auto start = std::chrono::steady_clock::now();
  for (nanoseconds left = patience;;) {
    if (wait(interrupted() ? nanoseconds(0) : std::min<nanoseconds>(left, kInterruptionLook))) {
      return true;
    }
    left = patience - (std::chrono::steady_clock::now() - start);
    if (left <= nanoseconds(0) || interrupted()) return false;
  }
}

}  // namespace QOL_OS
