#include "commlib/qollib/os/thread/interruption.h"

#include <stdexcept>
#include <utility>

#include "commlib/qollib/os/time/clock.h"

namespace QOL_OS {
namespace {

thread_local const InterruptibleScope* threads_scope = nullptr;

}  // namespace

InterruptibleScope::InterruptibleScope(const std::atomic<bool>& flag,
                                       std::optional<std::chrono::seconds> limit)
    : flag_(flag), outer_(std::exchange(threads_scope, this)) {
  if (limit) deadline_ = get_uptime().duration() + *limit;
}

InterruptibleScope::~InterruptibleScope() { threads_scope = outer_; }

bool InterruptibleScope::is_over() const {
  return flag_ || (deadline_ && get_uptime().duration() >= *deadline_) ||
         (outer_ && outer_->is_over());
}

bool is_interruptible() { return threads_scope != nullptr; }

bool interrupted() { return threads_scope && threads_scope->is_over(); }

void throw_if_interrupted() {
  if (interrupted()) throw std::runtime_error("interrupted");
}

}  // namespace QOL_OS
