#include "derivuz/kyt_sdk/base/statistics/reporter.h"

#include <algorithm>
#include <compare>
#include <new>
#include <tuple>
#include <type_traits>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"

namespace kyt_sdk_impl {
namespace {

constexpr size_t kCacheLine = 64;

// A number that many threads add to. Each adds to a part of its own, since threads that
// write to one place wait for each other.
class SplitCounter {
 public:
  void add(uint64_t delta) {
    parts_[this_threads_part()].count.fetch_add(delta, std::memory_order_relaxed);
  }

  uint64_t sum() const {
    uint64_t sum = 0;
    for (const Part& part : parts_) sum += part.count.load(std::memory_order_relaxed);
    return sum;
  }

 private:
  static constexpr size_t kParts = 16;
  struct alignas(kCacheLine) Part {
    std::atomic<uint64_t> count{0};
  };

  static size_t this_threads_part() {
    static std::atomic<size_t> threads{0};
    thread_local const size_t part = threads++ % kParts;
    return part;
  }

  std::array<Part, kParts> parts_;
};

}  // namespace

struct KytSdkReporter::Key {
  uint32_t id;
  uint32_t game_id;
  uint32_t sub_id;

  Key(KytSdkStatId id, uint32_t game_id, uint32_t sub_id)
      : id(static_cast<uint32_t>(id)), game_id(game_id), sub_id(sub_id ? sub_id : kNoSubId) {}
  auto operator<=>(const Key&) const = default;

  size_t bucket() const {
    constexpr uint64_t kMix = 0x9E3779B97F4A7C15;  // spreads neighbouring numbers
    const uint64_t mixed = ((uint64_t{id} << 32 | sub_id) * kMix ^ game_id) * kMix;
    return (mixed >> 32) % kBuckets;
  }
};

// The value is the count less what it was when the value was last 0. So starting from 0
// again doesn't touch the count, and no thread's addition is lost.
struct KytSdkReporter::Item {
  explicit Item(const Key& key, Item* next) : key(key), next(next) {}

  const Key key;
  Item* const next;
  uint64_t zero = 0;  // guarded by the reporter's mutex
  SplitCounter count;
};

KytSdkReporter& KytSdkReporter::instance() {
  static_assert(std::is_trivially_destructible_v<KytSdkReporter>, "it outlives all who count");
  static constinit KytSdkReporter reporter;
  return reporter;
}

int32_t KytSdkReporter::inc_stat(KytSdkStatId id, uint32_t game_id, uint32_t sub_id,
                                 uint64_t delta) {
  Item* item = find_or_add({id, game_id, sub_id});
  if (!item) return -1;
  item->count.add(delta);
  return 0;
}

int32_t KytSdkReporter::set_stat(KytSdkStatId id, uint32_t game_id, uint32_t sub_id,
                                 uint64_t value) {
  Item* item = find_or_add({id, game_id, sub_id});
  if (!item) return -1;
  const std::lock_guard guard(mutex_);
  item->zero = item->count.sum() - value;
  return 0;
}

uint64_t KytSdkReporter::value(KytSdkStatId id, uint32_t game_id, uint32_t sub_id) {
  const std::lock_guard guard(mutex_);
  const Item* item = find({id, game_id, sub_id});
  return item ? item->count.sum() - item->zero : 0;
}

void KytSdkReporter::calc_ratio_stat() {
  constexpr uint64_t kAll = 10000;
  constexpr struct {
    KytSdkStatId ratio, part, whole;
  } kRatios[] = {
      {KytSdkStatId::kInputTimeoutRatio, KytSdkStatId::kInputsTimedOut,
       KytSdkStatId::kInputsCached},
      {KytSdkStatId::kPictureTimeoutRatio, KytSdkStatId::kPicturesTimedOut,
       KytSdkStatId::kPicturesCached},
  };
  const uint32_t game_id = KytSdkFramework::get_game_id();
  for (const auto& each : kRatios) {
    const uint64_t part = value(each.part, game_id);
    const uint64_t whole = value(each.whole, game_id);
    // Time-outs may belong to checks that an earlier report counted.
    const uint64_t ratio = part >= whole ? (part > 0 ? kAll : 0) : part * kAll / whole;
    set_stat(each.ratio, game_id, 0, ratio);
  }
}

std::vector<StatValue> KytSdkReporter::take_values() {
  std::vector<StatValue> values;
  {
    const std::lock_guard guard(mutex_);
    values.reserve(item_count_);
    for (const auto& bucket : buckets_) {
      for (Item* item = bucket; item; item = item->next) {
        const uint64_t sum = item->count.sum();
        values.push_back({item->key.id, item->key.game_id, item->key.sub_id, sum - item->zero});
        item->zero = sum;
      }
    }
  }
  std::ranges::sort(values, {}, [](const StatValue& value) {
    return std::tuple(value.id, value.game_id, value.sub_id);
  });
  for (const StatValue& value : values)
    SDK_LOG(kLogDebug, "clear item id %u_%u_%u", value.id, value.game_id, value.sub_id);
  return values;
}

KytSdkReporter::Item* KytSdkReporter::find(const Key& key) const {
  Item* item = buckets_[key.bucket()].load(std::memory_order_acquire);
  while (item && item->key != key) item = item->next;
  return item;
}

KytSdkReporter::Item* KytSdkReporter::find_or_add(const Key& key) {
  if (Item* item = find(key)) return item;
  if (Item* item = add(key)) return item;
  SDK_LOG_LIMITED(kLogError, "fail to add new stat item into map, size: %zu", kMostItems);
  return nullptr;
}

KytSdkReporter::Item* KytSdkReporter::add(const Key& key) {
  const std::lock_guard guard(mutex_);
  if (Item* item = find(key)) return item;  // another thread was faster
  if (item_count_ == kMostItems) return nullptr;
  auto& bucket = buckets_[key.bucket()];
  auto* const item = new (std::nothrow) Item(key, bucket);
  if (!item) return nullptr;
  ++item_count_;
  bucket.store(item, std::memory_order_release);
  return item;
}

void count(KytSdkStatId id, uint32_t sub_id) {
  KytSdkReporter::instance().inc_stat(id, KytSdkFramework::get_game_id(), sub_id, 1);
}

}  // namespace kyt_sdk_impl
