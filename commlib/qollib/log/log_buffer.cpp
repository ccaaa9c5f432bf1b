#include "commlib/qollib/log/log_buffer.h"

namespace QOL_LIB {
namespace {

constexpr size_t kMuch = 64 << 10;
constexpr size_t kMost = 256 << 10;

}  // namespace

bool QOL_LogTrace_Buffer::put(std::string_view line) {
  const std::lock_guard guard(mutex_);
  if (!is_open_ || line.size() > kMost - waiting_.size()) return false;
  const bool was_much = waiting_.size() >= kMuch;
  waiting_ += line;
  if (!was_much && waiting_.size() >= kMuch) much_waits_.notify_one();
  return true;
}

bool QOL_LogTrace_Buffer::wait(std::chrono::microseconds interval) {
  std::unique_lock guard(mutex_);
  much_waits_.wait_for(guard, interval, [this] { return !is_open_ || waiting_.size() >= kMuch; });
  return is_open_;
}

void QOL_LogTrace_Buffer::close() {
  const std::lock_guard guard(mutex_);
  is_open_ = false;
  much_waits_.notify_one();
}

void QOL_LogTrace_Buffer::open() {
  taken_.reserve(kMost);
  const std::lock_guard guard(mutex_);
  waiting_.reserve(kMost);
  is_open_ = true;
}

std::string_view QOL_LogTrace_Buffer::take() {
  taken_.clear();
  const std::lock_guard guard(mutex_);
  taken_.swap(waiting_);
  return taken_;
}

}  // namespace QOL_LIB
