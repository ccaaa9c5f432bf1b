// Brake holds back the threads that bring texts faster than the one that drives proc can answer
// them, for as long as that helps.
//
//   brake.wait_for([&] { return has_room(); });           // who brings a text
//   brake.driven_here([&] { return has_much_room(); });   // each pass, and after each answer
//
// It never holds the driver itself, and nobody while there is none. After a second without room,
// nobody is held until the driver shows up again: its callback may be waiting for a lock that the
// held thread has.
//
// Who is held says so first and then looks for room; the driver makes room first and then looks
// whether somebody is held. So one of them sees the other, and nobody sleeps beside free room. That
// takes the default memory order, also for what the conditions read.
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

  // Those who are held go on when it is `worth_waking` them.
  template <class Condition>
  void driven_here(Condition worth_waking) {
    if (driver_ != std::this_thread::get_id()) driver_ = std::this_thread::get_id();
    if (holds_somebody_ && worth_waking()) loosen();
  }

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
