// QOL_Timer_Wheel: a timer queue that arms and cancels in constant time.
//
//   QOL_Timer_Wheel wheel(1024, std::chrono::hours(1), std::chrono::milliseconds(50),
//                         QOL_Timer_Wheel::TriggerMode::kMonotonic, /*grows=*/true);
//
// Time is cut into slots as long as the precision. A timer fires once the clock has reached its
// slot, so up to one precision early; one that is armed while handlers run waits for the next
// slot at least. A period counts from the step that fired the timer.
#pragma once

#include <chrono>
#include <cstdint>
#include <vector>

#include "commlib/qollib/timer/timer_queue.h"

class QOL_Timer_Wheel final : public QOL_Timer_Queue {
 public:
  // One turn takes `length`, and an hour at least; timers may be longer. A wheel without a
  // precision logs that, and takes no timers.
  QOL_Timer_Wheel(size_t maximum, std::chrono::milliseconds length,
                  std::chrono::milliseconds precision, TriggerMode mode, bool grows);

  // A clock that went back, or forward by more than a turn, is logged and fires nothing.
  size_t fire_due_timers(QOL_Time_Value now, uint64_t now_ms) override;

  // The first of the next slot that has any: not always the earliest in it.
  int nearest_timer_id(int* timer_id) const override;

 private:
  // A slot is a doubly linked list of timers.
  struct Link {
    int previous = kNoTimer;
    int next = kNoTimer;
    int* slot = nullptr;
  };

  int initiate(size_t maximum, TriggerMode mode, bool grows);
  int grow_nodes(size_t count) override;
  void insert(int timer_id) override;
  void remove(int timer_id) override;

  int& slot_at(uint64_t steps_ahead) { return slots_[(cursor_ + steps_ahead) % slots_.size()]; }
  uint64_t steps_until(int timer_id) const;
  void link(int timer_id, int& slot);
  bool clock_jumped(uint64_t now_ms) const;
  size_t fire_slot(int& slot, QOL_Time_Value now, uint64_t now_ms);
  void end_step();

  const uint64_t length_ms_;
  const uint64_t precision_ms_;
  std::vector<int> slots_;   // the first timer of each
  std::vector<Link> links_;  // by timer id
  size_t cursor_ = 0;        // the slot that began at prev_trigger_msec_
  uint64_t prev_trigger_msec_ = 0;

  // No timer enters a slot during a step, or the step might never end: they wait here.
  bool stepping_ = false;
  int set_aside_ = kNoTimer;
};
