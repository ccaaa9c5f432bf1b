// QOL_Select_Reactor: the only kind of QOL_Reactor. Despite its name it waits with epoll, so it
// works with any number of sockets, also in a process that has thousands of other descriptors.
#pragma once

#include "commlib/qollib/net/event_handler.h"
#include "commlib/qollib/net/reactor.h"
#include "commlib/qollib/os/net/socket_poller.h"

class QOL_Select_Reactor : public QOL_Reactor {
 public:
  using QOL_Reactor::QOL_Reactor;

  // Returns false if the system had no descriptors or no memory for the reactor. It can't be used
  // then: make another one later.
  bool is_open() const { return poller_.is_open(); }

  int cancel_wakeup(QOL_Event_Handler* handler, uint32_t mask) override;
  int schedule_wakeup(QOL_Event_Handler* handler, uint32_t mask) override;
  int handle_events(QOL_Time_Value* timeout, int* ready_count) override;
  void interrupt() override { poller_.interrupt(); }

 private:
  int wait_for(QOL_Event_Handler* handler, uint32_t mask);
  void report_connect(QOL_Event_Handler* handler, bool failed);
  void report_ready(QOL_Event_Handler* handler, int index);

  QOL_OS::SocketPoller poller_;
};
