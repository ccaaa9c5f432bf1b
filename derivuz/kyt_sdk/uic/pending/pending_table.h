// PendingTable keeps requests that wait for the backend, each until somebody takes it out to answer
// it: texts, pictures or profiles.
//
//   struct Picture : PendingEntry { std::string callback_data_; };
//   PendingTable<Picture> pending;
//
//   const uint32_t seq = pending.add(account, timeout, capacity, [&](Picture& picture) {
//     picture.callback_data_.assign(data);
//   });
//   ...
//   if (const auto picture = pending.take(seq, player)) answer(*picture, reply);  // a reply came
//   while (const auto picture = pending.take_due(now)) time_out(*picture);        // none did
//
// Whoever takes a request has it alone, so each gets one answer, and no lock is held while the game
// hears of it. Entries are used again and again, so nothing is allocated once the table is warm.
// Any thread may call. The table is too large for a stack.
#pragma once

#include <concepts>
#include <cstring>
#include <memory>

#include "commlib/qollib/memory/used_rate_alarm.h"
#include "derivuz/kyt_sdk/uic/pending/pending_list.h"
#include "derivuz/kyt_sdk/uic/request/src_pkg_callback.h"

namespace kyt_sdk_impl {

template <std::derived_from<PendingEntry> Request>
class PendingTable {
  struct GiveBack {
    PendingList* list;
    void operator()(Request* request) const { list->give_back(request); }
  };

 public:
  // A request that was taken out, or null. It counts as waiting until this goes.
  using Taken = std::unique_ptr<Request, GiveBack>;

  // Returns the request's sequence number, or 0 when `capacity` requests wait already. `fill` gets
  // an entry with that number and the account, and sets all else: it holds an earlier request.
  // What it throws leaves nothing waiting. By the time this returns, the request may be answered.
  template <std::invocable<Request&> Fill>
  uint32_t add(const AccountRecord& account, std::chrono::milliseconds timeout, size_t capacity,
               Fill fill) {
    alarm_.check(size(), capacity);
    Taken request = claim(capacity);
    if (!request) return 0;
    const uint32_t seq = request->seq_ = next_seq();
    request->account_ = account;
    fill(*request);
    list_.arrive(request.release(), timeout);
    return seq;
  }

  // A number for a request whose answer nobody waits for.
  uint32_t next_seq() { return list_.next_seq(); }

  // The request with this number, if it is this player's and wasn't taken before.
  Taken take(uint32_t seq, const AccountId& player) {
    return taken(list_.take(seq, [&player](const AccountId& own) {
      return own.account_type_ == player.account_type_ &&
             strncmp(own.account_, player.account_, sizeof(own.account_)) == 0;
    }));
  }

  // The same by a callback package, which holds no more than the beginning of a long account.
  Taken take(const SrcPkgCallback& package) {
    return taken(
        list_.take(package.seq_, [&package](const AccountId& own) { return package.names(own); }));
  }

  // A request whose deadline has come, the earliest first.
  Taken take_due(QOL_Time_Value uptime) { return taken(list_.take_due(uptime)); }

  // The request that would be due first.
  Taken take_first() { return taken(list_.take_first()); }

  // A request that could not be answered waits on. If its deadline has come, it gets a new one:
  // it must not hold up those behind it.
  void put_back(Taken request) noexcept { list_.put_back(request.release()); }

  size_t size() const { return list_.size(); }

  // Nobody takes a request meanwhile.
  template <std::invocable<const Request&> Visit>
  void for_each(Visit visit) {
    list_.for_each([&](const PendingEntry& entry) { visit(static_cast<const Request&>(entry)); });
  }

  // Frees the entries that hold no request.
  void free_spares() { list_.free_spares(); }

  // Forgets all requests. The numbers go on.
  void clear() { list_.clear(); }

 private:
  Taken taken(PendingEntry* entry) { return Taken(static_cast<Request*>(entry), {&list_}); }

  Taken claim(size_t capacity) {
    if (!list_.claim_place(capacity)) return taken(nullptr);
    try {
      PendingEntry* const spare = list_.take_spare();
      return taken(spare ? spare : new Request);
    } catch (...) {
      list_.free_place();
      throw;
    }
  }

  PendingList list_;
  QOL_LIB::UsedRateAlarm alarm_;
};

}  // namespace kyt_sdk_impl
