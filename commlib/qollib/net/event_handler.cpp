/*
 * Takes a closing handler off its reactor, passing false so that handle_close() isn't called
 * again.
 */
#include "commlib/qollib/net/event_handler.h"

#include "commlib/qollib/net/reactor.h"

int QOL_Event_Handler::handle_close() {
  if (QOL_Reactor* registered = reactor()) registered->remove_handler(this, false);
  return 0;
}
