// SocketPoller: one thread waits for thousands of sockets, and other threads can end
// its sleep.
//
//   poller.watch(handle, kReadable, connection);
//   const int count = poller.wait(&timeout);
//   for (int i = 0; i < count; ++i)
//     if (auto ready = poller.ready(i); ready.owner) ...
//
// Everything but interrupt() belongs to the waiting thread.
#pragma once

#include <sys/epoll.h>

#include <array>
#include <atomic>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/net/socket_wait.h"

namespace QOL_OS {

class SocketPoller : public QOL_NON_Copyable {
 public:
  SocketPoller();
  ~SocketPoller();

  // False when the system had no descriptors or no memory for it: it is of no use then.
  bool is_open() const { return open_; }

  // Waits for these kinds of readiness from now on; 0 waits for none, and what
  // ready() still held for the owner is gone. False when the system refuses.
  bool watch(int handle, uint32_t wanted, void* owner);

  // Sleeps until a socket is ready, the time-out has passed or interrupt() is called.
  // Returns how many sockets are ready, at most kMostReady: the others are next.
  int wait(QOL_Time_Value* timeout);

  struct Ready {
    void* owner;  // null when it was watched no longer by the time its turn came
    uint32_t readiness;
    bool broken;  // closed on both sides, reset, or refused
  };
  Ready ready(int index) const;

  // Ends the wait, or the next one when the thread is awake: whatever the caller wrote
  // before is seen after it. Free to call for every frame: it enters the system only when
  // the thread sleeps.
  void interrupt();

  static constexpr int kMostReady = 256;

 private:
  enum State { kAwake, kAsleep, kInterrupted };

  // These fill events_ and return how many there are, or -1.
  int take_ready();
  int sleep(QOL_Time_Value* timeout);

  int epoll_;
  int alarm_;  // readable when the sleeper is to wake up
  bool open_;
  std::atomic<State> state_{kAwake};
  int count_ = 0;
  std::array<epoll_event, kMostReady> events_;
};

}  // namespace QOL_OS
