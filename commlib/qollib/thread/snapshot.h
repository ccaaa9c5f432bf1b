// Snapshot<T>: an object that many threads read while one thread replaces it as a whole, such as
// the configuration.
//
//   Snapshot<Config>& live_config();  // lives as long as the process
//
//   std::shared_ptr<const Config> config() { return read_snapshot<live_config>(); }
//
// A reader may keep the object for as long as it likes: after a replacement, the old object is
// freed when its last reader drops it. Readers don't slow each other down, since each thread has a
// reference count of its own. A Reader keeps its object until it is asked again, so a thread that
// falls idle keeps a replaced object alive.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <new>
#include <type_traits>
#include <utility>

#include "commlib/qollib/thread/thread_own.h"

namespace QOL_LIB {

template <typename T>
class Snapshot {
 public:
  // Only one thread may use a Reader.
  class Reader {
   public:
    explicit Reader(const Snapshot& source) : source_(source) {}

    // Returns the present object, or null before the first replace().
    std::shared_ptr<const T> get() {
      look();
      return mine_;
    }

    // Like get(), but without counting a reference, which would cost several times as much. The
    // pointer is good only until this Reader is asked again. So use look() to read one value at
    // once, and get() for all else.
    const T* look() {
      const uint64_t version = source_.version_.load(std::memory_order_acquire);
      if (version != version_) {
        std::shared_ptr<const T> current = source_.current();
        // The thread gets a reference count of its own, whose deleter keeps the object alive.
        mine_ = std::shared_ptr<const T>(current.get(), [current](const T*) {});
        version_ = version;
      }
      return mine_.get();
    }

   private:
    const Snapshot& source_;
    uint64_t version_ = 0;
    std::shared_ptr<const T> mine_;
  };

  void replace(std::shared_ptr<const T> next) {
    const std::lock_guard guard(mutex_);
    current_.swap(next);
    version_.fetch_add(1, std::memory_order_release);
  }

  // For a thread that reads rarely. Other threads keep a Reader.
  std::shared_ptr<const T> current() const {
    const std::lock_guard guard(mutex_);
    return current_;
  }

 private:
  mutable std::mutex mutex_;
  std::shared_ptr<const T> current_;
  std::atomic<uint64_t> version_{0};
};

// Returns the calling thread's Reader of the Snapshot that the function `source` returns.
template <auto source>
auto& threads_reader() {
  using Reader = typename std::remove_reference_t<decltype(source())>::Reader;
  struct ThreadsReader : Reader {
    ThreadsReader() : Reader(source()) {}
  };
  return thread_own<ThreadsReader>();
}

// Returns the present object of that Snapshot, also if there is no memory for a Reader.
template <auto source>
auto read_snapshot() {
  try {
    return threads_reader<source>().get();
  } catch (const std::bad_alloc&) {
    return source().current();
  }
}

}  // namespace QOL_LIB
