#include "derivuz/kyt_sdk/link/pipe.h"

#include "commlib/ksb/runtime/byte_order.h"
#include "derivuz/kyt_sdk/base/log.h"
#include "derivuz/kyt_sdk/link/light_frame.h"

namespace kyt_sdk_impl {

using QOL_LIB::shm_dequechunk;

namespace {

// The mutex is held for a copy, which takes less time than falling asleep and waking does. So
// a sender pauses first, longer each time, and leaves the others to their work: eight senders
// get nearly twice as many frames through as when they sleep at once.
std::unique_lock<std::mutex> lock_for_a_copy(std::mutex& mutex) {
  std::unique_lock guard(mutex, std::try_to_lock);
  for (const int pauses : {4, 32, 256, 2048}) {
    if (guard) return guard;
    for (int i = 0; i < pauses; ++i) __builtin_ia32_pause();
    (void)guard.try_lock();
  }
  if (!guard) guard.lock();
  return guard;
}

}  // namespace

bool KYT_SDK_Thread_Bus_Pipe::open(size_t size) {
  auto block = std::make_unique_for_overwrite<uint64_t[]>(
      shm_dequechunk::alloc_size(size) / sizeof(uint64_t) + 1);
  auto ring = shm_dequechunk::initialize(size, kLongestFrame, block.get());
  if (!ring) return false;
  const std::scoped_lock guard(push_mutex_, pop_mutex_);
  size_ = size;
  block_ = std::move(block);
  ring_ = std::move(ring);
  return true;
}

void KYT_SDK_Thread_Bus_Pipe::close() {
  const std::scoped_lock guard(push_mutex_, pop_mutex_);
  size_ = 0;
  ring_.reset();
  block_.reset();
}

size_t KYT_SDK_Thread_Bus_Pipe::size() const {
  const std::lock_guard guard(push_mutex_);
  return size_;
}

bool KYT_SDK_Thread_Bus_Pipe::push(const void* frame) {
  size_t free_bytes = 0;
  {
    const auto guard = lock_for_a_copy(push_mutex_);
    if (!ring_) return false;
    if (ring_->push_back_frame(frame)) return true;
    free_bytes = ring_->free_bytes();
  }
  SDK_LOG_LIMITED(kLogError, "free size: %zu, node size: %u", free_bytes,
                  ksb::load<uint32_t>(frame));
  return false;
}

bool KYT_SDK_Thread_Bus_Pipe::pop(void* frame) {
  const std::lock_guard guard(pop_mutex_);
  return ring_ && ring_->pop_front(frame);
}

size_t KYT_SDK_Thread_Bus_Pipe::drain(size_t most,
                                      const std::function<bool(const void* frame)>& take) {
  const std::lock_guard guard(pop_mutex_);
  return ring_ ? ring_->drain(most, take) : 0;
}

}  // namespace kyt_sdk_impl
