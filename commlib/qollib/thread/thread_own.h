// thread_own<T>() is the calling thread's own T, made on its first use. It may be used until
// the thread's very end, also by a library's shutdown on the thread that ends the process.
//
//   struct LineBuffer : std::string {};
//   std::string& line = thread_own<LineBuffer>();
//
// All who ask for one type on a thread share the object: two uses need two types.
//
// It stands in for every `thread_local` that has a destructor: the C library ends the process
// when it finds no memory to note such a destructor. This throws std::bad_alloc instead.
// The code that uses it must stay loaded for as long as the threads live.
#pragma once

#include <memory>

namespace QOL_LIB {

// What is deleted when its thread ends.
struct ThreadsBelonging {
  virtual ~ThreadsBelonging() = default;
  ThreadsBelonging* older = nullptr;
};

void keep_until_thread_ends(std::unique_ptr<ThreadsBelonging> belonging);

template <class T>
T& thread_own() {
  thread_local T* own = nullptr;
  if (!own) [[unlikely]] {
    struct Owned : ThreadsBelonging {
      Owned() { own = &value; }
      ~Owned() override { own = nullptr; }
      T value;
    };
    keep_until_thread_ends(std::make_unique<Owned>());
  }
  return *own;
}

}  // namespace QOL_LIB
