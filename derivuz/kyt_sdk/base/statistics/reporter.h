// KytSdkReporter: the library's statistics. They go to the backend every five minutes
// and start again from 0.
//
//   count(KytSdkStatId::kFramesReceived, command);
//
// Any thread counts at any time: it waits for no other one, and nothing is thrown.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <vector>

#include "commlib/qollib/non_copyable.h"
#include "derivuz/kyt_sdk/base/statistics/stat_id.h"

namespace kyt_sdk_impl {

// Counts one more for the SDK's own game.
void count(KytSdkStatId id, uint32_t sub_id = 0);

struct StatValue {
  uint32_t id;
  uint32_t game_id;
  uint32_t sub_id;  // kNoSubId for a counter that isn't split
  uint64_t value;
};

class KytSdkReporter : public QOL_NON_Copyable {
 public:
  static constexpr uint32_t kNoSubId = 0xFFFFFFFE;  // what sub id 0 is stored as

  static KytSdkReporter& instance();

  // Modules bring ids of their own, so an id need not be one of the enumeration's. 0, or -1
  // when the store holds as many items as it may, or there is no memory for a new one.
  int32_t inc_stat(KytSdkStatId id, uint32_t game_id, uint32_t sub_id, uint64_t delta);
  int32_t set_stat(KytSdkStatId id, uint32_t game_id, uint32_t sub_id, uint64_t value);

  // 0 for an item that nobody counted yet.
  uint64_t value(KytSdkStatId id, uint32_t game_id, uint32_t sub_id = 0);

  // Sets, for the SDK's own game, how many checks of texts and of pictures timed out.
  void calc_ratio_stat();

  // All items in the order of their keys. Each starts again from 0, and what others count
  // meanwhile is either in the result or in the next one. A full store then forgets the items that
  // nobody has counted since the last time.
  std::vector<StatValue> take_values();

 private:
  struct Key;
  class Item;
  static constexpr size_t kBuckets = 4096;
  static constexpr size_t kMostItems = 8192;

  KytSdkReporter() = default;
  Item* find(const Key& key) const;
  Item* find_or_add(const Key& key);
  Item* add(const Key& key);

  // Finding an item takes no lock, so its memory stays an item for good, also a forgotten one's.
  std::array<std::atomic<Item*>, kBuckets> buckets_{};
  std::mutex mutex_;  // held to add items, to set them, and to take their values
  size_t item_count_ = 0;
  Item* forgotten_ = nullptr;  // the first of those to be used again
};

}  // namespace kyt_sdk_impl
