// Why threads may meet here without a lock that both sides share.
//
// An entry has one owner at a time: first the thread that fills it, then the stack of arrivals, the
// lanes and buckets (under mutex_), the thread that answers it, and the stack of returned entries.
// The two stacks pass entries from thread to thread. Any thread may push an entry onto a stack, but
// nobody takes a single entry off: a stack is always emptied whole.
//
// That is what makes push() safe. It looks which entry is on top, and then puts its own entry above
// that one if it is still on top. In between, the top entry may have left the stack and come back,
// with other entries below it. This does no harm, since push() depends on the top entry alone. But
// a function that takes the top entry off also depends on the entry below. So a thread that needs a
// spare entry moves all returned entries into the list spare_, which is guarded by spare_mutex_.
//
// take() first admits the requests that have arrived, and only then looks for the one that a reply
// names. Since the backend is asked after the request's arrival, a reply that finds no request is
// late, never early. take_due() and take_first() admit arrivals only if they find nothing
// otherwise.
#include "derivuz/kyt_sdk/uic/pending/pending_list.h"

#include <utility>

#include "commlib/qollib/os/time/clock.h"

namespace kyt_sdk_impl {

PendingList::~PendingList() { clear(); }

uint32_t PendingList::next_seq() {
  const uint32_t seq = ++last_seq_;
  return seq != 0 ? seq : next_seq();
}

bool PendingList::claim_place(size_t capacity) {
  if (size_++ < capacity) return true;
  free_place();
  return false;
}

PendingEntry* PendingList::take_spare() {
  const std::lock_guard guard(spare_mutex_);
  if (!spare_) spare_ = returned_.exchange(nullptr);
  return spare_ ? std::exchange(spare_, spare_->next_) : nullptr;
}

void PendingList::arrive(PendingEntry* entry, std::chrono::milliseconds timeout) {
  entry->timeout_ = timeout;
  entry->deadline_ = QOL_OS::get_uptime() + QOL_Time_Value(timeout);
  push(&arrived_, entry);
}

PendingEntry* PendingList::take(uint32_t seq,
                                const std::function<bool(const AccountId&)>& is_its_player) {
  const std::lock_guard guard(mutex_);
  admit_arrived();
  PendingEntry* entry = bucket(seq);
  while (entry && entry->seq_ != seq) entry = entry->next_in_bucket_;
  return entry && is_its_player(entry->account_.account_id_) ? unlink(entry) : nullptr;
}

PendingEntry* PendingList::take_due(QOL_Time_Value uptime) {
  const std::lock_guard guard(mutex_);
  const auto is_due = [&](const PendingEntry* entry) {
    return entry && entry->deadline_ <= uptime;
  };
  if (!is_due(earliest())) admit_arrived();
  PendingEntry* const entry = earliest();
  return is_due(entry) ? unlink(entry) : nullptr;
}

PendingEntry* PendingList::take_first() {
  const std::lock_guard guard(mutex_);
  if (!earliest()) admit_arrived();
  PendingEntry* const entry = earliest();
  return entry ? unlink(entry) : nullptr;
}

void PendingList::put_back(PendingEntry* entry) noexcept {
  const QOL_Time_Value now = QOL_OS::get_uptime();
  if (entry->deadline_ <= now) entry->deadline_ = now + QOL_Time_Value(entry->timeout_);
  const std::lock_guard guard(mutex_);
  link(entry);
}

void PendingList::give_back(PendingEntry* entry) noexcept {
  entry->retire();
  push(&returned_, entry);
  free_place();
}

void PendingList::for_each(const std::function<void(const PendingEntry&)>& visit) {
  const std::lock_guard guard(mutex_);
  admit_arrived();
  for (const Lane& lane : lanes_) {
    for (const PendingEntry* entry = lane.first; entry; entry = entry->next_) visit(*entry);
  }
}

void PendingList::free_spares() {
  std::unique_lock lock(spare_mutex_);
  const std::array stacks = {std::exchange(spare_, nullptr), returned_.exchange(nullptr)};
  lock.unlock();
  for (PendingEntry* entry : stacks) {
    while (entry) delete std::exchange(entry, entry->next_);
  }
}

void PendingList::clear() {
  {
    const std::lock_guard guard(mutex_);
    admit_arrived();
    while (PendingEntry* const entry = earliest()) give_back(unlink(entry));
  }
  free_spares();
}

void PendingList::push(Stack* stack, PendingEntry* entry) {
  entry->next_ = *stack;
  while (!stack->compare_exchange_weak(entry->next_, entry)) {
  }
}

void PendingList::admit_arrived() {
  if (!arrived_) return;
  PendingEntry* newest = arrived_.exchange(nullptr);
  PendingEntry* oldest = nullptr;
  while (newest) {
    PendingEntry* const entry = std::exchange(newest, newest->next_);
    entry->next_ = std::exchange(oldest, entry);
  }
  while (oldest) link(std::exchange(oldest, oldest->next_));
}

void PendingList::link(PendingEntry* entry) {
  entry->next_in_bucket_ = std::exchange(bucket(entry->seq_), entry);
  entry->lane_ = lane_for(entry->timeout_);
  Lane& lane = lanes_[entry->lane_];
  PendingEntry* before = lane.last;
  while (before && before->deadline_ > entry->deadline_) before = before->previous_;
  entry->previous_ = before;
  entry->next_ = std::exchange(before ? before->next_ : lane.first, entry);
  (entry->next_ ? entry->next_->previous_ : lane.last) = entry;
}

PendingEntry* PendingList::unlink(PendingEntry* entry) {
  PendingEntry** place = &bucket(entry->seq_);
  while (*place != entry) place = &(*place)->next_in_bucket_;
  *place = entry->next_in_bucket_;
  Lane& lane = lanes_[entry->lane_];
  (entry->previous_ ? entry->previous_->next_ : lane.first) = entry->next_;
  (entry->next_ ? entry->next_->previous_ : lane.last) = entry->previous_;
  return entry;
}

// Returns the lane with this time-out, or else an empty one. Any lane would do, but in a lane with
// other time-outs, link() has to search for the entry's place.
uint8_t PendingList::lane_for(std::chrono::milliseconds timeout) const {
  uint8_t choice = 0;
  for (uint8_t i = 0; i < lanes_.size(); ++i) {
    if (!lanes_[i].last) {
      choice = i;
    } else if (lanes_[i].last->timeout_ == timeout) {
      return i;
    }
  }
  return choice;
}

PendingEntry* PendingList::earliest() const {
  PendingEntry* best = nullptr;
  for (const Lane& lane : lanes_) {
    if (lane.first && (!best || lane.first->deadline_ < best->deadline_)) best = lane.first;
  }
  return best;
}

}  // namespace kyt_sdk_impl
