// thread_own<T>() is the calling thread's own T, made on its first use. It may be used until
// the thread's very end, also by what runs after its thread-locals are gone, as a library's
// shutdown does on the thread that ends the process.
//
//   std::string& line = thread_own<LineBuffer>();
#pragma once

#include <utility>

namespace QOL_LIB {

template <class T>
T& thread_own() {
  thread_local T* own = nullptr;
  struct Owner {
    ~Owner() { delete std::exchange(own, nullptr); }
    void touch() {}  // a thread-local is only destroyed if it was used
  };
  thread_local Owner owner;
  owner.touch();
  if (!own) own = new T;
  return *own;
}

}  // namespace QOL_LIB
