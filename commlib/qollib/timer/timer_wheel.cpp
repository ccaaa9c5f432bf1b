/*
 * Spreads timers over a ring of slots, each covering precision_ms_, so that a step looks only at
 * the slots that time has passed through. A slot is a doubly linked list whose links lie in
 * links_, by timer id. fire_due_timers() walks from the last step's slot to the present one, and
 * fires or sets aside what it finds. end_step() then files the timers set aside back into slots.
 */
#include "commlib/qollib/timer/timer_wheel.h"

#include <algorithm>
#include <cinttypes>

#include "commlib/qollib/at_scope_end.h"
#include "commlib/qollib/log.h"

namespace {

constexpr std::chrono::milliseconds kShortestTurn = std::chrono::hours(1);

}  // namespace

QOL_Timer_Wheel::QOL_Timer_Wheel(size_t maximum, std::chrono::milliseconds length,
                                 std::chrono::milliseconds precision, TriggerMode mode, bool grows)
    : length_ms_(std::max(length, kShortestTurn).count()),
      precision_ms_(std::max<int64_t>(precision.count(), 0)) {
  if (initiate(maximum, mode, grows) != 0) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] QOL_Timer_Wheel::initiate fail.");
  }
}

int QOL_Timer_Wheel::initiate(size_t maximum, TriggerMode mode, bool grows) {
  if (precision_ms_ == 0 || initialize(maximum, mode, grows) != 0) return -1;
  // One slot more than the quotient, because a step visits `steps` + 1 slots. An hour at 10 ms
  // gives 360001 slots, which is also the most that one step visits.
  slots_.assign(length_ms_ / precision_ms_ + 1, kNoTimer);
  prev_trigger_msec_ = read_clock_ms();
  return 0;
}

int QOL_Timer_Wheel::grow_nodes(size_t count) {
  if (count > INT32_MAX) return -1;
  links_.resize(count);  // first: a node must never be without its link
  return QOL_Timer_Queue::grow_nodes(count);
}

// With a precision of 10 and the last step at 1000, a trigger time of 1035 is 3 steps away. An
// overdue timer is 0 steps away.
uint64_t QOL_Timer_Wheel::steps_until(int timer_id) const {
  return (std::max(trigger_ms(timer_id), prev_trigger_msec_) - prev_trigger_msec_) / precision_ms_;
}

void QOL_Timer_Wheel::insert(int timer_id) {
  // During a step, new timers are set aside. Otherwise a handler that keeps arming timers without
  // delay could keep fire_slot() busy forever.
  link(timer_id, stepping_ ? set_aside_ : slot_at(steps_until(timer_id)));
}

// Puts the timer at the front. The link also notes the address of the list's head, so remove()
// needs no search, and slots_ must not be reallocated while timers are linked.
void QOL_Timer_Wheel::link(int timer_id, int& slot) {
  links_[timer_id] = {kNoTimer, slot, &slot};
  if (slot != kNoTimer) links_[slot].previous = timer_id;
  slot = timer_id;
}

void QOL_Timer_Wheel::remove(int timer_id) {
  const auto [previous, next, slot] = links_[timer_id];
  (previous == kNoTimer ? *slot : links_[previous].next) = next;
  if (next != kNoTimer) links_[next].previous = previous;
}

size_t QOL_Timer_Wheel::fire_due_timers(QOL_Time_Value now, uint64_t now_ms) {
  // `stepping_` turns away a handler that calls expire() from within a step.
  if (slots_.empty() || stepping_) return 0;
  if (clock_jumped(now_ms)) {
    // The timers keep their slots, and the next call measures from here.
    prev_trigger_msec_ = now_ms;
    return 0;
  }

  stepping_ = true;
  const QOL_LIB::AtScopeEnd ending([this] { end_step(); });  // also if a handler throws

  // The last of these slots is the one that the present time lies in.
  const uint64_t steps = (now_ms - prev_trigger_msec_) / precision_ms_;
  size_t fired = 0;
  for (uint64_t i = 0; i <= steps; ++i) fired += fire_slot(slot_at(i), now, now_ms);
  // Adds whole slots only, so the rest counts next time: from 1000 to 1037 at a precision of 10 is
  // 3 steps, and the new start is 1030. If a handler throws, this is skipped and the next call
  // visits the same slots again.
  prev_trigger_msec_ += steps * precision_ms_;
  cursor_ = (cursor_ + steps) % slots_.size();
  return fired;
}

size_t QOL_Timer_Wheel::fire_slot(int& slot, QOL_Time_Value now, uint64_t now_ms) {
  size_t fired = 0;
  // Starts from the head each time, because a handler may cancel any timer, also the next in the
  // list.
  while (slot != kNoTimer) {
    const int id = slot;
    // A slot also holds timers of later turns of the wheel. A timer of this turn is due before a
    // whole slot has passed.
    if (trigger_ms(id) >= now_ms + precision_ms_) {
      remove(id);
      link(id, set_aside_);
    } else {
      fire(id, now, now_ms);
      ++fired;
    }
  }
  return fired;
}

void QOL_Timer_Wheel::end_step() {
  stepping_ = false;
  while (set_aside_ != kNoTimer) {
    const int id = set_aside_;
    remove(id);
    // At least one slot ahead, so a timer armed without delay during a step doesn't go into the
    // slot just visited.
    link(id, slot_at(std::max<uint64_t>(steps_until(id), 1)));
  }
}

bool QOL_Timer_Wheel::clock_jumped(uint64_t now_ms) const {
  // Checked first, since the subtraction below would wrap.
  if (now_ms < prev_trigger_msec_) {
    QOL_LOG(QOL_LIB::kLogError,
            "[TAG:][qollib] QOL_Timer_Wheel error. now_trigger_msec[%" PRIu64
            "] < prev_trigger_msec_[%" PRIu64 "], may be you adjust systime time to past time.",
            now_ms, prev_trigger_msec_);
    return true;
  }
  if (now_ms - prev_trigger_msec_ <= length_ms_) return false;
  QOL_LOG(QOL_LIB::kLogAlert,
          "[TAG:][qollib] QOL_Timer_Wheel alert. now_trigger_msec[%" PRIu64
          "], prev_trigger_msec_[%" PRIu64 "], elapsed_msec[%" PRIu64
          "],timer_length_mesc_[%" PRIu64
          "], may be you adjust systime time to future time, or wheel is too little, or "
          "dispatch_timer or expire invoke too little.",
          now_ms, prev_trigger_msec_, now_ms - prev_trigger_msec_, length_ms_);
  return true;
}
