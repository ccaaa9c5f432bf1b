#include "testing/process/allocations.h"

#include <cerrno>
#include <cstddef>
#include <cstdlib>
#include <new>
#include <utility>

namespace {
thread_local int count = 0;
thread_local int until_failure = 0;
}  // namespace

int allocations() { return count; }
int fail_allocation(int n) { return std::exchange(until_failure, n); }

void* operator new(size_t size) {
  ++count;
  if (until_failure > 0 && --until_failure == 0) {
    errno = ENOMEM;  // as malloc() leaves it
    throw std::bad_alloc();
  }
  if (void* block = std::malloc(size ? size : 1)) return block;
  throw std::bad_alloc();
}
// The address sanitiser has a nothrow form of its own, whose blocks the free() below couldn't free.
// So this form is replaced, too.
void* operator new(size_t size, const std::nothrow_t&) noexcept try {
  return operator new(size);
} catch (const std::bad_alloc&) {
  return nullptr;
}
void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, size_t) noexcept { std::free(block); }
