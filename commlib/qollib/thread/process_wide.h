// ProcessWide<T>: the one T of the process, where its owner may replace or delete it.
//
//   Bus& Bus::instance() { return QOL_LIB::ProcessWide<Bus>::get(); }
//
// Any thread may be the first to ask. Whoever replaces the object sees to it that nobody still
// uses the old one. Left alone it lives to the very end, for threads that outlast main().
#pragma once

#include <atomic>
#include <memory>

namespace QOL_LIB {

template <typename T>
class ProcessWide {
 public:
  // Null while there is none.
  static T* find() { return object_.load(std::memory_order_acquire); }

  // Makes one when there is none.
  static T& get() {
    T* found = find();
    if (found) return *found;
    auto made = std::make_unique<T>();
    return object_.compare_exchange_strong(found, made.get()) ? *made.release() : *found;
  }

  // Deletes the one before.
  static void replace(std::unique_ptr<T> next) { delete object_.exchange(next.release()); }
  static void destroy() { replace(nullptr); }

 private:
  static inline std::atomic<T*> object_{nullptr};
};

}  // namespace QOL_LIB
