/*
 * Puts layers around the system's transfer calls. Results pass through uninterrupted(), which
 * repeats a call after a signal and clears errno on success. Functions that take a pointer to a
 * time-out add within(), which waits in wait_socket_ready() only after a try that would block. The
 * _n functions add whole(), which passes on the offset reached so far. The _timeo functions set
 * the limit on the socket instead, and then translate its error.
 */
#include "commlib/qollib/os/net/socket_transfer.h"

#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/net/socket.h"
#include "commlib/qollib/os/net/socket_error.h"
#include "commlib/qollib/os/net/socket_wait.h"

namespace QOL_OS {
namespace {

// Repeats a transfer that a signal interrupted.
template <typename Transfer>
ssize_t uninterrupted(Transfer transfer) {
  ssize_t count;
  do count = transfer();
  while (count < 0 && errno == EINTR);
  // A system call that succeeds leaves errno as it was, so the EINTR of an earlier round would
  // still stand there.
  if (count >= 0) errno = 0;
  return reported(count);
}

// Repeats a transfer that returns at once, until it succeeds or the time is up.
template <typename Transfer>
ssize_t within(QOL_Time_Value* timeout, int handle, uint32_t wanted, Transfer transfer) {
  for (;;) {
    // `transfer` must not block, so the callers add MSG_DONTWAIT: a blocking socket would
    // otherwise sleep here, beyond the time-out. As the try comes before the wait, data that is
    // already there arrives even with a time-out of 0.
    const ssize_t count = uninterrupted(transfer);
    if (count >= 0 || errno != kSocketWouldBlock) return count;
    // Ready is no promise: another thread may take the data first. So the loop tries again, with
    // what is left of the time-out.
    if (wait_socket_ready(handle, timeout, wanted) <= 0) return -1;
  }
}

// Calls transfer(bytes done so far) until the whole length is done.
template <typename Transfer>
ssize_t whole(size_t length, Transfer transfer) {
  // For length 10 and transfers of 4 and 6 bytes, `done` goes 0, 4, 10, and the result is 10. If
  // the second transfer returns 0 or -1, so does this function, and the count of 4 is lost. Length
  // 0 returns 0 without a transfer.
  for (size_t done = 0; done < length;) {
    const ssize_t count = transfer(done);
    if (count <= 0) return count;
    done += static_cast<size_t>(count);
  }
  return static_cast<ssize_t>(length);
}

char* at(void* buffer, size_t offset) { return static_cast<char*>(buffer) + offset; }
const char* at(const void* data, size_t offset) { return static_cast<const char*>(data) + offset; }

int limit_transfers(int handle, int option, QOL_Time_Value timeout) {
  const timeval limit{timeout.seconds(), timeout.microseconds()};
  return QOL_OS::setsockopt(handle, SOL_SOCKET, option, &limit, sizeof(limit));
}

// After a time-out that the socket keeps itself, the system says "would block".
ssize_t as_time_out(ssize_t count) {
  if (count < 0 && errno == kSocketWouldBlock) errno = kTimedOut;
  return count;
}

}  // namespace

ssize_t recv(int handle, void* buffer, size_t size, int flags) {
  return uninterrupted([&] { return ::recv(handle, buffer, size, flags); });
}

ssize_t send(int handle, const void* data, size_t length, int flags) {
  return uninterrupted([&] { return ::send(handle, data, length, flags | MSG_NOSIGNAL); });
}

ssize_t recv(int handle, void* buffer, size_t size, QOL_Time_Value* timeout, int flags) {
  return within(timeout, handle, kReadable,
                [&] { return ::recv(handle, buffer, size, flags | MSG_DONTWAIT); });
}

ssize_t recv_n(int handle, void* buffer, size_t length, int flags) {
  return whole(length,
               [&](size_t done) { return recv(handle, at(buffer, done), length - done, flags); });
}

ssize_t send_n(int handle, const void* data, size_t length, int flags) {
  return whole(length,
               [&](size_t done) { return send(handle, at(data, done), length - done, flags); });
}

ssize_t recv_n(int handle, void* buffer, size_t length, QOL_Time_Value* timeout, int flags) {
  // All rounds share one `timeout`, and each wait shortens it, so it limits the whole length and
  // not each part.
  return whole(length, [&](size_t done) {
    return recv(handle, at(buffer, done), length - done, timeout, flags);
  });
}

ssize_t send_n(int handle, const void* data, size_t length, QOL_Time_Value* timeout, int flags) {
  return whole(length, [&](size_t done) {
    return within(timeout, handle, kWritable, [&] {
      return ::send(handle, at(data, done), length - done, flags | MSG_DONTWAIT | MSG_NOSIGNAL);
    });
  });
}

ssize_t recv_n_timeo(int handle, void* buffer, size_t length, QOL_Time_Value timeout, int flags) {
  // Without the limit, a blocking socket could wait for ever, so a failure here ends the call.
  // With a limit of 2 seconds, two halves that take 1.5 seconds each still succeed, after 3
  // seconds.
  if (limit_transfers(handle, SO_RCVTIMEO, timeout) < 0) return -1;
  return as_time_out(recv_n(handle, buffer, length, flags));
}

ssize_t send_n_timeo(int handle, const void* data, size_t length, QOL_Time_Value timeout,
                     int flags) {
  if (limit_transfers(handle, SO_SNDTIMEO, timeout) < 0) return -1;
  return as_time_out(send_n(handle, data, length, flags));
}

ssize_t recvfrom_timeo(int handle, void* buffer, size_t size, sockaddr* from,
                       socklen_t* from_length, QOL_Time_Value timeout, int flags) {
  if (limit_transfers(handle, SO_RCVTIMEO, timeout) < 0) return -1;
  return as_time_out(QOL_OS::recvfrom(handle, buffer, size, flags, from, from_length));
}

ssize_t recvfrom(int handle, void* buffer, size_t size, int flags, sockaddr* from,
                 socklen_t* from_length) {
  // recvmsg() tells in msg_flags that a datagram was cut. The count alone would look like a
  // success.
  iovec room{buffer, size};
  msghdr datagram{};
  datagram.msg_name = from;
  datagram.msg_namelen = from_length ? *from_length : 0;
  datagram.msg_iov = &room;
  datagram.msg_iovlen = 1;
  const ssize_t count = QOL_OS::recvmsg(handle, &datagram, flags);
  // Stored only on success: after a try that would block, the overload with a time-out calls again
  // and still needs the caller's capacity here.
  if (count >= 0 && from_length) *from_length = datagram.msg_namelen;
  // A datagram of 1500 bytes fills a buffer of 1000, and its rest is gone, so this is a failure.
  // With MSG_PEEK it stays queued and can be read again.
  if (count >= 0 && datagram.msg_flags & MSG_TRUNC && !(flags & MSG_PEEK)) {
    return posix_result(kMessageTooLong);
  }
  return count;
}

ssize_t recvfrom(int handle, void* buffer, size_t size, sockaddr* from, socklen_t* from_length,
                 QOL_Time_Value* timeout, int flags) {
  return within(timeout, handle, kReadable, [&] {
    return QOL_OS::recvfrom(handle, buffer, size, flags | MSG_DONTWAIT, from, from_length);
  });
}

ssize_t sendto(int handle, const void* data, size_t length, int flags, const sockaddr* to,
               socklen_t to_length) {
  return uninterrupted(
      [&] { return ::sendto(handle, data, length, flags | MSG_NOSIGNAL, to, to_length); });
}

ssize_t recvv(int handle, const iovec* buffers, int count) {
  return uninterrupted([&] { return ::readv(handle, buffers, count); });
}

ssize_t sendv(int handle, const iovec* buffers, int count) {
  // writev() takes no flags, so it couldn't hold back SIGPIPE; sendmsg() can. It only reads the
  // buffers, which makes the const_cast harmless.
  msghdr message{};
  message.msg_iov = const_cast<iovec*>(buffers);
  message.msg_iovlen = static_cast<size_t>(count);
  return QOL_OS::sendmsg(handle, &message, 0);
}

ssize_t recvmsg(int handle, msghdr* message, int flags) {
  return uninterrupted([&] { return ::recvmsg(handle, message, flags); });
}

ssize_t sendmsg(int handle, const msghdr* message, int flags) {
  return uninterrupted([&] { return ::sendmsg(handle, message, flags | MSG_NOSIGNAL); });
}

}  // namespace QOL_OS
