// QOL_Reactor calls event handlers when their sockets are ready.
//
//   reactor.register_handler(&connection, QOL_Event_Handler::READ_MASK);
//   while (running) {
//     QOL_Time_Value timeout(1);
//     int ready_count;
//     reactor.handle_events(&timeout, &ready_count);
//   }
//
// Only one thread may use a reactor, and the handlers run on that thread. They may register and
// remove handlers themselves. Only interrupt() may be called from other threads. The reactor owns
// neither the handlers nor their sockets.
#pragma once

#include <cstddef>
#include <cstdint>
#include <unordered_map>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/time/time_value.h"

class QOL_Event_Handler;

class QOL_Reactor : public QOL_NON_Copyable {
 public:
  // `maximum` is the expected number of handlers. More of them can be registered.
  explicit QOL_Reactor(size_t maximum = 1024);

  // Does not call handle_close of the handlers: see close().
  virtual ~QOL_Reactor() = default;

  // Calls handle_close of each handler. Afterwards no handler is registered.
  virtual int close();

  // Returns 0, or -1 if the handler's socket is registered already or can't be watched. `mask`
  // holds one or more values of QOL_Event_Handler::Mask.
  virtual int register_handler(QOL_Event_Handler* handler, uint32_t mask);

  // Returns 0, or -1 if the handler is not registered.
  virtual int remove_handler(QOL_Event_Handler* handler, bool call_handle_close);

  // Change what a handler waits for: cancel_wakeup removes the bits of `mask`, and schedule_wakeup
  // adds them. Return -1 if the handler is not registered.
  virtual int cancel_wakeup(QOL_Event_Handler* handler, uint32_t mask) = 0;
  virtual int schedule_wakeup(QOL_Event_Handler* handler, uint32_t mask) = 0;

  // Waits until a socket is ready, the time-out is over (null: no limit) or another thread calls
  // interrupt(). Then calls the handlers of the sockets that are ready. The time spent waiting is
  // subtracted from the time-out. Always returns 0.
  virtual int handle_events(QOL_Time_Value* timeout, int* ready_count) = 0;

  // Ends the wait in handle_events. If the reactor's thread isn't waiting, its next wait ends
  // immediately. Call this after you have given work to that thread. While the thread is busy, the
  // call takes hardly any time.
  virtual void interrupt() = 0;

  void initialize(size_t maximum);
  size_t max_event_number() const { return maximum_; }
  size_t size() const { return handlers_.size(); }

  // The reactor of the process, or null. Installing a reactor closes and deletes the previous one.
  static QOL_Reactor* instance();
  static void instance(QOL_Reactor* reactor);
  static void delete_instance();

 protected:
  bool is_registered(QOL_Event_Handler* handler) const;

 private:
  size_t maximum_;
  std::unordered_map<int, QOL_Event_Handler*> handlers_;  // by socket
};
