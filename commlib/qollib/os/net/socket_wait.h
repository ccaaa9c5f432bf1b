// Waiting until sockets are ready. The system's select() can't wait for a descriptor above 1023,
// but these functions can.
//
// Wherever a function for sockets takes a pointer to a time-out, null means no limit, and the time
// spent waiting is taken off the caller's value. So one budget can be spread over several calls.
//
// If the thread is interrupted (interruption.h), the waits of this file, and those made of them,
// end as if the time-out had passed.
#pragma once

#include <poll.h>

#include <cstdint>
#include <vector>

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/os/time/time_conversion.h"
#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// What a socket can be waited for, also combined. A broken connection is ready for all of it.
inline constexpr uint32_t kReadable = 1;
inline constexpr uint32_t kWritable = 2;
inline constexpr uint32_t kExceptional = 4;

// Returns a number above 0 if the socket is ready, 0 with kTimedOut in errno after the time-out, or
// -1 on failure.
int wait_socket_ready(int handle, QOL_Time_Value* timeout, uint32_t wanted);

// This one also stores in `ready` which of the `wanted` kinds the socket is ready for.
int wait_socket_ready(int handle, QOL_Time_Value* timeout, uint32_t wanted, uint32_t* ready);

// Waits until one of the sockets in the three sets is ready, and removes those that aren't. A set
// may be null. Returns how many sockets are left, which is 0 after the time-out. Without any socket
// it sleeps for the time-out, or fails if there is none.
using SocketSet = std::vector<int>;
int select(SocketSet* read, SocketSet* write, SocketSet* exception, QOL_Time_Value* timeout);

// As poll(), but it counts in microseconds, and goes on waiting after a signal. The functions above
// call it, and so does SocketPoller (socket_poller.h) on old kernels.
int poll_sockets(pollfd* sockets, size_t count, QOL_Time_Value* timeout);
short to_poll_events(uint32_t wanted);
uint32_t to_readiness(short poll_events);

// Calls `wait` with the time-out as a timespec, or null if there is none, and takes the time spent
// off the time-out.
template <typename Wait>
int spend_timeout(QOL_Time_Value* timeout, Wait wait) {
  if (!timeout) return wait(nullptr);
  const QOL_Time_Value start = get_uptime();
  // Subtracting 0 normalises the time: the system refuses negative ones and 1,000,000 microseconds.
  const timespec limit = time_value_to_timespec(*timeout - QOL_Time_Value());
  const int result = wait(&limit);
  *timeout -= get_uptime() - start;
  return result;
}

}  // namespace QOL_OS
