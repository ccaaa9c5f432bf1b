// ProcessWide<T>: the only T of the process, which can be replaced or deleted.
//
//   Bus& Bus::instance() { return QOL_LIB::ProcessWide<Bus>::get(); }
//
// Any thread may be the first to ask for it. A caller that replaces or deletes the object must make
// sure that no thread still uses it. If nobody deletes it, it lives as long as the process, for
// threads that outlast main().
#pragma once

#include <atomic>
#include <memory>

namespace QOL_LIB {

template <typename T>
class ProcessWide {
 public:
  // Returns null if there is no object.
  static T* find() { return object_.load(std::memory_order_acquire); }

  // Makes an object if there is none.
  static T& get() {
    T* found = find();
    if (found) return *found;
    auto made = std::make_unique<T>();
    return object_.compare_exchange_strong(found, made.get()) ? *made.release() : *found;
  }

  // Deletes the old object.
  static void replace(std::unique_ptr<T> next) { delete object_.exchange(next.release()); }
  static void destroy() { replace(nullptr); }

 private:
  static inline std::atomic<T*> object_{nullptr};
};

}  // namespace QOL_LIB
