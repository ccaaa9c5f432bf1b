// Gate: many threads call into a module at once, and one thread can have the module for itself.
//
//   if (const Gate::Visit visit{gate}) module->on_client_msg(message);
//
//   if (const Gate::Closure alone{gate, patience}) {
//     replace(module);
//     gate.open();
//   }
//
// Callers are visitors; the thread that closes the gate is its keeper. Only one thread at a time
// may be the keeper. At first the gate is closed.
//
// A reader/writer lock won't do. Visitors must never wait, since they are the game's threads, and
// the keeper must get in even if new visitors keep coming.
#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <utility>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/thread/thread.h"

namespace kyt_sdk_impl {

class Gate : public QOL_NON_Copyable {
 public:
  // `farewell` runs once after seal(). It must not throw: it may run in the destructor of a visit
  // or a closure, where an exception would end the game.
  explicit Gate(std::function<void()> farewell) : farewell_(std::move(farewell)) {}

  // A visitor. True if the gate was open: the visitor is then inside as long as the object exists.
  class Visit : public QOL_NON_Copyable {
   public:
    explicit Visit(Gate& gate) : gate_(gate) {
      if (gate.state_ != kOpen) return;
      inside_ = &gate.lanes_[QOL_OS::pthread_self() % kLanes].inside;
      ++*inside_;
      admitted_ = gate.state_ == kOpen;  // the keeper may have closed it just before the increment
    }
    ~Visit() {
      if (!inside_) return;
      --*inside_;
      if (gate_.state_ == kSealed) gate_.say_farewell_if_empty();
    }
    explicit operator bool() const { return admitted_; }

   private:
    Gate& gate_;
    std::atomic<uint32_t>* inside_ = nullptr;
    bool admitted_ = false;
  };

  // The keeper. Closes the gate until open(), and waits for the visitors inside to leave, but no
  // longer than `patience`. True if the keeper is alone; false if a visitor is still inside, or if
  // the gate was sealed before.
  //
  // After a closure that waited in vain, the gate stays closed. Further closures then don't wait,
  // but only look: otherwise the proc loop would be held up by each of its attempts.
  class Closure : public QOL_NON_Copyable {
   public:
    Closure(Gate& gate, std::chrono::milliseconds patience);
    ~Closure();
    explicit operator bool() const { return alone_; }

   private:
    Gate& gate_;
    bool alone_ = false;
  };

  // Does nothing once the gate is sealed.
  void open();

  // Closes the gate for good. The farewell runs as soon as no visitor and no keeper is inside: in
  // this call, or on the thread that leaves last.
  //
  // Waits for the end of the farewell until `patience` has passed since the first seal(). It can't
  // wait for ever, because the caller may be a visitor itself.
  void seal(std::chrono::milliseconds patience);
  bool is_sealed() const { return state_ == kSealed; }

 private:
  using Clock = std::chrono::steady_clock;
  enum State { kClosed, kOpen, kSealed };

  // Each thread counts itself in one of many lanes. With a single counter, the processors would
  // spend their time passing its cache line around.
  static constexpr uint32_t kLanes = 64;
  struct alignas(64) Lane {
    std::atomic<uint32_t> inside{0};
  };

  bool has_visitors() const;
  void say_farewell_if_empty();

  const std::function<void()> farewell_;

  // A thread that enters or leaves first writes `inside` or `keeper_inside_`, and then reads
  // `state_`. A thread that closes or seals the gate first writes `state_`, and then reads the
  // other two. So at least one of two threads sees the other: a visitor and the keeper are never
  // inside together, and the farewell is never forgotten. This needs the default memory order. With
  // a weaker one, both threads could read before the other's write arrives.
  std::atomic<State> state_{kClosed};
  std::atomic<bool> keeper_inside_{false};
  std::array<Lane, kLanes> lanes_;

  std::atomic<Clock::time_point> sealed_at_{};
  std::atomic<bool> farewell_begun_{false};
  std::atomic<bool> farewell_over_{false};
};

}  // namespace kyt_sdk_impl
