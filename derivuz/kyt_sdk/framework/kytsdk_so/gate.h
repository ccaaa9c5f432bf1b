// Gate: many threads visit a module at once, and its keeper has it alone when he changes it.
//
//   if (const Gate::Visit visit{gate}) module->on_client_msg(message);
//
//   if (const Gate::Closure alone{gate, patience}) {
//     replace(module);
//     gate.open();
//   }
//
// Unlike a reader/writer lock, it makes no visitor wait, and visitors who never pause can't keep
// the keeper out. One thread at a time is the keeper. It begins closed.
//
// All is in the default memory order, and must be: visitor and keeper each write first, that they
// are inside or that it is closed, and look then. So one of them sees the other.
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
  // `farewell` must not throw: see seal().
  explicit Gate(std::function<void()> farewell) : farewell_(std::move(farewell)) {}

  // True when the gate was open: the thread is inside while the object lives.
  class Visit : public QOL_NON_Copyable {
   public:
    explicit Visit(Gate& gate) : gate_(gate) {
      if (gate.state_ != kOpen) return;
      inside_ = &gate.lanes_[QOL_OS::pthread_self() % kLanes].inside;
      ++*inside_;
      admitted_ = gate.state_ == kOpen;  // else the keeper may have counted already
    }
    ~Visit() {
      if (!inside_) return;
      --*inside_;
      if (gate_.state_ == kSealed) gate_.end_if_deserted();
    }
    explicit operator bool() const { return admitted_; }

   private:
    Gate& gate_;
    std::atomic<uint32_t>* inside_ = nullptr;
    bool admitted_ = false;
  };

  // Closes the gate until open(). True when the keeper is alone; false when it is sealed, or
  // somebody stays inside. Only the closure that found it open waits for them: later ones just
  // look.
  class Closure : public QOL_NON_Copyable {
   public:
    Closure(Gate& gate, std::chrono::milliseconds patience);
    ~Closure();
    explicit operator bool() const { return alone_; }

   private:
    Gate& gate_;
    bool alone_ = false;
  };

  void open();

  // Closes it for good. The farewell runs once, as soon as neither a visitor nor the keeper is
  // inside: here, or on the thread that leaves last. Waits for that until `patience` has passed
  // since the first call, for the caller may itself be inside.
  void seal(std::chrono::milliseconds patience);
  bool is_sealed() const { return state_ == kSealed; }

 private:
  using Clock = std::chrono::steady_clock;
  enum State { kClosed, kOpen, kSealed };

  // Threads that all count in one place would spend their time passing its cache line around.
  static constexpr uint32_t kLanes = 64;
  struct alignas(64) Lane {
    std::atomic<uint32_t> inside{0};
  };

  bool has_visitors() const;
  void end_if_deserted();

  const std::function<void()> farewell_;
  std::atomic<State> state_{kClosed};
  std::atomic<bool> keeper_inside_{false};
  std::atomic<Clock::time_point> sealed_at_{};
  std::atomic<bool> farewell_begun_{false};
  std::atomic<bool> farewell_over_{false};
  std::array<Lane, kLanes> lanes_;
};

}  // namespace kyt_sdk_impl
