// thread_own<T>() returns the calling thread's own T, and makes it on its first use. It may be used
// until the thread's very end, also while a library shuts down on the thread that ends the process.
//
//   struct LineBuffer : std::string {};
//   std::string& line = thread_own<LineBuffer>();
//
// Within a thread, all callers that name the same type share one object. So two purposes need two
// types.
//
// Use it in place of a `thread_local` that has a destructor: if the C library finds no memory to
// note such a destructor, it ends the process. thread_own() throws std::bad_alloc instead. The code
// that calls it must stay loaded for as long as the threads live.
#pragma once

#include <memory>

namespace QOL_LIB {

// The base of all objects that are deleted when their thread ends.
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
