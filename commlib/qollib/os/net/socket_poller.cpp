// wait() and interrupt() agree through state_:
//
//   - If interrupt() comes before the thread has set kAsleep, the thread doesn't go to sleep. If it
//     comes later, it rings the alarm, and the system remembers that until the sleep has begun.
//   - If interrupt() finds kInterrupted, it does nothing: an earlier call ends the same wait.
//
// After the wait, the thread must see what the caller of interrupt() wrote before the call. So each
// side has a fence between what it writes and its look at what the other side has written. Then
// either interrupt() sees that wait() has set the state back to kAwake, and ends the next wait, or
// the thread sees what the caller wrote. Without one of the fences, a wake-up can get lost.
#include "commlib/qollib/os/net/socket_poller.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/descriptor.h"
#include "commlib/qollib/os/net/socket_error.h"

namespace QOL_OS {

// socket_wait.h translates the bits of poll(). epoll must have the same ones.
static_assert(EPOLLIN == POLLIN && EPOLLOUT == POLLOUT && EPOLLPRI == POLLPRI &&
              EPOLLERR == POLLERR && EPOLLHUP == POLLHUP);

SocketPoller::SocketPoller()
    : epoll_(away_from_standard_ones(epoll_create1(EPOLL_CLOEXEC))),
      alarm_(away_from_standard_ones(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))) {
  epoll_event alarm{};
  alarm.events = EPOLLIN | EPOLLET;  // each ring is reported once, so nobody has to read it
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
  std::atomic_thread_fence(std::memory_order_seq_cst);  // its counterpart is in interrupt()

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

  // Kernels before 5.11 and some containers lack epoll_pwait2(), and epoll_wait() knows only whole
  // milliseconds. So the thread waits until epoll itself is readable, which takes one more call.
  pollfd ready{epoll_, POLLIN, 0};
  return poll_sockets(&ready, 1, timeout) > 0 ? take_ready() : 0;
}

SocketPoller::Ready SocketPoller::ready(int index) const {
  const epoll_event& event = events_[index];
  return {event.data.ptr, to_readiness(static_cast<short>(event.events)),
          (event.events & (EPOLLERR | EPOLLHUP)) != 0};
}

void SocketPoller::interrupt() {
  std::atomic_thread_fence(std::memory_order_seq_cst);  // its counterpart is in wait()
  // Most calls find that an earlier one has interrupted the thread. They only read the state, so
  // that it stays in the caches of all callers: each write would take it from the others.
  if (state_ == kInterrupted) return;
  if (state_.exchange(kInterrupted) == kAsleep) eventfd_write(alarm_, 1);
}

}  // namespace QOL_OS
