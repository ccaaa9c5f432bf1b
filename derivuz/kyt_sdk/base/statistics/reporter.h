// KytSdkReporter holds the library's statistics. They are sent to the backend every five minutes,
// and start again from 0.
//
//   count(KytSdkStatId::kFramesReceived, command);
//
// Any thread may count at any time. Counting throws nothing. It takes no lock, except for an item
// that isn't there yet.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <vector>

#include "commlib/qollib/non_copyable.h"
#include "derivuz/kyt_sdk/base/statistics/stat_id.h"

namespace kyt_sdk_impl {

// Adds 1 for the library's own game.
void count(KytSdkStatId id, uint32_t sub_id = 0);

struct StatValue {
  uint32_t id;
  uint32_t game_id;
  uint32_t sub_id;  // kNoSubId if the counter isn't split
  uint64_t value;
};

class KytSdkReporter : public QOL_NON_Copyable {
 public:
  static constexpr uint32_t kNoSubId = 0xFFFFFFFE;  // stored in place of the sub id 0

  static KytSdkReporter& instance();

  // An id, a game id and a sub id together name an item. Modules bring ids of their own, which the
  // enumeration doesn't have. Returns 0, or -1 if there is no room for a new item.
  int32_t inc_stat(KytSdkStatId id, uint32_t game_id, uint32_t sub_id, uint64_t delta);
  int32_t set_stat(KytSdkStatId id, uint32_t game_id, uint32_t sub_id, uint64_t value);

  // Returns 0 if there is no such item.
  uint64_t value(KytSdkStatId id, uint32_t game_id, uint32_t sub_id = 0);

  // Sets two items of the library's own game: how many of 10,000 checks of texts timed out, and how
  // many of 10,000 checks of pictures.
  void calc_ratio_stat();

  // Returns all items, ordered by id, game id and sub id, and starts them again from 0. What other
  // threads count meanwhile is in this result or in the next one. If there is no room for further
  // items, those with the value 0 are removed.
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

  // Threads find items without a lock. So an item is never freed: a removed one is used again.
  std::array<std::atomic<Item*>, kBuckets> buckets_{};
  std::mutex mutex_;  // held to add items, to set them, and to take their values
  size_t item_count_ = 0;
  Item* removed_ = nullptr;  // a list, from which new items are taken
};

}  // namespace kyt_sdk_impl
