// Lets one thread end the waits of another.
//
//   int32_t svc() override {
//     const QOL_OS::InterruptibleScope scope(ending_);  // another thread sets ending_, and joins
//     while (!QOL_OS::interrupted()) ask_the_server();
//   }
//
// Once the flag is set, this thread's waits for sockets and name servers and its limited waits for
// file locks end as if their time were up. A signal handler may set the flag.
#pragma once

#include <algorithm>
#include <atomic>
#include <chrono>
#include <optional>

namespace QOL_OS {

class InterruptibleScope {
 public:
  // With a limit, the thread also counts as interrupted once that much time has passed. A scope
  // inside another is over when that one is.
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

// Whether this thread is in such a scope, and whether its flag is set. Long work asks now and then.
bool is_interruptible();
bool interrupted();

// For work that has no other way out, such as a constructor or a sort: a std::runtime_error.
void throw_if_interrupted();

// The longest that a wait goes on without a look at the flag.
inline constexpr std::chrono::milliseconds kInterruptionLook(50);

// Makes a long wait of short ones: calls `wait(limit)` until it answers true. False when the
// patience has run out, or the thread is interrupted, before that. It is called at least once.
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
