// ProcessWide<T>: the process's one T, for classes with instance() and delete_instance().
//
//   Cache& Cache::instance() { return QOL_LIB::ProcessWide<Cache>::get(); }
//   void Cache::delete_instance() { QOL_LIB::ProcessWide<Cache>::destroy(); }
//
// It is made on first use, by whichever thread comes first, and the end of the process leaves it
// alone. Nobody may be using it when it is destroyed; the next use makes a new one.
#pragma once

#include <atomic>
#include <mutex>

namespace QOL_LIB {

template <class T>
class ProcessWide {
 public:
  static T& get() {
    if (T* object = object_.load(std::memory_order_acquire)) return *object;
    const std::lock_guard guard(making_);
    if (!object_) object_ = new T;
    return *object_;
  }

  static void destroy() { delete object_.exchange(nullptr); }

 private:
  static inline std::atomic<T*> object_{nullptr};
  static inline std::mutex making_;
};

}  // namespace QOL_LIB
