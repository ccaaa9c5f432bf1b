/*
 * Turns ready sockets into calls of their handlers, and keeps what the poller watches in step with
 * what the handlers wait for. A change of a mask goes through wait_for, which translates it into
 * kinds of readiness for the poller. handle_events waits once and then goes through the ready
 * sockets: a handler that still has CONNECT_MASK gets the outcome of its connect, and others get
 * the operations they wait for. Since a handler may remove itself or others meanwhile, owners are
 * read from the poller anew instead of being remembered.
 */
#include "commlib/qollib/net/select_reactor.h"

#include "commlib/qollib/log.h"

namespace {

using Handler = QOL_Event_Handler;

// When a connect has succeeded or failed, the socket becomes writable.
uint32_t readiness_for(uint32_t mask) {
  return (mask & (Handler::READ_MASK | Handler::ACCEPT_MASK) ? QOL_OS::kReadable : 0) |
         (mask & (Handler::WRITE_MASK | Handler::CONNECT_MASK) ? QOL_OS::kWritable : 0) |
         (mask & Handler::EXCEPT_MASK ? QOL_OS::kExceptional : 0);
}

}  // namespace

int QOL_Select_Reactor::wait_for(Handler* handler, uint32_t mask) {
  if (!is_registered(handler) ||
      !poller_.watch(handler->get_handle(), readiness_for(mask), handler)) {
    return -1;
  }
  // Noted only after the poller has agreed, so that after a failure event_mask() still tells what
  // was last accepted.
  handler->event_mask_ = mask;
  return 0;
}

int QOL_Select_Reactor::schedule_wakeup(Handler* handler, uint32_t mask) {
  return wait_for(handler, handler->event_mask() | mask);
}

// Must run while the handler is still in the table, since wait_for refuses others. That is why
// remove_handler() cancels first and erases afterwards.
int QOL_Select_Reactor::cancel_wakeup(Handler* handler, uint32_t mask) {
  return wait_for(handler, handler->event_mask() & ~mask);
}

int QOL_Select_Reactor::handle_events(QOL_Time_Value* timeout, int* ready_count) {
  *ready_count = poller_.wait(timeout);
  for (int i = 0; i < *ready_count; ++i) {
    const auto ready = poller_.ready(i);
    auto* const handler = static_cast<Handler*>(ready.owner);
    if (!handler) {
      QOL_LOG(QOL_LIB::kLogInfo,
              "[TAG:][qollib] process_ready find_event_handler fail,maybe one handle is close "
              "previous.");
      break;  // the other sockets are still ready when the next call looks
    }
    if (handler->event_mask() & Handler::CONNECT_MASK) {
      report_connect(handler, ready.broken);
    } else {
      report_ready(handler, i);
    }
  }
  return 0;
}

void QOL_Select_Reactor::report_connect(Handler* handler, bool failed) {
  // Without this, the reactor would report the same outcome again in each call.
  cancel_wakeup(handler, Handler::CONNECT_MASK);
  const int result = failed ? handler->handle_input() : handler->handle_output();
  if (result == -1) handler->handle_close();
}

void QOL_Select_Reactor::report_ready(Handler* handler, int index) {
  const struct {
    uint32_t readiness;
    int (Handler::*operation)();
  } steps[] = {
      {QOL_OS::kReadable, &Handler::handle_input},
      {QOL_OS::kWritable, &Handler::handle_output},
      {QOL_OS::kExceptional, &Handler::handle_exception},
  };
  for (const auto& step : steps) {
    // The last operation may have removed the handler, or even deleted it.
    const auto ready = poller_.ready(index);
    if (ready.owner != handler) return;
    // The mask is read anew for each step: if handle_input cancels WRITE_MASK, handle_output isn't
    // called, although the socket was found writable.
    if (!(ready.readiness & readiness_for(handler->event_mask()) & step.readiness)) continue;
    if ((handler->*step.operation)() == -1) {
      handler->handle_close();
      return;
    }
  }
}
