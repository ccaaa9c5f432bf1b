// Waiting until sockets are ready, for any number of descriptors in the process.
//
// Time-outs work the same everywhere in the socket layer: null waits without limit,
// and the time spent waiting is taken off the caller's value, so that one budget can
// be spread over several calls. A wait that is interrupted (interruption.h) ends as a time-out.
#pragma once

#include <poll.h>

#include <cstdint>
#include <vector>

#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/os/time/time_conversion.h"
#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// What a socket is waited for, also combined. A broken connection is ready for all.
inline constexpr uint32_t kReadable = 1;
inline constexpr uint32_t kWritable = 2;
inline constexpr uint32_t kExceptional = 4;

// Above 0 when the socket is ready, 0 with kTimedOut in errno after the time-out,
// -1 on failure.
int wait_socket_ready(int handle, QOL_Time_Value* timeout, uint32_t wanted);

// The same, and says which of the wanted kinds are ready.
int wait_socket_ready(int handle, QOL_Time_Value* timeout, uint32_t wanted, uint32_t* ready);

// Waits for any of the sockets in the three sets, each of which may be null, and
// leaves the ready ones in them. Returns how many those are, 0 after the time-out.
// Without a socket it sleeps for the time-out; without a time-out too it fails.
using SocketSet = std::vector<int>;
int select(SocketSet* read, SocketSet* write, SocketSet* exception, QOL_Time_Value* timeout);

// What the two above and the reactor's poller are made of: poll() in microseconds,
// which goes on after a signal.
int poll_sockets(pollfd* sockets, size_t count, QOL_Time_Value* timeout);
short to_poll_events(uint32_t wanted);
uint32_t to_readiness(short poll_events);

// Calls wait(limit), where a null limit is none, and takes the time spent off the time-out.
template <typename Wait>
int spend_timeout(QOL_Time_Value* timeout, Wait wait) {
  if (!timeout) return wait(nullptr);
  const QOL_Time_Value start = get_uptime();
  // A difference is normalised: the system refuses negative times and a million microseconds.
  const timespec limit = time_value_to_timespec(*timeout - QOL_Time_Value());
  const int result = wait(&limit);
  *timeout -= get_uptime() - start;
  return result;
}

}  // namespace QOL_OS
