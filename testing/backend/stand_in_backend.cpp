/*
 * Runs a TCP server on one thread, which waits in poll() and then does a round of opening or
 * closing, accepting, reading and writing. The public methods don't touch the sockets: they change
 * members under the mutex and, where the thread must act at once, write to the wake event.
 * Received bytes gather in `unread`, are cut into frames and given to the answer for their
 * command, whose bytes go to `unsent`, or to `held` while answers are held back. Each round ends
 * by notifying `changed_`, on which the waiting methods depend.
 */
#include "testing/backend/stand_in_backend.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <stdexcept>
#include <utility>

#include "testing/eventually.h"

namespace {

constexpr size_t kLongestFrame = 65536;
constexpr size_t kLengthBytes = 4;

// Reads the highest byte first: 0, 0, 1, 2 gives 258. The caller makes sure that four bytes are
// there from `at` on. Without the cast, a byte above 127 could be negative and spoil the higher
// bits.
uint32_t frame_length(const std::string& bytes, size_t at) {
  uint32_t length = 0;
  for (size_t i = 0; i < kLengthBytes; ++i) {
    length = length << 8 | static_cast<uint8_t>(bytes[at + i]);
  }
  return length;
}

}  // namespace

StandInBackend::StandInBackend(uint16_t port)
    : address_(LoopbackAddress(port).address()), wake_event_(eventfd(0, EFD_CLOEXEC)) {
  // The thread must run before start() is called, since start() waits for it to open the listener.
  thread_ = std::thread([this] { run(); });
  start();
}

StandInBackend::~StandInBackend() {
  {
    // The lock ends before join(), because the thread needs the mutex to see `finished_` and leave
    // its loop. The wake event is closed only after that, as the thread polls it.
    Lock lock(mutex_);
    open_ = false;
    finished_ = true;
    eventfd_write(wake_event_, 1);
  }
  thread_.join();
  close(wake_event_);
}

std::string StandInBackend::ip() const { return address_.ip_text(); }

void StandInBackend::answer(uint32_t command, Answer answer) {
  Lock lock(mutex_);
  answers_[command] = std::move(answer);
}

void StandInBackend::hold_answers(bool hold) {
  Lock lock(mutex_);
  holding_ = hold;
  if (hold) return;
  for (Connection& connection : connections_) {
    // exchange() empties `held`, so that a second call with false doesn't send the same answers
    // again.
    connection.unsent += std::exchange(connection.held, {});
  }
  eventfd_write(wake_event_, 1);
}

void StandInBackend::stop_reading(bool stop) {
  Lock lock(mutex_);
  deaf_ = stop;
  // poll() still waits with the events chosen earlier; waking it makes run() choose them anew.
  eventfd_write(wake_event_, 1);
}

void StandInBackend::send(const std::string& bytes) {
  Lock lock(mutex_);
  for (Connection& connection : connections_) connection.unsent += bytes;
  eventfd_write(wake_event_, 1);
}

void StandInBackend::close_connections() {
  Lock lock(mutex_);
  for (Connection& connection : connections_) connection.ended = true;
  // The thread removes ended connections at the end of a round, so none that is marked means that
  // all of them are gone.
  change(lock, [this] {
    return std::none_of(connections_.begin(), connections_.end(),
                        [](const Connection& connection) { return connection.ended; });
  });
}

void StandInBackend::stop() {
  Lock lock(mutex_);
  open_ = false;
  change(lock, [this] { return listener_.get_handle() < 0; });
}

void StandInBackend::start() {
  Lock lock(mutex_);
  open_ = true;
  change(lock, [this] { return listener_.get_handle() >= 0; });
}

void StandInBackend::change(Lock& lock, const std::function<bool()>& done) {
  // The caller holds the lock, and wait_for() gives it up while waiting, so the thread can do its
  // round. `done` is checked with the lock held.
  eventfd_write(wake_event_, 1);
  if (!changed_.wait_for(lock, kTestPatience, done)) {
    throw std::runtime_error("the stand-in backend at " + ip() + " doesn't do as it is told");
  }
}

std::vector<StandInBackend::Received> StandInBackend::wait_for_messages(size_t count) {
  Lock lock(mutex_);
  // If the time runs out, nothing is thrown: the caller gets what has come and must check the
  // count.
  changed_.wait_for(lock, kTestPatience, [&] { return messages_.size() >= count; });
  return messages_;
}

size_t StandInBackend::wait_for_connections(size_t count) {
  Lock lock(mutex_);
  changed_.wait_for(lock, kTestPatience, [&] { return connections_.size() >= count; });
  return connections_.size();
}

void StandInBackend::keep_no_messages() {
  Lock lock(mutex_);
  keeps_messages_ = false;
}

std::vector<std::string> StandInBackend::faults() const {
  Lock lock(mutex_);
  return faults_;
}

