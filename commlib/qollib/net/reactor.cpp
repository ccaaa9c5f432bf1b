#include "commlib/qollib/net/reactor.h"

#include <memory>

#include "commlib/qollib/net/event_handler.h"
#include "commlib/qollib/thread/process_wide.h"

using TheReactor = QOL_LIB::ProcessWide<QOL_Reactor>;

QOL_Reactor::QOL_Reactor(size_t maximum) { initialize(maximum); }

void QOL_Reactor::initialize(size_t maximum) {
  maximum_ = maximum;
  handlers_.reserve(maximum);
}

int QOL_Reactor::close() {
  while (!handlers_.empty()) {
    const auto [handle, handler] = *handlers_.begin();
    cancel_wakeup(handler, handler->event_mask());
    handler->handle_close();
    // handle_close() should have removed the handler, and may have deleted it. So only its entry in
    // the table is used here.
    const auto entry = handlers_.find(handle);
    if (entry != handlers_.end() && entry->second == handler) handlers_.erase(entry);
  }
  return 0;
}

int QOL_Reactor::register_handler(QOL_Event_Handler* handler, uint32_t mask) {
  const int handle = handler->get_handle();
  if (!handlers_.emplace(handle, handler).second) return -1;
  if (mask == 0 || schedule_wakeup(handler, mask) == 0) return 0;
  handlers_.erase(handle);
  return -1;
}

int QOL_Reactor::remove_handler(QOL_Event_Handler* handler, bool call_handle_close) {
  if (!is_registered(handler)) return -1;
  cancel_wakeup(handler, handler->event_mask());
  handlers_.erase(handler->get_handle());
  if (call_handle_close) handler->handle_close();
  return 0;
}

// Returns whether this very handler is registered. The table may have another one for the same
// number: when a socket is closed, the system gives its number to a new socket.
bool QOL_Reactor::is_registered(QOL_Event_Handler* handler) const {
  const auto entry = handlers_.find(handler->get_handle());
  return entry != handlers_.end() && entry->second == handler;
}

QOL_Reactor* QOL_Reactor::instance() { return TheReactor::find(); }

void QOL_Reactor::instance(QOL_Reactor* reactor) {
  QOL_Reactor* const former = instance();
  if (former == reactor) return;
  if (former) former->close();  // first, since its handlers may call instance()
  TheReactor::replace(std::unique_ptr<QOL_Reactor>(reactor));
}

void QOL_Reactor::delete_instance() { instance(nullptr); }
