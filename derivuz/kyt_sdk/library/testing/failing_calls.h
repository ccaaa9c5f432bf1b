// Makes a program's allocations or system calls fail, on all of its threads and in all of its
// libraries. This header defines malloc(), open() and others, so only one file of a program may
// include it.
//
//   allocations.fail(100, 102);  // the 100th to the 102nd from now on
//   ...
//   allocations.end();
#pragma once

#include <dlfcn.h>

#include <atomic>
#include <cerrno>
#include <cstdint>
#include <cstdlib>
#include <new>

class FailingCalls {
 public:
  void fail(int64_t first, int64_t last) {
    calls_ = 0;
    first_ = first;
    last_ = last;
  }
  void end() { last_ = 0; }

  int64_t calls() const { return calls_; }
  bool have_begun() const { return calls_ >= first_; }

  bool next_fails(int error) {
    const int64_t number = ++calls_;
    if (number > last_ || number < first_) return false;
    errno = error;
    return true;
  }

 private:
  std::atomic<int64_t> calls_{0}, first_{0}, last_{0};
};

inline constinit FailingCalls allocations, system_calls;

#pragma GCC visibility push(default)

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)

// The sanitiser has a malloc() of its own, which can't be replaced. So only `new` fails.
void* operator new(size_t size, const std::nothrow_t&) noexcept {
  return allocations.next_fails(ENOMEM) ? nullptr : malloc(size);
}
void* operator new(size_t size) {
  if (void* block = operator new(size, std::nothrow)) return block;
  throw std::bad_alloc();
}
// If these were inline, GCC would see that free() gets a block made by `new`, and would warn.
[[gnu::noinline]] void operator delete(void* block) noexcept { free(block); }
[[gnu::noinline]] void operator delete(void* block, size_t) noexcept { free(block); }

#else

extern "C" {
void* __libc_malloc(size_t);
void* __libc_calloc(size_t, size_t);
void* __libc_realloc(void*, size_t);
void* __libc_memalign(size_t, size_t);

void* malloc(size_t size) { return allocations.next_fails(ENOMEM) ? nullptr : __libc_malloc(size); }
void* calloc(size_t count, size_t size) {
  return allocations.next_fails(ENOMEM) ? nullptr : __libc_calloc(count, size);
}
void* realloc(void* block, size_t size) {
  return allocations.next_fails(ENOMEM) ? nullptr : __libc_realloc(block, size);
}
void* aligned_alloc(size_t alignment, size_t size) {
  return allocations.next_fails(ENOMEM) ? nullptr : __libc_memalign(alignment, size);
}
}

#endif

// Replaces a function by one that can fail, and otherwise calls the real one. This works for
// functions with up to four arguments that each fit into a register.
#define MAY_FAIL(function, error, failure)                                               \
  long failing_##function(long, long, long, long) __asm__(#function);                    \
  long failing_##function(long a, long b, long c, long d) {                              \
    static const auto real =                                                             \
        reinterpret_cast<long (*)(long, long, long, long)>(dlsym(RTLD_NEXT, #function)); \
    return system_calls.next_fails(error) ? failure : real(a, b, c, d);                  \
  }

MAY_FAIL(epoll_create1, EMFILE, -1)
MAY_FAIL(eventfd, EMFILE, -1)
MAY_FAIL(epoll_ctl, ENOMEM, -1)
MAY_FAIL(socket, EMFILE, -1)
MAY_FAIL(connect, EADDRNOTAVAIL, -1)
MAY_FAIL(open, EMFILE, -1)
MAY_FAIL(fopen, EMFILE, 0)
MAY_FAIL(fopen64, EMFILE, 0)
MAY_FAIL(flock, ENOLCK, -1)
MAY_FAIL(pthread_create, EAGAIN, EAGAIN)

#pragma GCC visibility pop
