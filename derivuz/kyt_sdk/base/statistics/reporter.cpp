// A thread that counts looks for its item in the list of a bucket, without a lock. Meanwhile other
// threads may add items to the list and remove some. This is safe, because:
//
// - an item is complete before the list leads to it;
// - an item is never freed. If a thread stands at an item that is just being removed, it gets into
//   another list, finds nothing there, and comes to the end of that one: removed items have no key;
// - a thread that has found nothing looks again with the mutex. Then no list changes.
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

#include <algorithm>
#include <new>
#include <tuple>
#include <type_traits>
#include <utility>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"

namespace kyt_sdk_impl {
namespace {

constexpr size_t kCacheLine = 64;

// A number to which many threads add. It has several parts, over which the threads are spread,
// since threads that write to the same place slow each other down.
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

  size_t bucket() const {
    constexpr uint64_t kMix = 0x9E3779B97F4A7C15;  // spreads neighbouring numbers
    const uint64_t mixed = ((uint64_t{id} << 32 | sub_id) * kMix ^ game_id) * kMix;
    return (mixed >> 32) % kBuckets;
  }
};

// count_ only grows, and the item's value is count_ - zero_. To start again from 0, take_value()
// sets zero_ to the count. So nothing is lost that other threads add meanwhile.
//
// A removed item may get another key while a thread still holds it. What that thread adds then is
// lost, or counts for the other key.
class KytSdkReporter::Item {
 public:
  void begin(const Key& key) {
    id_ = key.id;
    game_id_ = key.game_id;
    sub_id_ = key.sub_id;
    take_value();
  }

  bool has(const Key& key) const {
    constexpr auto kRelaxed = std::memory_order_relaxed;
    return id_.load(kRelaxed) == key.id && sub_id_.load(kRelaxed) == key.sub_id &&
           game_id_.load(kRelaxed) == key.game_id;
  }

  void lose_key() { sub_id_ = 0; }  // no key has the sub id 0

  void add(uint64_t delta) { count_.add(delta); }

  // The caller of these functions must hold the mutex.
  uint64_t value() const { return count_.sum() - zero_; }
  void set_value(uint64_t value) { zero_ = count_.sum() - value; }
  StatValue take_value() {
    const uint64_t sum = count_.sum();
    return {id_, game_id_, sub_id_, sum - std::exchange(zero_, sum)};
  }

  std::atomic<Item*> next{nullptr};

 private:
  std::atomic<uint32_t> id_{0}, game_id_{0}, sub_id_{0};
  uint64_t zero_ = 0;
  SplitCounter count_;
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
  item->add(delta);
  return 0;
}

int32_t KytSdkReporter::set_stat(KytSdkStatId id, uint32_t game_id, uint32_t sub_id,
                                 uint64_t value) {
  const Key key(id, game_id, sub_id);
  if (!find_or_add(key)) return -1;
  const std::lock_guard guard(mutex_);
  if (Item* item = find(key)) item->set_value(value);  // if not, it has just been removed
  return 0;
}

uint64_t KytSdkReporter::value(KytSdkStatId id, uint32_t game_id, uint32_t sub_id) {
  const std::lock_guard guard(mutex_);
  const Item* item = find({id, game_id, sub_id});
  return item ? item->value() : 0;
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
    // The part can be larger than the whole: a check that times out now may have begun before the
    // last report.
    const uint64_t ratio = part >= whole ? (part > 0 ? kAll : 0) : part * kAll / whole;
    set_stat(each.ratio, game_id, 0, ratio);
  }
}

std::vector<StatValue> KytSdkReporter::take_values() {
  std::vector<StatValue> values;
  {
    const std::lock_guard guard(mutex_);
    values.reserve(item_count_);
    // A peer that sends random commands can use up all items. Without this, they would stay in use
    // for ever.
    const bool is_full = item_count_ == kMostItems;
    for (auto& bucket : buckets_) {
      for (std::atomic<Item*>* link = &bucket; Item* const item = *link;) {
        values.push_back(item->take_value());
        if (is_full && values.back().value == 0) {
          *link = item->next.load();
          item->lose_key();
          item->next = std::exchange(removed_, item);
          --item_count_;
        } else {
          link = &item->next;
        }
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
  while (item && !item->has(key)) item = item->next.load(std::memory_order_acquire);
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
  Item* const item = removed_ ? std::exchange(removed_, removed_->next) : new (std::nothrow) Item;
  if (!item) return nullptr;
  item->begin(key);
  auto& bucket = buckets_[key.bucket()];
  item->next = bucket.load();
  bucket = item;
  ++item_count_;
  return item;
}

void count(KytSdkStatId id, uint32_t sub_id) {
  KytSdkReporter::instance().inc_stat(id, KytSdkFramework::get_game_id(), sub_id, 1);
}

}  // namespace kyt_sdk_impl
