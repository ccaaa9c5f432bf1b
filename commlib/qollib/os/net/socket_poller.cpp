// wait() and interrupt() meet in state_, whatever the order:
//
//   - An interrupt that comes before the thread says kAsleep keeps it awake. A later one rings the
//     alarm, and the system remembers that until the sleep begins.
//   - One that finds kInterrupted has nothing to do: that wait has yet to end.
//
// At its end the thread must see what the caller of interrupt() wrote before. So each side has a
// fence between its writing and its looking: either interrupt() sees that wait() has set the state
// back, and interrupts the next one, or the thread sees what was written. Without either fence a
// wake-up is soon lost.
#include "commlib/qollib/os/net/socket_poller.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/net/socket_error.h"

namespace QOL_OS {

// epoll's bits are those of poll.
static_assert(EPOLLIN == POLLIN && EPOLLOUT == POLLOUT && EPOLLPRI == POLLPRI &&
              EPOLLERR == POLLERR && EPOLLHUP == POLLHUP);

SocketPoller::SocketPoller()
    : epoll_(epoll_create1(EPOLL_CLOEXEC)), alarm_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
  epoll_event alarm{};
  alarm.events = EPOLLIN | EPOLLET;  // every ring is reported once, and nobody need read it
  alarm.data.ptr = this;
  open_ = epoll_ >= 0 && alarm_ >= 0 && epoll_ctl(epoll_, EPOLL_CTL_ADD, alarm_, &alarm) == 0;
  if (!open_) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] no descriptor to wait with, error %d|%s.", errno,
            error_text(errno));
  }
}

SocketPoller::~SocketPoller() {
  if (epoll_ >= 0) ::close(epoll_);
  if (alarm_ >= 0) ::close(alarm_);
}

bool SocketPoller::watch(int handle, uint32_t wanted, void* owner) {
  epoll_event event{};
  event.events = static_cast<uint32_t>(to_poll_events(wanted));
  event.data.ptr = owner;
  if (wanted != 0) {
    return epoll_ctl(epoll_, EPOLL_CTL_MOD, handle, &event) == 0 ||
           reported(epoll_ctl(epoll_, EPOLL_CTL_ADD, handle, &event)) == 0;
  }

  epoll_ctl(epoll_, EPOLL_CTL_DEL, handle, &event);
  for (int i = 0; i < count_; ++i) {
    if (events_[i].data.ptr == owner) events_[i].data.ptr = nullptr;
  }
  return true;
}

int SocketPoller::wait(QOL_Time_Value* timeout) {
  State awake = kAwake;
  const bool sleeps =
      (!timeout || timeout->is_positive()) && state_.compare_exchange_strong(awake, kAsleep);
  const int count = sleeps ? sleep(timeout) : take_ready();
  state_ = kAwake;
  std::atomic_thread_fence(std::memory_order_seq_cst);  // the other half is in interrupt()

  const auto end = std::remove_if(events_.begin(), events_.begin() + std::max(0, count),
                                  [this](const epoll_event& e) { return e.data.ptr == this; });
  return count_ = static_cast<int>(end - events_.begin());
}

int SocketPoller::take_ready() { return epoll_wait(epoll_, events_.data(), kMostReady, 0); }

int SocketPoller::sleep(QOL_Time_Value* timeout) {
  const int count = spend_timeout(timeout, [this](const timespec* limit) {
    return epoll_pwait2(epoll_, events_.data(), kMostReady, limit, nullptr);
  });
  if (count >= 0 || errno == EINTR) return count;

  // Kernels before 5.11 and some containers lack that call, and epoll_wait would count in
  // milliseconds. This takes one call more.
  pollfd ready{epoll_, POLLIN, 0};
  return poll_sockets(&ready, 1, timeout) > 0 ? take_ready() : 0;
}

SocketPoller::Ready SocketPoller::ready(int index) const {
  const epoll_event& event = events_[index];
  return {event.data.ptr, to_readiness(static_cast<short>(event.events)),
          (event.events & (EPOLLERR | EPOLLHUP)) != 0};
}

void SocketPoller::interrupt() {
  std::atomic_thread_fence(std::memory_order_seq_cst);  // the other half is in wait()
  // Most calls find it done. To look first leaves the state in the caches of all who call.
  if (state_ == kInterrupted) return;
  if (state_.exchange(kInterrupted) == kAsleep) eventfd_write(alarm_, 1);
}

}  // namespace QOL_OS
