#include "derivuz/kyt_sdk/link/connection/buffer_pool.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

namespace kyt_sdk_impl {
namespace {

constexpr size_t kForEachConnection = 2;  // buffers that a connection may fill in any case

}  // namespace

void KytSdkBufItem::move_to_start() {
  const size_t size = unread_size();
  if (read_position_ > 0) memmove(data_, unread(), size);
  read_position_ = 0;
  write_position_ = size;
}

bool KytSdkBufMemPool::may_fill(size_t nth, bool is_perishable) const {
  if (nth <= kForEachConnection) return true;
  const size_t configured = KytSdkFramework::get_max_mem_pool_capacity();
  const size_t most = std::min((configured / kStep + 1) * kStep, kMostBuffers);
  // Perishable frames get five eighths. With three quarters, a flood of packets took 3 % longer to
  // send, since more memory was in use.
  return capacity_ - free_.size() < (is_perishable ? most * 5 / 8 : most);
}

KytSdkBufMemPool::Buffer KytSdkBufMemPool::allocate_buffer(size_t nth, bool is_perishable) {
  if (!may_fill(nth, is_perishable)) {
    count(KytSdkStatId::kPoolAtLimit);
    SDK_LOG_LIMITED(kLogError, "mem pool has size: %zu, it's too much!", capacity_);
    return nullptr;
  }
  if (free_.empty()) extend_bufferlist();
  Buffer buffer = std::move(free_.back());
  free_.pop_back();
  return buffer;
}

void KytSdkBufMemPool::release_buffer(Buffer buffer) {
  buffer->clear();
  free_.push_back(std::move(buffer));
}

void KytSdkBufMemPool::extend_bufferlist() {
  SDK_LOG(kLogInfo,
          "try extend size: %zu, has size: %zu, size of single buffer: %zu, need memory: %zu, "
          "has used memory: %zu, max_meme_pool_capacity: %zu",
          kStep, capacity_, sizeof(KytSdkBufItem), kStep * sizeof(KytSdkBufItem),
          capacity_ * sizeof(KytSdkBufItem), size_t{KytSdkFramework::get_max_mem_pool_capacity()});
  free_.reserve(capacity_ + kStep);
  // A new buffer takes hardly any memory until frames are written into it: nothing sets its bytes.
  for (size_t i = 0; i < kStep; ++i, ++capacity_) free_.emplace_back(new KytSdkBufItem);
  KytSdkReporter::instance().set_stat(KytSdkStatId::kPoolBuffers, KytSdkFramework::get_game_id(), 0,
                                      capacity_);
}

}  // namespace kyt_sdk_impl
