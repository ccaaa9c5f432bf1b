// QOL_Event_Handler: what a reactor calls when a socket is ready. Whoever owns a socket
// derives from it and registers with a QOL_Reactor.
//
// handle_input, handle_output and handle_exception return -1 to be closed: the reactor
// then calls handle_close. After any other value the handler stays.
#pragma once

#include <cstdint>

#include "commlib/qollib/non_copyable.h"

class QOL_Reactor;

class QOL_Event_Handler : public QOL_NON_Copyable {
 public:
  enum Mask : uint32_t {
    READ_MASK = 0x02,
    WRITE_MASK = 0x04,
    EXCEPT_MASK = 0x08,
    // A non-blocking connect that has begun, or succeeded at once. Its outcome is one call:
    // handle_output when it is connected, handle_input when it failed; reading then gives
    // the error.
    CONNECT_MASK = 0x10,
    ACCEPT_MASK = 0x20,
  };

  explicit QOL_Event_Handler(QOL_Reactor* reactor = nullptr) : reactor_(reactor) {}
  virtual ~QOL_Event_Handler() = default;

  // The same socket from registration until removal.
  virtual int get_handle() = 0;

  virtual int handle_input() { return 0; }
  virtual int handle_output() { return 0; }
  virtual int handle_exception() { return -1; }

  // Removes the handler from its reactor. Whoever overrides it does the same, and
  // before the socket is closed.
  virtual int handle_close();

  virtual QOL_Reactor* reactor() { return reactor_; }
  virtual void set_reactor(QOL_Reactor* reactor) { reactor_ = reactor; }

  // What the handler waits for. Its reactor keeps it.
  uint32_t event_mask() const { return event_mask_; }

 private:
  friend class QOL_Select_Reactor;
  QOL_Reactor* reactor_;
  uint32_t event_mask_ = 0;
};
