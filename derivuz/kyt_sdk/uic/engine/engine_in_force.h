// EngineInForce hands the engine in force to every thread that checks a text.
//
// Threads take it from seats of their own, so they don't wait for each other, and
// none that falls idle holds on to a replaced engine: vocabularies are large.
#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <mutex>

#include "derivuz/kyt_sdk/uic/engine/uic_mydirty.h"

namespace kyt_sdk_impl {

class EngineInForce {
 public:
  std::shared_ptr<const UicMydirty> get() const {
    static std::atomic<size_t> threads{0};
    thread_local const size_t thread = threads++;
    const Seat& seat = seats_[thread % seats_.size()];
    const std::lock_guard guard(seat.mutex);
    return seat.engine;
  }

  void replace(const std::shared_ptr<const UicMydirty>& next) {
    for (Seat& seat : seats_) {
      // With a reference count of the seat's own, which holds the common one.
      std::shared_ptr<const UicMydirty> engine(next.get(), [next](const UicMydirty*) {});
      const std::lock_guard guard(seat.mutex);
      seat.engine.swap(engine);
    }
  }

 private:
  struct alignas(64) Seat {
    mutable std::mutex mutex;
    std::shared_ptr<const UicMydirty> engine;
  };
  std::array<Seat, 64> seats_;
};

}  // namespace kyt_sdk_impl
