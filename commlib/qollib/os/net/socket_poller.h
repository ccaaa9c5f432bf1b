// SocketPoller: one thread waits for thousands of sockets, and other threads can wake it up.
//
//   poller.watch(handle, kReadable, connection);
//   const int count = poller.wait(&timeout);
//   for (int i = 0; i < count; ++i)
//     if (auto ready = poller.ready(i); ready.owner) ...
//
// Only the waiting thread may call these functions, except interrupt().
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

  // Returns false if the system had no descriptor or no memory left. The poller can't be used then.
  bool is_open() const { return open_; }

  // From now on, each wait() reports this socket as long as it is ready in one of the `wanted` ways
  // (socket_wait.h). With `wanted` 0, the socket is no longer watched, and ready() reports nothing
  // more for its owner. Returns false if the system refuses.
  bool watch(int handle, uint32_t wanted, void* owner);

  // Sleeps until a socket is ready, the time-out has passed or interrupt() is called. A signal may
  // end the sleep, too. Returns how many sockets are ready, at most kMostReady. If there are more,
  // the next call reports them.
  int wait(QOL_Time_Value* timeout);

  struct Ready {
    void* owner;  // null if the socket is no longer watched
    uint32_t readiness;
    bool broken;  // the connection is closed on both sides, reset, or refused
  };
  Ready ready(int index) const;

  // Ends the current wait(), or the next one if the thread is awake. After that wait, the thread
  // sees all that the caller wrote before this call. It is cheap enough to be called for every
  // frame, since it makes a system call only if the thread sleeps.
  void interrupt();

  static constexpr int kMostReady = 256;

 private:
  enum State { kAwake, kAsleep, kInterrupted };

  // Both fill events_ and return how many there are, or -1.
  int take_ready();
  int sleep(QOL_Time_Value* timeout);

  int epoll_;
  int alarm_;  // an eventfd that wakes the thread up
  bool open_;
  std::atomic<State> state_{kAwake};
  int count_ = 0;
  std::array<epoll_event, kMostReady> events_;
};

}  // namespace QOL_OS
