// QOL_Timer_Wheel: a timer queue that arms and cancels in constant time.
//
//   QOL_Timer_Wheel wheel(1024, std::chrono::hours(1), std::chrono::milliseconds(50),
//                         QOL_Timer_Wheel::TriggerMode::kMonotonic, /*grows=*/true);
//
// The wheel divides time into slots, each as long as the precision. A timer fires in the first call
// of expire() after its slot has begun, so it may be early by up to one precision. A timer that a
// handler arms fires in the next slot at the earliest. The next period of a timer is counted from
// the call that fired it.
#pragma once

#include <chrono>
#include <cstdint>
#include <vector>

#include "commlib/qollib/timer/timer_queue.h"

class QOL_Timer_Wheel final : public QOL_Timer_Queue {
 public:
  // One turn of the wheel takes `length`, but at least an hour. A timer may take several turns.
  // With a precision of 0, the wheel writes a log line and accepts no timers.
  QOL_Timer_Wheel(size_t maximum, std::chrono::milliseconds length,
                  std::chrono::milliseconds precision, TriggerMode mode, bool grows);

  // If the clock went back, or forward by more than a turn, this writes a log line and fires
  // nothing.
  size_t fire_due_timers(QOL_Time_Value now, uint64_t now_ms) override;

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
  std::vector<int> slots_;   // the first timer of each slot
  std::vector<Link> links_;  // by timer id
  size_t cursor_ = 0;        // the slot that began at prev_trigger_msec_
  uint64_t prev_trigger_msec_ = 0;

  // While timers fire, no timer enters a slot: a handler that arms timers could keep that slot busy
  // for ever. Such timers wait in this list until the step is over.
  bool stepping_ = false;
  int set_aside_ = kNoTimer;
};
