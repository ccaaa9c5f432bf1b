/*
 * Collects lines in waiting_ under the lock until take() swaps them into taken_. The two texts
 * change places each time, so the memory reserved by open() is used again.
 */
#include "commlib/qollib/log/log_buffer.h"

namespace QOL_LIB {
namespace {

constexpr size_t kCapacity = 256 << 10;
constexpr size_t kWakeUpSize = kCapacity / 4;

}  // namespace

bool QOL_LogTrace_Buffer::put(std::string_view line) {
  const std::lock_guard guard(mutex_);
  // waiting_ never grows beyond kCapacity, so this subtraction can't wrap around.
  if (!is_open_ || line.size() > kCapacity - waiting_.size()) return false;
  const bool woke_up_before = waiting_.size() >= kWakeUpSize;
  waiting_ += line;
  // Only the line that crosses 64 KiB notifies; later ones would wake nobody new.
  if (!woke_up_before && waiting_.size() >= kWakeUpSize) wake_up_.notify_one();
  return true;
}

bool QOL_LogTrace_Buffer::wait(std::chrono::microseconds interval) {
  std::unique_lock guard(mutex_);
  wake_up_.wait_for(guard, interval,
                    [this] { return !is_open_ || waiting_.size() >= kWakeUpSize; });
  return is_open_;
}

void QOL_LogTrace_Buffer::close() {
  const std::lock_guard guard(mutex_);
  is_open_ = false;
  wake_up_.notify_one();
}

void QOL_LogTrace_Buffer::open() {
  taken_.reserve(kCapacity);
  const std::lock_guard guard(mutex_);
  waiting_.reserve(kCapacity);
  is_open_ = true;
}

std::string_view QOL_LogTrace_Buffer::take() {
  taken_.clear();
  const std::lock_guard guard(mutex_);
  taken_.swap(waiting_);
  return taken_;
}

}  // namespace QOL_LIB
