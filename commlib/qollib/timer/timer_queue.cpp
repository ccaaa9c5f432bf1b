/*
 * Stores timers in nodes_, where the index is the timer id, and links the free nodes into a list.
 * schedule_timer() takes a free node, sets its trigger time and hands it to the derived class
 * through insert(). When the derived class finds a timer due, it calls fire(), which runs the
 * handler and then cancels the timer or arms it again. initialize() comes first, since it makes
 * the nodes and picks the clock.
 */
#include "commlib/qollib/timer/timer_queue.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "commlib/qollib/at_scope_end.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/thread/process_wide.h"

namespace {

constexpr size_t kGrowth = 8192;

// A negative time counts as 0. Cast to unsigned, it would become a time in the far future.
uint64_t later_by(uint64_t now_ms, QOL_Time_Value time) {
  return now_ms + static_cast<uint64_t>(std::max<int64_t>(time.to_msec(), 0));
}

}  // namespace

QOL_Timer_Queue* QOL_Timer_Queue::instance() {
  return QOL_LIB::ProcessWide<QOL_Timer_Queue>::find();
}

void QOL_Timer_Queue::instance(std::unique_ptr<QOL_Timer_Queue> queue) {
  QOL_LIB::ProcessWide<QOL_Timer_Queue>::replace(std::move(queue));
}

int QOL_Timer_Queue::initialize(size_t maximum, TriggerMode mode, bool grows) {
  if (grow_nodes(maximum) != 0) return -1;
  mode_ = mode;
  grows_ = grows;
  return 0;
}

// `count` is the new total, not the number to add. The new ids go onto the free list from the
// highest down, so the lowest is handed out first: a count of 3 on an empty queue gives 0, 1, 2.
int QOL_Timer_Queue::grow_nodes(size_t count) {
  if (count > std::numeric_limits<int>::max()) return -1;
  const int first_new = static_cast<int>(nodes_.size());
  nodes_.resize(count);
  for (int id = static_cast<int>(count) - 1; id >= first_new; --id) {
    nodes_[id].next_free = std::exchange(first_free_, id);
  }
  return 0;
}

int QOL_Timer_Queue::schedule_timer(QOL_Timer_Handler* handler, const void* argument,
                                    QOL_Time_Value delay, QOL_Time_Value interval) {
  if (!handler) return kNoTimer;
  if (first_free_ == kNoTimer && (!grows_ || grow_nodes(nodes_.size() + kGrowth) != 0)) {
    return kNoTimer;
  }
  const int id = std::exchange(first_free_, nodes_[first_free_].next_free);
  // Comes before insert(), because the derived class may sort by the trigger time.
  nodes_[id] = {handler, argument, interval, later_by(read_clock_ms(), delay)};
  ++armed_;
  insert(id);
  return id;
}

int QOL_Timer_Queue::cancel_timer(int timer_id) {
  // Also refuses free nodes, so a second cancel can't put a node on the free list twice.
  if (!handler_of(timer_id)) return -1;
  remove(timer_id);
  // Clears `firing` too, which tells fire() that the timer ended within its own handler.
  nodes_[timer_id] = Node();
  nodes_[timer_id].next_free = std::exchange(first_free_, timer_id);
  --armed_;
  return 0;
}

// Null matches the free nodes, but cancel_timer(id) refuses those, so the result is then -1.
int QOL_Timer_Queue::cancel_timer(const QOL_Timer_Handler* handler) {
  const size_t before = armed_;
  for (int id = 0; id < std::ssize(nodes_); ++id) {
    if (nodes_[id].handler == handler) cancel_timer(id);
  }
  return armed_ < before ? 0 : -1;
}

QOL_Timer_Handler* QOL_Timer_Queue::handler_of(int timer_id) const {
  return timer_id >= 0 && timer_id < std::ssize(nodes_) ? nodes_[timer_id].handler : nullptr;
}

size_t QOL_Timer_Queue::expire() {
  return fire_due_timers(QOL_OS::gettimeofday(), read_clock_ms());
}

void QOL_Timer_Queue::fire(int timer_id, QOL_Time_Value now, uint64_t now_ms) {
  // The handler may cancel this timer, and arm another one that gets the same id. In both cases the
  // node is no longer `firing`. The handler may also make nodes_ grow, so no reference to the node
  // is kept here.
  nodes_[timer_id].firing = true;
  // This runs also if the handler throws. Otherwise the timer would stay due and fire at each step.
  const QOL_LIB::AtScopeEnd reset([&] {
    if (nodes_[timer_id].firing) reset_timer(timer_id, now_ms);
  });
  nodes_[timer_id].handler->handle_timeout(now, nodes_[timer_id].argument);
}

// The next period counts from this step, not from the time the timer was due. With an interval of
// 100, a timer due at 1000 but fired at 1030 is next due at 1130, and missed periods are not made
// up.
void QOL_Timer_Queue::reset_timer(int timer_id, uint64_t now_ms) {
  Node& node = nodes_[timer_id];
  if (!node.interval.is_positive()) {
    cancel_timer(timer_id);
    return;
  }
  remove(timer_id);
  node.firing = false;
  node.trigger_ms = later_by(now_ms, node.interval);
  insert(timer_id);
}

int QOL_Timer_Queue::nearest_timer_id(int* timer_id) const {
  *timer_id = kNoTimer;
  for (int id = 0; id < std::ssize(nodes_); ++id) {
    // If several timers are due at the same time, the lowest id wins.
    if (handler_of(id) && (*timer_id == kNoTimer || trigger_ms(id) < trigger_ms(*timer_id))) {
      *timer_id = id;
    }
  }
  return *timer_id == kNoTimer ? -1 : 0;
}

int QOL_Timer_Queue::time_to_next_timer(QOL_Time_Value* time) const {
  int id;
  if (nearest_timer_id(&id) != 0) return -1;
  const uint64_t now_ms = read_clock_ms();
  // An overdue timer gives 0. Without the max(), the unsigned subtraction would wrap.
  time->set_msec(std::max(trigger_ms(id), now_ms) - now_ms);
  return 0;
}

int QOL_Timer_Queue::close() {
  for (int id = 0; id < std::ssize(nodes_); ++id) {
    // Looked up anew for each id, since handle_close() may cancel other timers.
    if (QOL_Timer_Handler* handler = handler_of(id)) handler->handle_close();
  }
  return 0;
}

uint64_t QOL_Timer_Queue::read_clock_ms() const {
  const bool wall = mode_ == TriggerMode::kWallClock;
  return (wall ? QOL_OS::gettimeofday() : QOL_OS::get_uptime()).to_msec_unsigned();
}
