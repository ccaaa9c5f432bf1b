// EngineInForce hands the engine in force to every thread that checks a text.
//
// It isn't a QOL_LIB::Snapshot: there, a thread that falls idle would keep the engine that it used
// last, and with it a vocabulary of many megabytes. Here, a replaced engine is freed as soon as no
// check uses it.
//
// Each thread takes the engine from one of 64 seats. A seat has its own lock and its own reference
// count, so threads that check texts at the same time hardly ever wait for each other.
#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <mutex>

#include "derivuz/kyt_sdk/uic/engine/uic_mydirty.h"

namespace kyt_sdk_impl {

class EngineInForce {
 public:
  using Engine = std::shared_ptr<const UicMydirty>;

  Engine get() const {
    static std::atomic<size_t> threads{0};
    thread_local const size_t thread_number = threads++;
    const Seat& seat = seats_[thread_number % seats_.size()];
    const std::lock_guard guard(seat.mutex);
    return seat.engine;
  }

  // Only one thread at a time may call this. If there is no memory for it, it throws, and every
  // thread keeps the engine that it had.
  void replace(const Engine& next) {
    std::array<Engine, kSeats> engines;
    for (Engine& engine : engines) {
      // A new shared_ptr with a count of its own. It keeps `next` alive, and frees nothing itself.
      engine = Engine(next.get(), [next](const UicMydirty*) {});
    }
    for (size_t i = 0; i < kSeats; ++i) {
      const std::lock_guard guard(seats_[i].mutex);
      seats_[i].engine.swap(engines[i]);
    }
  }

 private:
  static constexpr size_t kSeats = 64;

  struct alignas(64) Seat {  // in a cache line of its own
    mutable std::mutex mutex;
    Engine engine;
  };
  std::array<Seat, kSeats> seats_;
};

}  // namespace kyt_sdk_impl
