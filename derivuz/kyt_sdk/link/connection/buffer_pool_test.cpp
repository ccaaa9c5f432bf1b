// How far the pool of send buffers grows, and who gets them.
#include "derivuz/kyt_sdk/link/connection/buffer_pool.h"

#include <gtest/gtest.h>

#include <memory>
#include <utility>
#include <vector>

#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"

namespace kyt_sdk_impl {
namespace {

TEST(BufferPool, GrowsByStepsUpToWhatIsConfigured) {
  const struct {
    uint16_t configured;
    size_t buffers;
    size_t for_one_proxy;
  } kCases[] = {{0, 16, 10},    {15, 16, 10},    {16, 32, 20},
                {100, 112, 70}, {256, 256, 160}, {1000, 256, 160}};
  KytSdkReporter::instance().take_values();
  for (const auto& [configured, buffers, for_one_proxy] : kCases) {
    SCOPED_TRACE(configured);
    const auto settings = default_config();
    settings->base_config_.max_mem_pool_capacity_ = configured;
    set_config(settings);

    KytSdkBufMemPool pool;
    std::vector<KytSdkBufMemPool::Buffer> used;
    while (auto buffer = pool.allocate_buffer(kDataProxy)) used.push_back(std::move(buffer));
    EXPECT_EQ(used.size(), for_one_proxy);
    while (auto buffer = pool.allocate_buffer(kBusiProxy)) used.push_back(std::move(buffer));
    EXPECT_EQ(used.size(), buffers);
    EXPECT_EQ(pool.capacity(), buffers);
    EXPECT_EQ(KytSdkReporter::instance().value(KytSdkStatId::kPoolBuffers, 0), buffers);

    used.back()->write_position_ = 5;
    pool.release_buffer(std::move(used.back()));
    const auto again = pool.allocate_buffer(kBusiProxy);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->unread_size(), 0u);
    EXPECT_FALSE(pool.allocate_buffer(kBusiProxy));
  }
  EXPECT_EQ(KytSdkReporter::instance().value(KytSdkStatId::kPoolAtLimit, 0), 12u);
  set_config(default_config());
}

}  // namespace
}  // namespace kyt_sdk_impl
