// How far the pool of send buffers grows, and how many are for each connection.
#include "derivuz/kyt_sdk/link/connection/buffer_pool.h"

#include <gtest/gtest.h>

#include <memory>
#include <utility>
#include <vector>

#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

namespace kyt_sdk_impl {
namespace {

void configure(uint16_t most_buffers) {
  const auto settings = default_config();
  settings->base_config_.max_mem_pool_capacity_ = most_buffers;
  set_config(settings);
}

constexpr size_t kMany = 10;

TEST(BufferPool, GrowsByStepsUpToWhatIsConfigured) {
  const struct {
    uint16_t configured;
    size_t buffers;
  } kCases[] = {{0, 16}, {15, 16}, {16, 32}, {100, 112}, {256, 256}, {1000, 256}};
  KytSdkReporter::instance().take_values();
  for (const auto& [configured, buffers] : kCases) {
    SCOPED_TRACE(configured);
    configure(configured);

    KytSdkBufMemPool pool;
    std::vector<KytSdkBufMemPool::Buffer> used;
    while (auto buffer = pool.allocate_buffer(kMany)) used.push_back(std::move(buffer));
    EXPECT_EQ(used.size(), buffers);
    EXPECT_EQ(pool.capacity(), buffers);
    EXPECT_EQ(KytSdkReporter::instance().value(KytSdkStatId::kPoolBuffers, 0), buffers);

    used.back()->write_position_ = 5;
    pool.release_buffer(std::move(used.back()));
    const auto again = pool.allocate_buffer(kMany);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->unread_size(), 0u);
    EXPECT_FALSE(pool.allocate_buffer(kMany));
  }
  EXPECT_EQ(KytSdkReporter::instance().value(KytSdkStatId::kPoolAtLimit, 0), 12u);
  set_config(default_config());
}

TEST(BufferPool, HasTwoForEachConnectionWhateverTheOthersHold) {
  configure(0);
  KytSdkBufMemPool pool;
  std::vector<KytSdkBufMemPool::Buffer> used;
  while (auto buffer = pool.allocate_buffer(kMany)) used.push_back(std::move(buffer));
  for (int connection = 0; connection < 100; ++connection) {
    for (const size_t present : {0, 1}) used.push_back(pool.allocate_buffer(present));
    ASSERT_TRUE(used.back());
  }
  set_config(default_config());
}

TEST(BufferPool, HasAPartForEachConnection) {
  const struct {
    uint16_t configured;
    size_t connections;
    size_t part;
  } kCases[] = {{256, 1, 160}, {256, 4, 40}, {256, 8, 20}, {256, 127, 2}, {0, 1, 10}, {0, 8, 2}};
  for (const auto& [configured, connections, part] : kCases) {
    configure(configured);
    EXPECT_EQ(KytSdkBufMemPool::part_of_each(connections), part) << connections;
  }
  set_config(default_config());
}

}  // namespace
}  // namespace kyt_sdk_impl
