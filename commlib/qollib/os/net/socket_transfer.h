// Sending and receiving: once, the whole length, or within a time-out.
//
// Results are counts of bytes, 0 when the peer has closed, and -1 on failure; a
// time-out is a failure with kTimedOut in errno, whatever was transferred before.
// Without a failure errno is 0, not that of an earlier wait: log lines may show it.
// Signals interrupt nothing here. No call changes the mode of the socket, and none
// raises SIGPIPE. See socket_wait.h for time-outs.
#pragma once

#include <sys/socket.h>
#include <sys/uio.h>

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// Once: whatever arrives first, or goes out at once.
ssize_t recv(int handle, void* buffer, size_t size, int flags);
ssize_t send(int handle, const void* data, size_t length, int flags);
ssize_t recv(int handle, void* buffer, size_t size, QOL_Time_Value* timeout, int flags);

// The whole length, or the result of the transfer that failed.
ssize_t recv_n(int handle, void* buffer, size_t length, int flags);
ssize_t send_n(int handle, const void* data, size_t length, int flags);
ssize_t recv_n(int handle, void* buffer, size_t length, QOL_Time_Value* timeout, int flags);
ssize_t send_n(int handle, const void* data, size_t length, QOL_Time_Value* timeout, int flags);

// These give the time-out to the socket, which keeps it: it limits every single
// transfer from then on. 0 means no limit.
ssize_t recv_n_timeo(int handle, void* buffer, size_t length, QOL_Time_Value timeout, int flags);
ssize_t send_n_timeo(int handle, const void* data, size_t length, QOL_Time_Value timeout,
                     int flags);
ssize_t recvfrom_timeo(int handle, void* buffer, size_t size, sockaddr* from,
                       socklen_t* from_length, QOL_Time_Value timeout, int flags);

// One datagram. One that is longer than the buffer fails with kMessageTooLong, unless
// the flags say MSG_PEEK.
ssize_t recvfrom(int handle, void* buffer, size_t size, int flags, sockaddr* from,
                 socklen_t* from_length);
ssize_t recvfrom(int handle, void* buffer, size_t size, sockaddr* from, socklen_t* from_length,
                 QOL_Time_Value* timeout, int flags);
ssize_t sendto(int handle, const void* data, size_t length, int flags, const sockaddr* to,
               socklen_t to_length);

// Once, from or into several buffers.
ssize_t recvv(int handle, const iovec* buffers, int count);
ssize_t sendv(int handle, const iovec* buffers, int count);
ssize_t recvmsg(int handle, msghdr* message, int flags);
ssize_t sendmsg(int handle, const msghdr* message, int flags);

}  // namespace QOL_OS
