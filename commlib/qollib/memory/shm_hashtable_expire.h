// shm_hashtable_expire: a hash table of fixed size inside one block of memory. Each entry has a
// time stamp, so that entries can be removed once they are too old.
//
//   struct User { uint32_t uin; int32_t status; };
//   struct UserUin { uint32_t operator()(const User& user) const { return user.uin; } };
//   struct UserLeft { bool operator()(User& user) const { return true; } };  // true: remove it
//   using Users = shm_hashtable_expire<User, uint32_t, smem_hash<uint32_t>, UserUin,
//                                      std::equal_to<uint32_t>, UserLeft>;
//
//   std::vector<uint64_t> block(Users::alloc_size(100000) / 8 + 1);
//   auto users = Users::initialize(100000, block.data());
//   users->insert({uin, status}, now);
//   users->touch(uin, now);          // was active again
//   users->expire(now - one_day);    // asks UserLeft about each older entry
//
// Entries are kept in the order in which they were inserted or touched. Never pass an earlier time
// stamp than the last one: `expire` begins at the oldest entry and stops at the first one that
// isn't due. No operation allocates memory. A value never moves, so a pointer to it is good until
// its entry is removed.
//
// The table takes no lock. Several threads may call `find` at the same time, but during any other
// operation only one thread may use the table. The time-out object runs inside `expire` and
// `force_expire`. Of the table's operations, it may use `find`, `touch` and `erase`.
//
// The block holds node numbers, no addresses: another process, or this one after a restart, can
// take the table over. If damaged numbers lead an operation out of the table or in a circle, the
// operation ends and marks the table as damaged.
#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>

#include "commlib/qollib/memory/table_nodes.h"
#include "commlib/qollib/memory/used_rate_alarm.h"

namespace QOL_LIB {

// A key that is its own hash.
template <typename K>
struct smem_hash {
  uint32_t operator()(K key) const { return key; }
};

// ExtractKey returns the key of a value. TimeOut is called with a value that is due: if it returns
// true, the entry is removed; otherwise the entry becomes the newest one.
template <typename T, typename K, typename Hash, typename ExtractKey, typename EqualKey,
          typename TimeOut>
class shm_hashtable_expire {
  static_assert(std::is_trivially_copyable_v<T> && alignof(T) <= 8, "values are copied as bytes");

 public:
  class iterator {
   public:
    T& operator*() const { return table_->values_[node_]; }
    T* operator->() const { return &**this; }
    iterator& operator++() {
      node_ = table_->node_after(node_, ++steps_);
      return *this;
    }
    bool operator==(const iterator& other) const {
      return node_ == other.node_ && table_ == other.table_;
    }

    // The entry's place in the table, from 0; -1 for the end.
    int64_t node() const { return node_; }

   private:
    friend shm_hashtable_expire;
    iterator(int64_t node, shm_hashtable_expire* table) : node_(node), table_(table) {}

    int64_t node_;
    uint64_t steps_ = 0;
    shm_hashtable_expire* table_;
  };

  // Returns the size of the block that a table with room for `requested` entries needs.
  static uint64_t alloc_size(uint64_t requested) {
    const uint64_t nodes = suggest_node_count(requested);
    return sizeof(Header) + NodeLists::alloc_size(nodes) +
           nodes * (sizeof(*buckets_) + sizeof(*chain_) + sizeof(*stamps_) + sizeof(T));
  }

  // Makes an empty table in `block`, or, with `restore`, takes over the table that stands there.
  // Returns null if that table has another size, or if the block is not aligned to 8 bytes.
  static std::unique_ptr<shm_hashtable_expire> initialize(uint64_t requested, void* block,
                                                          bool restore = false) {
    const uint64_t nodes = suggest_node_count(requested);
    const uint64_t size = alloc_size(requested);
    auto* header = static_cast<Header*>(block);
    if (reinterpret_cast<uintptr_t>(block) % alignof(Header) != 0) return nullptr;
    if (restore && (header->total_size_ != size || header->node_count_ != nodes)) return nullptr;

    std::unique_ptr<shm_hashtable_expire> table(new shm_hashtable_expire(header, nodes));
    if (!restore) {
      header->total_size_ = size;
      header->node_count_ = nodes;
      table->clear();
    }
    return table;
  }

