/*
 * Builds the waits for sockets on ppoll(). wait_socket_ready() and select() translate the wanted
 * kinds into poll events, call poll_sockets(), and translate the answer back. poll_sockets()
 * repeats after signals, and poll_interruptibly() cuts the wait into slices if the thread can be
 * interrupted.
 */
#include "commlib/qollib/os/net/socket_wait.h"

#include <utility>

#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket_error.h"
#include "commlib/qollib/os/thread/interruption.h"

namespace QOL_OS {
namespace {

int poll_interruptibly(pollfd* sockets, size_t count, const timespec* limit) {
  using std::chrono::nanoseconds;
  if (!is_interruptible()) return ::ppoll(sockets, count, limit, nullptr);
  const nanoseconds patience =
      limit ? std::chrono::seconds(limit->tv_sec) + nanoseconds(limit->tv_nsec)
            : nanoseconds::max();
  int ready = 0;
  wait_interruptibly(patience, [&](nanoseconds a_while) {
    // tv_nsec must stay below 1,000,000,000, so a slice has to be shorter than a second.
    const timespec short_limit{0, a_while.count()};
    ready = ::ppoll(sockets, count, &short_limit, nullptr);
    // A failure (-1) ends the wait, too. If no slice finds anything, `ready` stays 0, as after a
    // time-out.
    return ready != 0;
  });
  return ready;
}

}  // namespace

short to_poll_events(uint32_t wanted) {
  return static_cast<short>((wanted & kReadable ? POLLIN : 0) | (wanted & kWritable ? POLLOUT : 0) |
                            (wanted & kExceptional ? POLLPRI : 0));
}

uint32_t to_readiness(short poll_events) {
  const bool broken = poll_events & (POLLERR | POLLHUP | POLLNVAL);
  return (broken || poll_events & POLLIN ? kReadable : 0) |
         (broken || poll_events & POLLOUT ? kWritable : 0) |
         (broken || poll_events & POLLPRI ? kExceptional : 0);
}

int poll_sockets(pollfd* sockets, size_t count, QOL_Time_Value* timeout) {
  // Nothing could ever end this wait by becoming ready.
  if (count == 0 && !timeout) return posix_result(kInvalid);
  int ready;
  // spend_timeout() has already taken off the time slept: if a signal comes after 200 of 500 ms,
  // the next round gets 300.
  do {
    ready = spend_timeout(
        timeout, [&](const timespec* limit) { return poll_interruptibly(sockets, count, limit); });
  } while (ready < 0 && errno == EINTR);
  return reported(ready);
}

int wait_socket_ready(int handle, QOL_Time_Value* timeout, uint32_t wanted) {
  uint32_t ready;
  return wait_socket_ready(handle, timeout, wanted, &ready);
}

int wait_socket_ready(int handle, QOL_Time_Value* timeout, uint32_t wanted, uint32_t* ready) {
  pollfd socket{handle, to_poll_events(wanted), 0};
  *ready = 0;
  if (handle < 0) return posix_result(EBADF);  // poll() would ignore it, and wait
  // If nothing is wanted, this only sleeps for the time-out.
  const int count = poll_sockets(&socket, socket.events == 0 ? 0 : 1, timeout);
  // poll() counts a closed descriptor as ready, and to_readiness() would take it for a broken
  // connection.
  if (socket.revents & POLLNVAL) return posix_result(EBADF);
  if (count == 0) errno = kTimedOut;
  // A broken connection yields all three kinds, 7; if only kReadable is wanted, 7 & 1 leaves 1.
  if (count > 0) *ready = to_readiness(socket.revents) & wanted;
  return count;
}

int select(SocketSet* read, SocketSet* write, SocketSet* exception, QOL_Time_Value* timeout) {
  const struct {
    SocketSet* set;
    uint32_t wanted;
  } sides[] = {{read, kReadable}, {write, kWritable}, {exception, kExceptional}};

  // A handle in two sets gets two entries. The loop below relies on the same order to find each
  // handle's answer.
  std::vector<pollfd> sockets;
  for (const auto& side : sides) {
    if (side.set) {
      for (int handle : *side.set) sockets.push_back({handle, to_poll_events(side.wanted), 0});
    }
  }
  // On failure the caller's sets stay unchanged.
  if (poll_sockets(sockets.data(), sockets.size(), timeout) < 0) return -1;

  int count = 0;
  auto socket = sockets.begin();
  for (const auto& side : sides) {
    if (!side.set) continue;
    SocketSet ready;
    for (int handle : *side.set) {
      if (to_readiness((socket++)->revents) & side.wanted) ready.push_back(handle);
    }
    *side.set = std::move(ready);
    count += static_cast<int>(side.set->size());
  }
  return count;
}

}  // namespace QOL_OS
