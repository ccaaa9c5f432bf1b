#include "derivuz/kyt_sdk/framework/kytsdk_so/gate.h"

#include <algorithm>
#include <thread>

namespace kyt_sdk_impl {
namespace {

// Looks again and again. A visitor that should wake this thread would have to take a lock.
template <class Condition>
bool wait_until(std::chrono::steady_clock::time_point deadline, Condition holds) {
  while (!holds()) {
    if (std::chrono::steady_clock::now() >= deadline) return false;
    std::this_thread::sleep_for(std::chrono::microseconds(100));
  }
  return true;
}

}  // namespace

Gate::Closure::Closure(Gate& gate, std::chrono::milliseconds patience) : gate_(gate) {
  gate.keeper_inside_ = true;
  State found = kOpen;
  if (!gate.state_.compare_exchange_strong(found, kClosed)) patience = {};  // it was closed already
  alone_ =
      found != kSealed && wait_until(Clock::now() + patience, [&] { return !gate.has_visitors(); });
}

Gate::Closure::~Closure() {
  gate_.keeper_inside_ = false;
  if (gate_.is_sealed()) gate_.say_farewell_if_empty();
}

void Gate::open() {
  State closed = kClosed;
  state_.compare_exchange_strong(closed, kOpen);
}

void Gate::seal(std::chrono::milliseconds patience) {
  Clock::time_point never;
  sealed_at_.compare_exchange_strong(never, Clock::now());
  state_ = kSealed;
  say_farewell_if_empty();
  wait_until(sealed_at_.load() + patience, [this] { return farewell_over_.load(); });
}

bool Gate::has_visitors() const {
  return std::ranges::any_of(lanes_, [](const Lane& lane) { return lane.inside != 0; });
}

void Gate::say_farewell_if_empty() {
  if (keeper_inside_ || has_visitors() || farewell_begun_.exchange(true)) return;
  farewell_();
  farewell_over_ = true;
}

}  // namespace kyt_sdk_impl
