// Brake holds back the threads that bring texts faster than the one that drives proc can answer
// them, for as long as that helps.
//
//   brake.wait_for([&] { return has_room(); });           // a thread that brings a text
//   brake.driven_here([&] { return has_much_room(); });   // the driver, after each answer
//
// It never holds the driver itself, and it holds nobody while no thread drives proc. When a thread
// has been held for a second, all threads may go on until the driver shows up again: the driver's
// callback may be waiting for a lock that a held thread has.
//
// A thread that is to be held first says so, and then looks for room. The driver first makes room,
// and then looks whether a thread is held. So at least one of the two sees what the other one did,
// and no held thread is forgotten. This needs the default memory order, also in the atomics that
// the conditions read.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace kyt_sdk_impl {

class Brake {
 public:
  static constexpr std::chrono::seconds kPatience{1};

  // Holds the calling thread until there is room, a second at most.
  template <class Condition>
  void wait_for(Condition has_room) {
    const auto may_go = [&] {
      const std::thread::id driver = driver_;
      return has_room() || driver == kNobody || driver == std::this_thread::get_id();
    };
    if (may_go()) return;
    std::unique_lock lock(mutex_);
    const bool in_time = loosened_.wait_for(lock, kPatience, [&] {
      holds_somebody_ = true;
      return may_go();
    });
    lock.unlock();
    if (!in_time) not_driven();
  }

  // Notes that the calling thread drives proc. If threads are held and `worth_waking` returns true,
  // they look for room again.
  template <class Condition>
  void driven_here(Condition worth_waking) {
    if (driver_ != std::this_thread::get_id()) driver_ = std::this_thread::get_id();
    if (holds_somebody_ && worth_waking()) loosen();
  }

  // Lets all threads go on until driven_here() is called again.
  void not_driven() {
    driver_ = kNobody;
    loosen();
  }

 private:
  static inline const std::thread::id kNobody;

  void loosen() {
    const std::lock_guard guard(mutex_);
    holds_somebody_ = false;
    loosened_.notify_all();
  }

  std::atomic<std::thread::id> driver_{kNobody};
  std::atomic<bool> holds_somebody_{false};
  std::mutex mutex_;
  std::condition_variable loosened_;
};

}  // namespace kyt_sdk_impl
