// How far the pool of send buffers grows, and who may fill them.
#include "derivuz/kyt_sdk/link/connection/buffer_pool.h"

#include <gtest/gtest.h>

#include <utility>
#include <vector>

#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

namespace kyt_sdk_impl {
namespace {

using Buffers = std::vector<KytSdkBufMemPool::Buffer>;

void configure(uint16_t most_buffers) {
  const auto settings = default_config();
  settings->base_config_.max_mem_pool_capacity_ = most_buffers;
  set_config(settings);
}

// Takes buffers as one connection, until it gets no more.
void fill(KytSdkBufMemPool& pool, bool is_perishable, Buffers* used) {
  // The number passed on goes on from the buffers already held, so a second call with the other
  // kind continues the same connection's queue.
  while (auto buffer = pool.allocate_buffer(used->size() + 1, is_perishable))
    used->push_back(std::move(buffer));
}

TEST(BufferPool, GrowsByStepsUpToWhatIsConfigured) {
  // With 100 configured, the limit is (100 / 16 + 1) * 16 = 112 buffers, and perishable frames get
  // 112 * 5 / 8 = 70. From 256 on, kMostBuffers caps the limit.
  const struct {
    uint16_t configured;
    size_t for_perishable;
    size_t buffers;
  } kCases[] = {{0, 10, 16},    {15, 10, 16},    {16, 20, 32},
                {100, 70, 112}, {256, 160, 256}, {1000, 160, 256}};
  // The refusals are compared exactly at the end, so counts from earlier tests must not be among
  // them.
  KytSdkReporter::instance().take_values();
  for (const auto& [configured, for_perishable, buffers] : kCases) {
    SCOPED_TRACE(configured);
    configure(configured);

    KytSdkBufMemPool pool;
    Buffers used;
    fill(pool, true, &used);
    EXPECT_EQ(used.size(), for_perishable);
    EXPECT_FALSE(pool.may_fill(used.size(), true)) << "its last buffer takes no perishable frame";
    fill(pool, false, &used);
    EXPECT_EQ(used.size(), buffers);
    EXPECT_EQ(pool.capacity(), buffers);
    EXPECT_EQ(KytSdkReporter::instance().value(KytSdkStatId::kPoolBuffers, 0), buffers);

    // Makes the buffer look used. The pool hands out the buffer released last, so the same one
    // comes back and must be empty.
    used.back()->write_position_ = 5;
    pool.release_buffer(std::move(used.back()));
    const auto again = pool.allocate_buffer(buffers, false);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->unread_size(), 0u);
    EXPECT_FALSE(pool.allocate_buffer(buffers, false));
  }
  // Both calls of fill() end with a refusal, and the last allocation is the third. may_fill()
  // counts nothing.
  const size_t refused = 3 * std::size(kCases);  // each case asks three times in vain
  EXPECT_EQ(KytSdkReporter::instance().value(KytSdkStatId::kPoolAtLimit, 0), refused);
  set_config(default_config());
}

TEST(BufferPool, HasTwoForEachConnectionWhateverTheOthersHold) {
  set_config(default_config());
  KytSdkBufMemPool pool;
  Buffers used;
  fill(pool, false, &used);
  for (int connection = 0; connection < 100; ++connection) {
    for (const size_t nth : {1, 2}) used.push_back(pool.allocate_buffer(nth, true));
    ASSERT_TRUE(used.back());
  }
  // The pool now has 464 buffers, 256 + 13 * 16, but the limit applies to those in use, so one
  // queue still gets only 256.
  for (auto& buffer : used) pool.release_buffer(std::move(buffer));
  used.clear();
  fill(pool, false, &used);
  EXPECT_EQ(used.size(), KytSdkBufMemPool::kMostBuffers) << "a queue has no place for more";
}

}  // namespace
}  // namespace kyt_sdk_impl