  // Adds a copy of `value` as the newest entry, and returns the entry and true. If the key has an
  // entry already, returns that entry, which stays as it is, and false. If the table is full,
  // returns `end()` and false.
  std::pair<iterator, bool> insert(const T& value, uint64_t stamp) {
    check_used_rate();
    const K& key = ExtractKey()(value);
    if (const int64_t* link = find_link(key)) return {at(*link), false};

    const int64_t node = checked(lists_.front(NodeLists::kFree));
    if (node == kNone || !move_to_front(NodeLists::kUsed, node)) return {end(), false};
    values_[node] = value;
    stamps_[node] = stamp;
    int64_t& bucket = *bucket_of(key);
    chain_[node] = bucket;
    bucket = node;
    ++header_->used_count_;
    --header_->free_count_;
    return {at(node), true};
  }

  iterator find(const K& key) {
    const int64_t* link = find_link(key);
    return link ? at(*link) : end();
  }

  // Makes the entry of `key` the newest one. Returns false if there is no such entry.
  bool touch(const K& key, uint64_t stamp) {
    const int64_t* link = find_link(key);
    if (!link || !move_to_front(NodeLists::kUsed, *link)) return false;
    stamps_[*link] = stamp;
    return true;
  }

  // Each returns false if there is no such entry.
  bool erase(const K& key) { return erase_at(find_link(key)); }
  bool erase(iterator entry) {
    if (!is_node(entry.node_)) return false;
    return erase_at(find_link(bucket_of(ExtractKey()(*entry)),
                              [&](int64_t node) { return node == entry.node_; }));
  }

  // For a loop over all entries, in no useful order. The loop must not erase any.
  iterator begin() { return at(checked(first_node_from(0))); }
  iterator end() { return at(kNone); }

  // Calls the time-out object once for each entry whose stamp is `time` or earlier, the oldest
  // first. Returns how many entries were removed.
  uint64_t expire(uint64_t time) {
    uint64_t removed = 0;
    for (uint64_t to_offer = std::min(used_count(), node_count_); to_offer > 0; --to_offer) {
      const int64_t node = oldest();
      if (node == kNone || stamps_[node] > time) break;
      if (TimeOut()(values_[node])) {
        if (!remove_oldest(node)) break;
        ++removed;
      } else {
        const int64_t newest = checked(lists_.front(NodeLists::kUsed));
        if (newest == kNone) break;  // the time-out object has removed the last entry itself
        touch(ExtractKey()(values_[node]), stamps_[newest]);
        if (oldest() == node) break;  // it is the only entry, or its links are damaged
      }
    }
    return removed;
  }

  // Removes the `count` oldest entries, whatever their stamps are. The time-out object is called
  // for each of them, but its answer doesn't count. With `then_expire`, `expire` follows with the
  // stamp of the last removed entry. Returns how many entries were removed.
  uint64_t force_expire(uint64_t count, bool then_expire) {
    uint64_t removed = 0;
    uint64_t last_stamp = 0;
    for (int64_t node = oldest(); node != kNone && removed < count; node = oldest()) {
      last_stamp = stamps_[node];
      TimeOut()(values_[node]);
      if (!remove_oldest(node)) break;
      ++removed;
    }
    if (then_expire && count > 0) removed += expire(last_stamp);
    return removed;
  }

  void clear() {
    header_->free_count_ = node_count_;
    header_->used_count_ = 0;
    header_->reserved_ = 0;
    std::fill_n(buckets_, node_count_, kNone);
    std::fill_n(chain_, node_count_, kNone);
    std::fill_n(stamps_, node_count_, 0);
    lists_.clear();
  }

  // Raises an alarm if the table is filling up (see used_rate_alarm.h): once a minute for all
  // tables of this type. Each `insert` does this.
  void check_used_rate() {
    static UsedRateAlarm alarm;
    alarm.check(header_->used_count_, node_count_);
  }

  uint64_t node_count() const { return node_count_; }
  uint64_t used_count() const { return header_->used_count_; }
  uint64_t free_count() const { return header_->free_count_; }
  bool damaged() const { return damaged_.load(std::memory_order_relaxed); }

 private:
  static constexpr int64_t kNone = NodeLists::kNone;

