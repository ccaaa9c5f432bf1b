// guarded() runs work whose exceptions must go no further, such as one pass of a thread's loop, or
// a function that the game has called. If the work throws, guarded() logs the reason and returns
// `otherwise`. The same reason is logged at most once in five seconds.
//
//   return guarded([&] { return start(game); }, -1);
//
// If the game cancels the thread, the thread ends after the work, or where the work allows it
// (cancellation.h).
#pragma once

#include <cxxabi.h>

#include <exception>
#include <type_traits>

#include "commlib/qollib/os/thread/cancellation.h"
#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {

void log_exception(const char* function, const char* reason);

// When a thread ends, there is no object behind the reference to __forced_unwind. So the sanitiser
// must not check it.
template <class Work, class Answer>
__attribute__((no_sanitize("undefined"))) std::invoke_result_t<Work> guarded(
    Work work, Answer otherwise, const char* function = calling_function()) {
  const QOL_OS::PostponedCancellation whole;
  try {
    return work();
  } catch (const abi::__forced_unwind&) {
    throw;  // no failure: the game has ended this thread
  } catch (const std::exception& error) {
    log_exception(function, error.what());
  } catch (...) {
    log_exception(function, "not a std::exception");
  }
  return otherwise;
}

// Does the same for work that returns nothing. Returns whether the work came to its end.
template <class Work>
auto guarded(Work work, const char* function = calling_function())
    -> std::enable_if_t<std::is_void_v<decltype(work())>, bool> {
  return guarded([&] { return work(), true; }, false, function);
}

}  // namespace kyt_sdk_impl
