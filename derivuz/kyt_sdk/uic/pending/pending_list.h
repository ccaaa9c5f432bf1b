// PendingList does the work of a PendingTable, for requests of any kind. pending_table.h tells what
// it is for.
//
// Many threads of the game add requests, and one thread takes them out: the one that drives proc.
// The two sides share no lock. Entries travel between them on two stacks, "arrived" and "returned",
// which are always emptied whole:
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

// What all kinds of requests have in common.
class PendingEntry {
 public:
  virtual ~PendingEntry() = default;

  // Frees large members. It is called when the request has been answered, and the entry is kept for
  // another request.
  virtual void retire() noexcept {}

 private:
  friend class PendingList;

  // The members that the list reads stand together, and so share a few cache lines.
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

  // Returns 1, 2 and so on, but never 0.
  uint32_t next_seq();

  // The way in: claim a place; take a spare entry, or make a new one; fill it; and let it arrive.
  // If that fails, give_back() returns both the entry and its place.
  bool claim_place(size_t capacity);
  void free_place() { --size_; }
  PendingEntry* take_spare();  // or null
  void arrive(PendingEntry* entry, std::chrono::milliseconds timeout);

  // The ways out, as in PendingTable. An entry keeps its place until it is given back.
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

  // A list of requests, the earliest deadline first. Each time-out has a lane of its own, as long
  // as there are enough lanes: requests with the same time-out come due in the order in which they
  // came, so a new one belongs at the end.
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

  alignas(kCacheLine) std::mutex mutex_;  // guards the members below; locked to take, not to add
  std::array<Lane, 4> lanes_;
  std::array<PendingEntry*, 16384> buckets_{};
};

}  // namespace kyt_sdk_impl
