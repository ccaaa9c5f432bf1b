// PendingList is what a PendingTable does, without the kind of its requests: see there.
//
// The game's many threads only add, and the one that drives proc only takes, so the two sides share
// no lock. Entries travel between them on two stacks that are always emptied whole:
//
//   spare ──▶ filled by the game's thread ──▶ arrived ──▶ by number, and by deadline
//     ▲                                                           │
//     └──────────────────── returned ◀──────── answered ◀─────────┘
#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <mutex>

#include "commlib/comm/protocol/account.ksb.h"
#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"

namespace kyt_sdk_impl {

// What every request that waits has.
class PendingEntry {
 public:
  virtual ~PendingEntry() = default;

  // Called when the request has gone and the entry is kept for another: lets go of what is large.
  virtual void retire() noexcept {}

 private:
  friend class PendingList;

  // All that the list reads lies together, in front.
  std::chrono::milliseconds timeout_{};
  QOL_Time_Value deadline_;           // uptime
  PendingEntry* next_ = nullptr;      // on a stack, or in its lane
  PendingEntry* previous_ = nullptr;  // in its lane
  PendingEntry* next_in_bucket_ = nullptr;
  uint8_t lane_ = 0;

 public:
  uint32_t seq_ = 0;
  AccountRecord account_ = {};
};

class PendingList : public QOL_NON_Copyable {
 public:
  PendingList() = default;
  ~PendingList();

  // They begin with 1, and none is 0.
  uint32_t next_seq();

  // The way in: a place, an entry for it, and then arrive(), or give_back() for both.
  bool claim_place(size_t capacity);
  void free_place() { --size_; }
  PendingEntry* take_spare();  // or null
  void arrive(PendingEntry* entry, std::chrono::milliseconds timeout);

  // The ways out; null for none. An entry keeps its place until it is given back.
  PendingEntry* take(uint32_t seq, const std::function<bool(const AccountId&)>& is_its_player);
  PendingEntry* take_due(QOL_Time_Value uptime);
  PendingEntry* take_first();
  void put_back(PendingEntry* entry) noexcept;
  void give_back(PendingEntry* entry) noexcept;

  size_t size() const { return size_; }
  void for_each(const std::function<void(const PendingEntry&)>& visit);
  void free_spares();
  void clear();

 private:
  static constexpr size_t kCacheLine = 64;
  using Stack = std::atomic<PendingEntry*>;

  // Requests with the same time-out come due in the order in which they came.
  struct Lane {
    PendingEntry* first = nullptr;
    PendingEntry* last = nullptr;
  };

  static void push(Stack* stack, PendingEntry* entry);
  void admit_arrived();
  void link(PendingEntry* entry);
  PendingEntry* unlink(PendingEntry* entry);
  uint8_t lane_for(std::chrono::milliseconds timeout) const;
  PendingEntry* earliest() const;
  PendingEntry*& bucket(uint32_t seq) { return buckets_[seq % buckets_.size()]; }

  alignas(kCacheLine) std::atomic<uint32_t> last_seq_{0};
  Stack arrived_{nullptr};
  std::mutex spare_mutex_;
  PendingEntry* spare_ = nullptr;

  alignas(kCacheLine) std::atomic<size_t> size_{0};
  Stack returned_{nullptr};

  alignas(kCacheLine) std::mutex mutex_;  // of those who take: guards all below
  std::array<Lane, 4> lanes_;
  std::array<PendingEntry*, 16384> buckets_{};
};

}  // namespace kyt_sdk_impl
