/*
 * Counts, for each thread apart, how often the replaced operator new is called.
 */
#include "testing/allocations.h"

#include <cstddef>
#include <cstdlib>
#include <new>

namespace {
thread_local int count = 0;
}

int allocations() { return count; }

void* operator new(size_t size) {
  ++count;
  // malloc(0) may return null, which would look like a failure.
  if (void* block = std::malloc(size ? size : 1)) return block;
  throw std::bad_alloc();
}
void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, size_t) noexcept { std::free(block); }
