// QOL_Timer_Queue calls handlers when their time has come. QOL_Timer_Wheel is the one kind.
//
//   const int id = queue.schedule_timer(&handler, nullptr, QOL_Time_Value(1), QOL_Time_Value(1));
//   while (running) {
//     ...
//     queue.expire();
//   }
//
// One thread does all this, and the handlers run on it; they may arm and cancel timers, their own
// included. The queue owns no handler: cancel a handler's timers before it goes.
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

  // `now` is wall time, whichever clock the queue runs on. Nobody looks at the results.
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

  // Fires after `delay`, then every `interval` unless that is 0. The timer's id, which is given
  // out again once the timer is over, or kNoTimer when there is no room for it.
  int schedule_timer(QOL_Timer_Handler* handler, const void* argument, QOL_Time_Value delay,
                     QOL_Time_Value interval = QOL_Time_Value());

  // 0, or -1 when there was no such timer.
  int cancel_timer(int timer_id);
  int cancel_timer(const QOL_Timer_Handler* handler);  // all of its timers

  // Null when no such timer is armed.
  QOL_Timer_Handler* handler_of(int timer_id) const;
  size_t size() const { return armed_; }

  // Calls the handlers of what is due, and tells how many. The second is given the clocks:
  // `now_ms` is the one of the trigger mode. What a handler throws comes out here: its timer has
  // fired, and the others wait for the next call.
  size_t expire();
  virtual size_t fire_due_timers(QOL_Time_Value now, uint64_t now_ms) = 0;

  // A timer that is next to be looked at, and how long until it is due. 0, or -1 when none is
  // armed.
  virtual int nearest_timer_id(int* timer_id) const = 0;
  int time_to_next_timer(QOL_Time_Value* time) const;

  // Calls handle_close once for each timer. They stay armed.
  int close();

  // The queue of the process, or null. Installing one deletes the one before, without close().
  static QOL_Timer_Queue* instance();
  static void instance(std::unique_ptr<QOL_Timer_Queue> queue);
  static void delete_instance() { instance(nullptr); }

 protected:
  // With `grows`, there is room for more timers than `maximum`. 0 or -1.
  int initialize(size_t maximum, TriggerMode mode, bool grows);

  // Room for `count` timers. 0, or -1 when ids can't number them.
  virtual int grow_nodes(size_t count);

  // A timer enters and leaves the order in which the kind of queue keeps them.
  virtual void insert(int timer_id) = 0;
  virtual void remove(int timer_id) = 0;

  uint64_t read_clock_ms() const;
  uint64_t trigger_ms(int timer_id) const { return nodes_[timer_id].trigger_ms; }

  // Calls the handler, then ends the timer or arms it for its next period.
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