void StandInBackend::run() {
  Lock lock(mutex_);
  while (!finished_) {
    // The wake event must stay first, since waiting[0] is read below. A closed listener has a
    // negative handle, which poll() ignores.
    std::vector<pollfd> waiting = {{wake_event_, POLLIN, 0}, {listener_.get_handle(), POLLIN, 0}};
    for (const Connection& connection : connections_) {
      // POLLOUT is asked for only if there is something to send; an idle socket is nearly always
      // writable, and poll() would return at once, over and over.
      const int events = (deaf_ ? 0 : POLLIN) | (connection.unsent.empty() ? 0 : POLLOUT);
      waiting.push_back({connection.socket.get_handle(), static_cast<short>(events), 0});
    }
    lock.unlock();
    poll(waiting.data(), waiting.size(), -1);
    eventfd_t ignored;
    // Reading resets the event, or the next poll() would return immediately. It is read only when
    // ready, because the read would block otherwise.
    if (waiting[0].revents) eventfd_read(wake_event_, &ignored);
    lock.lock();

    open_or_close();
    accept_all();
    for (Connection& connection : connections_) {
      if (!deaf_ && !connection.ended) read(connection, lock);
      if (!connection.ended) write(connection);
    }
    // Connections are removed only here, after the loop that still holds references to them.
    connections_.remove_if([](const Connection& connection) { return connection.ended; });
    changed_.notify_all();
  }
}

void StandInBackend::open_or_close() {
  if (open_ && listener_.get_handle() < 0) {
    if (listener_.open(&address_, AF_INET, 0, true) == 0) ::listen(listener_.get_handle(), 128);
  } else if (!open_) {
    listener_.close();
    connections_.clear();
  }
}

void StandInBackend::accept_all() {
  if (listener_.get_handle() < 0) return;
  pollfd waiting = {listener_.get_handle(), POLLIN, 0};
  // The listener blocks, so accept4() is called only when poll() reports a waiting peer.
  while (poll(&waiting, 1, 0) > 0) {
    const int handle = ::accept4(listener_.get_handle(), nullptr, nullptr, SOCK_CLOEXEC);
    if (handle < 0) return;
    connections_.emplace_back().number = connections_so_far_++;
    connections_.back().socket.set_handle(handle);
  }
}

void StandInBackend::read(Connection& connection, Lock& lock) {
  char bytes[65536];
  const ssize_t count = ::recv(connection.socket.get_handle(), bytes, sizeof(bytes), MSG_DONTWAIT);
  if (count > 0) {
    connection.unread.append(bytes, static_cast<size_t>(count));
    take_frames(connection, lock);
  } else if (count == 0 || (errno != EAGAIN && errno != EINTR)) {
    // Bytes left over here are the start of a frame whose rest can no longer come.
    if (!connection.unread.empty()) faults_.push_back("the connection ended within a frame");
    connection.ended = true;
  }
}

// Takes every whole frame from `unread` and keeps the rest for the next read. With frames of 105
// and 110 bytes and 20 bytes of a third, `position` ends at 215 and the 20 bytes stay.
void StandInBackend::take_frames(Connection& connection, Lock& lock) {
  size_t position = 0;
  try {
    while (connection.unread.size() - position >= kLengthBytes) {
      const uint32_t length = frame_length(connection.unread, position);
      if (length > kLongestFrame) throw std::runtime_error("the frame is too long");
      if (connection.unread.size() - position < length) break;
      // The length counts its own four bytes. One below four makes decode() throw, so the loop
      // can't stand still on it.
      const auto message = WireMessage::decode(connection.unread.substr(position, length));
      position += length;
      if (keeps_messages_) messages_.push_back({message, connection.number});

      const auto found = answers_.find(message.command);
      if (found == answers_.end()) continue;
      // The answer is copied and then called without the lock, so it may call the backend's own
      // methods, even replace itself. `connection` stays valid meanwhile, because only this thread
      // removes connections.
      const Answer answer = found->second;
      lock.unlock();
      const std::string bytes = answer(message);
      lock.lock();
      (holding_ ? connection.held : connection.unsent) += bytes;
    }
  } catch (const std::exception& fault) {
    if (!lock.owns_lock()) lock.lock();  // the answer has thrown
    faults_.push_back(fault.what());
    connection.ended = true;
  }
  connection.unread.erase(0, position);
}

void StandInBackend::write(Connection& connection) {
  while (!connection.unsent.empty()) {
    // MSG_NOSIGNAL turns writing to a closed connection into an error instead of a signal that
    // would end the process. What a full buffer doesn't take stays in `unsent` until poll()
    // reports room.
    const ssize_t count = ::send(connection.socket.get_handle(), connection.unsent.data(),
                                 connection.unsent.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (count < 0) {
      connection.ended = errno != EAGAIN && errno != EINTR;
      return;
    }
    connection.unsent.erase(0, static_cast<size_t>(count));
  }
}