  // The beginning of the block. Behind it stand the arrays that the members below point to, in the
  // same order.
  struct Header {
    uint64_t total_size_;
    uint64_t node_count_;
    uint64_t free_count_;
    uint64_t used_count_;
    uint64_t reserved_;
  };

  shm_hashtable_expire(Header* header, uint64_t nodes)
      : node_count_(nodes),
        header_(header),
        buckets_(reinterpret_cast<int64_t*>(header + 1)),
        chain_(buckets_ + nodes),
        lists_(chain_ + nodes, nodes),
        stamps_(reinterpret_cast<uint64_t*>(reinterpret_cast<char*>(chain_ + nodes) +
                                            NodeLists::alloc_size(nodes))),
        values_(reinterpret_cast<T*>(stamps_ + nodes)) {}

  iterator at(int64_t node) { return iterator(node, this); }

  bool is_node(int64_t number) const { return static_cast<uint64_t>(number) < node_count_; }
  int64_t oldest() { return checked(lists_.back(NodeLists::kUsed)); }

  // The bucket is hash % node_count_. Two multiplications give the same for 32-bit numbers,
  // and make `find` a tenth faster than the division does.
  int64_t* bucket_of(const K& key) const {
    const uint32_t hash = Hash()(key);
    const uint64_t fraction = reciprocal_ * hash;
    return &buckets_[static_cast<unsigned __int128>(fraction) * node_count_ >> 64];
  }

  // Returns the place where the wanted node's number stands: the head of its bucket, or the chain_
  // element of the node before it. Returns null if the node is not in the bucket.
  template <typename IsWanted>
  int64_t* find_link(int64_t* link, IsWanted is_wanted) {
    for (uint64_t steps = 0; *link != kNone; ++steps) {
      const int64_t node = *link;
      if (!is_node(node) || steps == node_count_) {
        mark_damaged();
        return nullptr;
      }
      if (is_wanted(node)) return link;
      link = &chain_[node];
    }
    return nullptr;
  }
  int64_t* find_link(const K& key) {
    return find_link(bucket_of(key),
                     [&](int64_t node) { return EqualKey()(ExtractKey()(values_[node]), key); });
  }

  bool erase_at(int64_t* link) {
    if (!link || !move_to_front(NodeLists::kFree, *link)) return false;
    const int64_t node = *link;
    *link = chain_[node];
    chain_[node] = kNone;
    stamps_[node] = 0;
    --header_->used_count_;
    ++header_->free_count_;
    return true;
  }

  int64_t first_node_from(uint64_t bucket) {
    while (bucket < node_count_ && buckets_[bucket] == kNone) ++bucket;
    return bucket < node_count_ ? buckets_[bucket] : kNone;
  }

  int64_t node_after(int64_t node, uint64_t steps) {
    const int64_t next = chain_[node];
    if (next != kNone) return checked(next, steps);
    return checked(first_node_from(bucket_of(ExtractKey()(values_[node])) - buckets_ + 1), steps);
  }

  // Returns `number`, which stood in the block, or kNone if no node has that number. A walk over
  // all entries also gets kNone once it has taken as many steps as the table has nodes.
  int64_t checked(int64_t number, uint64_t steps = 0) {
    if (number == kNone || (is_node(number) && steps < node_count_)) return number;
    mark_damaged();
    return kNone;
  }

  bool move_to_front(NodeLists::List list, int64_t node) {
    if (lists_.move_to_front(list, node)) return true;
    mark_damaged();
    return false;
  }

  // Returns false if damaged links keep the entry in its place: the caller's loop would never end.
  bool remove_oldest(int64_t node) {
    erase(at(node));
    if (oldest() == node) mark_damaged();
    return oldest() != node;
  }

  void mark_damaged() { damaged_.store(true, std::memory_order_relaxed); }

  const uint64_t node_count_;  // a copy, since another process could change the header
  const uint64_t reciprocal_ = ~uint64_t{0} / node_count_ + 1;  // 2^64 / node_count_
  Header* const header_;
  int64_t* const buckets_;  // the first node of each bucket's chain
  int64_t* const chain_;    // for each node, the next one in its bucket
  NodeLists lists_;
  uint64_t* const stamps_;
  T* const values_;
  std::atomic<bool> damaged_{false};
};

}  // namespace QOL_LIB
