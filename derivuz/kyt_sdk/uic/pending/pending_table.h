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
//   while (const auto picture = pending.take_due(now)) time_out(*picture);        // none came yet
//
// Once a request is taken out, nobody else gets it. So each request gets one answer, and no lock is
// held while the game hears of it. Entries are used again and again, so nothing is allocated once
// the table is warm. Any thread may call. The table is too large for a stack.
#pragma once

#include <concepts>
#include <cstring>
#include <memory>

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
  // A request that was taken out, or null. Until this pointer is destroyed, the request keeps its
  // place in the table.
  using Taken = std::unique_ptr<Request, GiveBack>;

  // Stores a request, and returns its sequence number, or 0 if `capacity` requests wait already.
  // `fill` gets an entry that has the number and the account. It must set all other members, since
  // the entry may still hold an earlier request. If `fill` throws, nothing is stored. When add()
  // returns, another thread may have answered the request already.
  template <std::invocable<Request&> Fill>
  uint32_t add(const AccountRecord& account, std::chrono::milliseconds timeout, size_t capacity,
               Fill fill) {
    Taken request = claim(capacity);
    if (!request) return 0;
    const uint32_t seq = request->seq_ = next_seq();
    request->account_ = account;
    fill(*request);
    list_.arrive(request.release(), timeout);
    return seq;
  }

  // Returns a number for a request that isn't stored, because nobody waits for its answer.
  uint32_t next_seq() { return list_.next_seq(); }

  // Takes out the request with this number. Returns null if it is another player's, or was taken
  // out before.
  Taken take(uint32_t seq, const AccountId& player) {
    return taken(list_.take(seq, [&player](const AccountId& own) {
      return own.account_type_ == player.account_type_ &&
             strncmp(own.account_, player.account_, sizeof(own.account_)) == 0;
    }));
  }

  // Takes out the request that a callback package names. The package may hold only the beginning of
  // a long account.
  Taken take(const SrcPkgCallback& package) {
    return taken(
        list_.take(package.seq_, [&package](const AccountId& own) { return package.names(own); }));
  }

  // Takes out a request whose deadline has come, or returns null if there is none. Earlier
  // deadlines come first, but a request that has just been added may have to wait until no other
  // one is due.
  Taken take_due(QOL_Time_Value uptime) { return taken(list_.take_due(uptime)); }

  // Takes out the request with the earliest deadline, but may pass over one that has just been
  // added. Returns null if no request waits.
  Taken take_first() { return taken(list_.take_first()); }

  // Lets a request that could not be answered wait on. If its deadline has come, it gets a new one.
  // With the old deadline, take_due() would return the same request again and again, and the
  // requests behind it would have to wait.
  void put_back(Taken request) noexcept { list_.put_back(request.release()); }

  size_t size() const { return list_.size(); }

  // Calls visit(request) for each request. No request can be taken out meanwhile.
  template <std::invocable<const Request&> Visit>
  void for_each(Visit visit) {
    list_.for_each([&](const PendingEntry& entry) { visit(static_cast<const Request&>(entry)); });
  }

  // Frees the entries that hold no request.
  void free_spares() { list_.free_spares(); }

  // Forgets all requests. The sequence numbers don't start again.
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
};

}  // namespace kyt_sdk_impl
