// QOL_Reactor calls event handlers when their sockets are ready.
//
//   reactor.register_handler(&connection, QOL_Event_Handler::READ_MASK);
//   while (running) {
//     QOL_Time_Value timeout(1);
//     int ready_count;
//     reactor.handle_events(&timeout, &ready_count);
//   }
//
// One thread does all this, and the handlers run on it; they may register, remove and
// change handlers. Only interrupt() is for the other threads. The reactor owns neither
// handlers nor sockets.
#pragma once

#include <cstddef>
#include <cstdint>
#include <unordered_map>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"

class QOL_Event_Handler;

class QOL_Reactor : public QOL_NON_Copyable {
 public:
  // There is room for more handlers than `maximum`: it only sizes the table.
  explicit QOL_Reactor(size_t maximum = 1024);

  // Forgets the handlers without a call.
  virtual ~QOL_Reactor() = default;

  // Calls handle_close of every handler. None is registered afterwards.
  virtual int close();

  // 0, or -1 when the handler's socket is registered already or cannot be watched.
  // `mask` is a union of QOL_Event_Handler::Mask.
  virtual int register_handler(QOL_Event_Handler* handler, uint32_t mask);

  // 0, or -1 when the handler is not registered.
  virtual int remove_handler(QOL_Event_Handler* handler, bool call_handle_close);

  // Take bits from what a handler waits for, or add some. -1 when it is not registered.
  virtual int cancel_wakeup(QOL_Event_Handler* handler, uint32_t mask) = 0;
  virtual int schedule_wakeup(QOL_Event_Handler* handler, uint32_t mask) = 0;

  // Waits until a socket is ready, the time-out has passed (null: no limit) or another
  // thread interrupts, then calls the handlers of what is ready. Always 0. The time
  // spent waiting is taken off the time-out.
  virtual int handle_events(QOL_Time_Value* timeout, int* ready_count) = 0;

  // Ends the wait of handle_events, or its next one: call it after handing work to the
  // reactor's thread. It costs next to nothing while that thread is awake.
  virtual void interrupt() = 0;

  void initialize(size_t maximum);
  size_t max_event_number() const { return maximum_; }
  size_t size() const { return handlers_.size(); }

  // The reactor of the process, or null. Installing one closes and deletes the one before.
  static QOL_Reactor* instance();
  static void instance(QOL_Reactor* reactor);
  static void delete_instance();

 protected:
  bool is_registered(QOL_Event_Handler* handler) const;

 private:
  size_t maximum_;
  std::unordered_map<int, QOL_Event_Handler*> handlers_;  // by socket
};
