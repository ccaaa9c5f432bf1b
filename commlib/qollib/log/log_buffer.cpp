#include "commlib/qollib/log/log_buffer.h"

#include <string.h>

#include <thread>

namespace QOL_LIB {

size_t QOL_LogTrace_Buffer::put(std::string_view line) {
  Block* block = open_.load(std::memory_order_acquire);
  if (!block) return 0;
  size_t begin = block->reserved.load(std::memory_order_acquire);
  do {
    if (begin + line.size() > kCapacity) return 0;  // full, or closed
  } while (!block->reserved.compare_exchange_weak(begin, begin + line.size(),
                                                  std::memory_order_acquire));
  memcpy(block->text + begin, line.data(), line.size());
  block->written.fetch_add(line.size(), std::memory_order_release);
  return begin + line.size();
}

size_t QOL_LogTrace_Buffer::waiting() const {
  const Block* block = open_.load(std::memory_order_acquire);
  const size_t reserved = block ? block->reserved.load(std::memory_order_relaxed) : 0;
  return reserved == kClosed ? 0 : reserved;
}

void QOL_LogTrace_Buffer::make_blocks() {
  if (!blocks_) blocks_.reset(new Block[2]);
}

std::string_view QOL_LogTrace_Buffer::take(bool open_next) {
  Block* full = open_.load(std::memory_order_relaxed);
  if (open_next) {
    Block* next = full == &blocks_[0] ? &blocks_[1] : &blocks_[0];
    next->written.store(0, std::memory_order_relaxed);
    next->reserved.store(0, std::memory_order_release);
    open_.store(next, std::memory_order_release);
  } else {
    open_.store(nullptr, std::memory_order_release);
  }
  if (!full) return {};
  const size_t size = full->reserved.exchange(kClosed, std::memory_order_acq_rel);
  while (full->written.load(std::memory_order_acquire) != size) std::this_thread::yield();
  return {full->text, size};
}

}  // namespace QOL_LIB
