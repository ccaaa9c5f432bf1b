#include "commlib/qollib/os/socket_poller.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/socket_error.h"

namespace QOL_OS {

// epoll's bits are those of poll.
static_assert(EPOLLIN == POLLIN && EPOLLOUT == POLLOUT && EPOLLPRI == POLLPRI &&
              EPOLLERR == POLLERR && EPOLLHUP == POLLHUP);

SocketPoller::SocketPoller()
    : epoll_(epoll_create1(EPOLL_CLOEXEC)), alarm_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
  if (epoll_ < 0 || alarm_ < 0)
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] no descriptor to wait with, error %d|%s.", errno,
            error_text(errno));
}

SocketPoller::~SocketPoller() {
  if (epoll_ >= 0) ::close(epoll_);
  if (alarm_ >= 0) ::close(alarm_);
}

bool SocketPoller::watch(int handle, uint32_t wanted, void* owner) {
  epoll_event event{};
  event.events = static_cast<uint32_t>(to_poll_events(wanted));
  event.data.ptr = owner;
  if (wanted != 0)
    return epoll_ctl(epoll_, EPOLL_CTL_MOD, handle, &event) == 0 ||
           epoll_ctl(epoll_, EPOLL_CTL_ADD, handle, &event) == 0;

  epoll_ctl(epoll_, EPOLL_CTL_DEL, handle, &event);
  for (int i = 0; i < count_; ++i)
    if (events_[i].data.ptr == owner) events_[i].data.ptr = nullptr;
  return true;
}

int SocketPoller::wait(QOL_Time_Value* timeout) {
  const auto take_ready = [this] {
    return count_ = std::max(0, epoll_wait(epoll_, events_.data(), kMostReady, 0));
  };
  if (take_ready() > 0 || (timeout && !timeout->is_positive())) return count_;

  // An interrupt before this line keeps the thread awake, one after it rings the alarm.
  if (state_.exchange(kAsleep) != kInterrupted) {
    // epoll_wait would count in milliseconds.
    pollfd sources[] = {{epoll_, POLLIN, 0}, {alarm_, POLLIN, 0}};
    poll_sockets(sources, std::size(sources), timeout);
    uint64_t rings;
    if (sources[1].revents && ::read(alarm_, &rings, sizeof(rings)) < 0) errno = 0;
  }
  state_.exchange(kAwake);
  return take_ready();
}

SocketPoller::Ready SocketPoller::ready(int index) const {
  const epoll_event& event = events_[index];
  return {event.data.ptr, to_readiness(static_cast<short>(event.events)),
          (event.events & (EPOLLERR | EPOLLHUP)) != 0};
}

void SocketPoller::interrupt() {
  if (state_.exchange(kInterrupted) == kAsleep) eventfd_write(alarm_, 1);
}

}  // namespace QOL_OS
