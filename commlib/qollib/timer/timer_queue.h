// QOL_Timer_Queue calls handlers when their time has come. QOL_Timer_Wheel implements it.
//
//   const int id = queue.schedule_timer(&handler, nullptr, QOL_Time_Value(1), QOL_Time_Value(1));
//   while (running) {
//     ...
//     queue.expire();
//   }
//
// Only one thread may use a queue, and the handlers run on that thread. They may arm and cancel
// timers, also their own. The queue doesn't own the handlers: cancel a handler's timers before you
// delete it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"

class QOL_Timer_Queue;

class QOL_Timer_Handler {
 public:
  explicit QOL_Timer_Handler(QOL_Timer_Queue* queue = nullptr) : timer_queue_(queue) {}
  virtual ~QOL_Timer_Handler() = default;

  // `now` is on the wall clock, even if the queue runs on the other clock. The results are ignored.
  virtual int handle_timeout(const QOL_Time_Value& now, const void* argument) = 0;
  virtual int handle_close() { return 0; }

  QOL_Timer_Queue* timer_queue() const { return timer_queue_; }
  void set_timer_queue(QOL_Timer_Queue* queue) { timer_queue_ = queue; }

 private:
  QOL_Timer_Queue* timer_queue_;
};

class QOL_Timer_Queue : public QOL_NON_Copyable {
 public:
  enum class TriggerMode { kWallClock = 1, kMonotonic = 2 };
  static constexpr int kNoTimer = -1;

  virtual ~QOL_Timer_Queue() = default;

  // Arms a timer that fires after `delay`, and then after each `interval` unless that is 0. Returns
  // its id, or kNoTimer if there is no room for it. Once the timer is over, another one may get the
  // same id.
  int schedule_timer(QOL_Timer_Handler* handler, const void* argument, QOL_Time_Value delay,
                     QOL_Time_Value interval = QOL_Time_Value());

  // Return 0, or -1 if there was no such timer.
  int cancel_timer(int timer_id);
  int cancel_timer(const QOL_Timer_Handler* handler);  // all of its timers

  // Returns null if no such timer is armed.
  QOL_Timer_Handler* handler_of(int timer_id) const;
  size_t size() const { return armed_; }

  // Call the handlers of the timers that are due, and return how many fired. expire() reads the
  // clocks itself. fire_due_timers() is given `now` on the wall clock, and `now_ms`, in
  // milliseconds, on the clock of the trigger mode. If a handler throws, so do they: its timer
  // counts as fired, and the others wait for the next call.
  size_t expire();
  virtual size_t fire_due_timers(QOL_Time_Value now, uint64_t now_ms) = 0;

  // Find the timer that is due first, and the time until then. Return 0, or -1 if no timer is
  // armed. Both look at all timers.
  int nearest_timer_id(int* timer_id) const;
  int time_to_next_timer(QOL_Time_Value* time) const;

  // Calls handle_close() once for each armed timer. The timers stay armed.
  int close();

  // The queue of the process, or null. A new one replaces the old one, which is deleted unclosed.
  static QOL_Timer_Queue* instance();
  static void instance(std::unique_ptr<QOL_Timer_Queue> queue);
  static void delete_instance() { instance(nullptr); }

 protected:
  // With `grows`, there can be more timers than `maximum`. Returns 0 or -1.
  int initialize(size_t maximum, TriggerMode mode, bool grows);

  // Makes room for `count` timers. Returns 0, or -1 if that is more than there are ids.
  virtual int grow_nodes(size_t count);

  // Put a timer into the derived class's own order of timers, and take it out.
  virtual void insert(int timer_id) = 0;
  virtual void remove(int timer_id) = 0;

  uint64_t read_clock_ms() const;
  uint64_t trigger_ms(int timer_id) const { return nodes_[timer_id].trigger_ms; }

  // Calls the handler, and then ends the timer or arms it for its next period.
  void fire(int timer_id, QOL_Time_Value now, uint64_t now_ms);

 private:
  struct Node {
    QOL_Timer_Handler* handler = nullptr;  // null while the node is free
    const void* argument = nullptr;
    QOL_Time_Value interval;
    uint64_t trigger_ms = 0;
    bool firing = false;
    int next_free = kNoTimer;
  };

  void reset_timer(int timer_id, uint64_t now_ms);

  TriggerMode mode_ = TriggerMode::kMonotonic;
  bool grows_ = false;
  std::vector<Node> nodes_;  // by timer id
  int first_free_ = kNoTimer;
  size_t armed_ = 0;
};
