// Sending and receiving: once, the whole length, or within a time-out.
//
// All functions return the number of bytes, 0 if the peer has closed the connection, or -1 on
// failure. A time-out is a failure with kTimedOut in errno, even if some bytes were transferred
// before. After a success errno is 0, so that log lines never show the error of an earlier wait.
//
// A signal ends none of these calls. None of them switches the socket between blocking and
// non-blocking, or raises SIGPIPE. socket_wait.h tells how time-outs work.
#pragma once

#include <sys/socket.h>
#include <sys/uio.h>

#include "commlib/qollib/os/time/time_value.h"

namespace QOL_OS {

// Transfer once: the bytes that arrive first, or as many as the system takes.
ssize_t recv(int handle, void* buffer, size_t size, int flags);
ssize_t send(int handle, const void* data, size_t length, int flags);
ssize_t recv(int handle, void* buffer, size_t size, QOL_Time_Value* timeout, int flags);

// Transfer the whole length, or return the result of the transfer that failed.
ssize_t recv_n(int handle, void* buffer, size_t length, int flags);
ssize_t send_n(int handle, const void* data, size_t length, int flags);
ssize_t recv_n(int handle, void* buffer, size_t length, QOL_Time_Value* timeout, int flags);
ssize_t send_n(int handle, const void* data, size_t length, QOL_Time_Value* timeout, int flags);

// These give the time-out to the socket, which keeps it: from then on, it limits each single
// transfer. 0 means no limit.
ssize_t recv_n_timeo(int handle, void* buffer, size_t length, QOL_Time_Value timeout, int flags);
ssize_t send_n_timeo(int handle, const void* data, size_t length, QOL_Time_Value timeout,
                     int flags);
ssize_t recvfrom_timeo(int handle, void* buffer, size_t size, sockaddr* from,
                       socklen_t* from_length, QOL_Time_Value timeout, int flags);

// Transfer one datagram. If a received one is longer than the buffer, the call fails with
// kMessageTooLong, unless the flags have MSG_PEEK.
ssize_t recvfrom(int handle, void* buffer, size_t size, int flags, sockaddr* from,
                 socklen_t* from_length);
ssize_t recvfrom(int handle, void* buffer, size_t size, sockaddr* from, socklen_t* from_length,
                 QOL_Time_Value* timeout, int flags);
ssize_t sendto(int handle, const void* data, size_t length, int flags, const sockaddr* to,
               socklen_t to_length);

// Transfer once, from or into several buffers.
ssize_t recvv(int handle, const iovec* buffers, int count);
ssize_t sendv(int handle, const iovec* buffers, int count);
ssize_t recvmsg(int handle, msghdr* message, int flags);
ssize_t sendmsg(int handle, const msghdr* message, int flags);

}  // namespace QOL_OS
