// How fast a thread that sleeps in the reactor wakes up when there is work, beside a thread that
// sleeps on a condition variable. And what it costs to announce work while the thread is awake.
#include <benchmark/benchmark.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "commlib/qollib/net/select_reactor.h"

namespace {

class ReactorSleeper {
 public:
  void sleep() {
    int ready_count;
    reactor_.handle_events(nullptr, &ready_count);
  }
  void wake() { reactor_.interrupt(); }

 private:
  QOL_Select_Reactor reactor_;
};

class ConditionSleeper {
 public:
  void sleep() {
    std::unique_lock lock(mutex_);
    condition_.wait(lock, [this] { return woken_; });
    woken_ = false;
  }
  void wake() {
    {
      const std::lock_guard lock(mutex_);
      woken_ = true;
    }
    condition_.notify_one();
  }

 private:
  std::mutex mutex_;
  std::condition_variable condition_;
  bool woken_ = false;
};

// Two threads wake each other in turn, so a round contains two wake-ups.
template <typename Sleeper>
void wake_and_answer(benchmark::State& state) {
  Sleeper here, there;
  std::atomic<bool> running{true};
  std::thread other([&] {
    for (;;) {
      there.sleep();
      if (!running) return;
      here.wake();
    }
  });
  for (auto _ : state) {
    there.wake();
    here.sleep();
  }
  running = false;
  there.wake();
  other.join();
}
BENCHMARK(wake_and_answer<ReactorSleeper>)->UseRealTime();
BENCHMARK(wake_and_answer<ConditionSleeper>)->UseRealTime();

void announce_to_an_awake_reactor(benchmark::State& state) {
  QOL_Select_Reactor reactor;
  for (auto _ : state) reactor.interrupt();
}
BENCHMARK(announce_to_an_awake_reactor);

void announce_through_an_eventfd(benchmark::State& state) {
  const int descriptor = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  for (auto _ : state) eventfd_write(descriptor, 1);
  close(descriptor);
}
BENCHMARK(announce_through_an_eventfd);

}  // namespace
