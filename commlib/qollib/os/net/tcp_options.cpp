/*
 * Sets options of a TCP socket and asks the system about its state, without waiting and without
 * keeping anything between calls.
 */
#include "commlib/qollib/os/net/tcp_options.h"

#include <linux/sockios.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>

#include <algorithm>

#include "commlib/qollib/os/net/socket.h"

namespace QOL_OS {
namespace {

int set(int handle, int level, int option, int value) {
  return QOL_OS::setsockopt(handle, level, option, &value, sizeof(value));
}

}  // namespace

int send_small_data_at_once(int handle) { return set(handle, IPPROTO_TCP, TCP_NODELAY, 1); }

// Keep-alive counts whole seconds, at least 1: 20 seconds of silence give 10, and 100 ms give 1.
// TCP_USER_TIMEOUT takes the exact milliseconds.
int break_after_silence(int handle, const QOL_Time_Value& silence) {
  // If a connection is idle, the system asks the peer's host for a sign of life halfway.
  const int seconds = std::max(1, static_cast<int>(silence.seconds()) / 2);
  const int milliseconds = static_cast<int>(silence.to_msec());
  return set(handle, SOL_SOCKET, SO_KEEPALIVE, 1) == 0 &&
                 set(handle, IPPROTO_TCP, TCP_KEEPIDLE, seconds) == 0 &&
                 set(handle, IPPROTO_TCP, TCP_KEEPINTVL, seconds) == 0 &&
                 set(handle, IPPROTO_TCP, TCP_USER_TIMEOUT, milliseconds) == 0
             ? 0
             : -1;
}

bool has_hung_up(int handle) {
  pollfd peer{handle, POLLRDHUP, 0};
  // The system reports POLLERR and POLLHUP unasked, so a reset counts as well.
  return ::poll(&peer, 1, 0) > 0 && !(peer.revents & POLLNVAL);
}

size_t bytes_not_received(int handle) {
  int bytes = 0;
  // A failed query also gives 0, just like a peer that has confirmed everything.
  return ::ioctl(handle, SIOCOUTQ, &bytes) == 0 ? static_cast<size_t>(bytes) : 0;
}

}  // namespace QOL_OS
