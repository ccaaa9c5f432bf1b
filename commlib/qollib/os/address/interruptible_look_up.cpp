/*
 * Lets a helper thread do the look-up while the caller waits in a way that an interruption can
 * end. ask() stores the answer in the shared LookUp and sets ended; the caller then joins the
 * thread and takes the answer. An interrupted caller leaves without joining.
 */
#include "commlib/qollib/os/address/interruptible_look_up.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <new>
#include <string>
#include <utility>

#include "commlib/qollib/os/address/resolver.h"
#include "commlib/qollib/os/error_number.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/thread/thread.h"

namespace QOL_OS {
namespace {

// Shared by the caller and the thread that asks. Whichever needs it last deletes it.
struct LookUp {
  // Frees an answer that nobody took, as after an interruption.
  ~LookUp() { QOL_OS::freeaddrinfo(found); }

  bool wait_for_end(std::chrono::nanoseconds limit) {
    std::unique_lock lock(mutex);
    // The condition is tested under the lock, so an end that comes before the wait is not missed.
    return changed.wait_for(lock, limit, [this] { return ended; });
  }

  // A copy, since the thread may outlast the caller's text.
  std::string host;
  addrinfo hints;
  addrinfo* found = nullptr;
  int result = 0;

  std::mutex mutex;
  std::condition_variable changed;
  bool ended = false;
};

using Share = std::shared_ptr<LookUp>;

int32_t ask(void* threads_share) {
  const std::unique_ptr<Share> share(static_cast<Share*>(threads_share));
  LookUp& look_up = **share;
  try {
    look_up.result =
        QOL_OS::getaddrinfo(look_up.host.c_str(), nullptr, &look_up.hints, &look_up.found);
  } catch (const std::bad_alloc&) {
    // The thread must still reach ended below, or the caller would go on waiting.
    look_up.result = EAI_MEMORY;
  }
  const std::lock_guard guard(look_up.mutex);
  look_up.ended = true;
  look_up.changed.notify_one();
  return 0;
}

}  // namespace

int look_up_interruptibly(const char* host, const addrinfo& hints, addrinfo** found) {
  constexpr uint64_t kStack = 1 << 20;
  if (interrupted()) return EAI_AGAIN;
  const Share look_up = std::make_shared<LookUp>();
  look_up->host = host;
  look_up->hints = hints;

  // Owned here until the thread has started; from then on ask() deletes it.
  auto threads_share = std::make_unique<Share>(look_up);
  Thread thread;
  if (pthread_create_simple(ask, threads_share.get(), &thread, 1, kStack) != 0) return EAI_SYSTEM;
  threads_share.release();

  const auto has_ended = [&](std::chrono::nanoseconds limit) {
    return look_up->wait_for_end(limit);
  };
  if (!wait_interruptibly(std::chrono::nanoseconds::max(), has_ended)) {
    errno = kTimedOut;
    return EAI_AGAIN;
  }
  // The exchange leaves a null behind, so that ~LookUp() doesn't free the list that the caller now
  // owns.
  QOL_OS::pthread_join(thread);
  *found = std::exchange(look_up->found, nullptr);
  return look_up->result;
}

}  // namespace QOL_OS
