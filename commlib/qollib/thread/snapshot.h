// Snapshot<T>: a whole that many threads read while one replaces it, such as the
// configuration or a vocabulary.
//
//   Snapshot<Config>& live_config();  // lives as long as the process
//
//   std::shared_ptr<const Config> config() { return read_snapshot<live_config>(); }
//
// A reader keeps what it got for as long as it likes: a replaced whole is freed
// when its last reader lets go. Readers never wait for each other, since every
// thread counts its own references.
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
  class Reader {
   public:
    explicit Reader(const Snapshot& source) : source_(source) {}

    // What is in force now; null before the first replace().
    std::shared_ptr<const T> get() {
      look();
      return mine_;
    }

    // The same for whoever takes a value out at once: good until this reader is asked again.
    // Counting a reference would cost several times as much.
    const T* look() {
      const uint64_t version = source_.version_.load(std::memory_order_acquire);
      if (version != version_) {
        std::shared_ptr<const T> current = source_.current();
        // A reference count of this thread's own, which holds the common one.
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

  // For a thread that reads rarely; others keep a Reader.
  std::shared_ptr<const T> current() const {
    const std::lock_guard guard(mutex_);
    return current_;
  }

 private:
  mutable std::mutex mutex_;
  std::shared_ptr<const T> current_;
  std::atomic<uint64_t> version_{0};
};

// The calling thread's Reader of the Snapshot that the function `source` returns.
template <auto source>
auto& threads_reader() {
  using Reader = typename std::remove_reference_t<decltype(source())>::Reader;
  struct ThreadsReader : Reader {
    ThreadsReader() : Reader(source()) {}
  };
  return thread_own<ThreadsReader>();
}

// What is in force there. A thread that finds no memory for a Reader does without.
template <auto source>
auto read_snapshot() {
  try {
    return threads_reader<source>().get();
  } catch (const std::bad_alloc&) {
    return source().current();
  }
}

}  // namespace QOL_LIB
