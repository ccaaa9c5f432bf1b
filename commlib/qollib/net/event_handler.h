// QOL_Event_Handler: the functions that a reactor calls when a socket is ready. A class that has a
// socket derives from it, and registers its objects with a QOL_Reactor.
//
// If handle_input, handle_output or handle_exception returns -1, the reactor calls handle_close.
// After any other result, the handler stays registered.
#pragma once

#include <cstdint>

#include "commlib/qollib/non_copyable.h"

class QOL_Reactor;

class QOL_Event_Handler : public QOL_NON_Copyable {
 public:
  enum Mask : uint32_t {
    READ_MASK = 0x02,    // handle_input
    WRITE_MASK = 0x04,   // handle_output
    EXCEPT_MASK = 0x08,  // handle_exception
    // For a non-blocking connect, whether it is still in progress or not. The reactor reports the
    // outcome with one call: handle_output if the socket is connected, and handle_input if the
    // connect failed. Reading from the socket then gives the error.
    CONNECT_MASK = 0x10,
    ACCEPT_MASK = 0x20,  // handle_input, as for READ_MASK
  };

  explicit QOL_Event_Handler(QOL_Reactor* reactor = nullptr) : reactor_(reactor) {}
  virtual ~QOL_Event_Handler() = default;

  // Must return the same socket as long as the handler is registered.
  virtual int get_handle() = 0;

  virtual int handle_input() { return 0; }
  virtual int handle_output() { return 0; }
  virtual int handle_exception() { return -1; }

  // Removes the handler from reactor(). So a class that registers its objects must also pass the
  // reactor to the constructor or to set_reactor(): register_handler() doesn't set it. A class that
  // overrides this function must remove the handler, too, before it closes the socket.
  virtual int handle_close();

  virtual QOL_Reactor* reactor() { return reactor_; }
  virtual void set_reactor(QOL_Reactor* reactor) { reactor_ = reactor; }

  // What the handler waits for, as its reactor has noted it.
  uint32_t event_mask() const { return event_mask_; }

 private:
  friend class QOL_Select_Reactor;
  QOL_Reactor* reactor_;
  uint32_t event_mask_ = 0;
};
