// guarded runs work that may fail without taking along what it is part of: one pass of a thread,
// or a call of the game. What the work throws is logged, the same at most once in five
// seconds, and the answer is then `otherwise`.
//
//   return guarded([&] { return start(game); }, -1);
#pragma once

#include <cxxabi.h>

#include <exception>
#include <type_traits>

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {

void log_exception(const char* function, const char* reason);

template <class Work, class Answer>
std::invoke_result_t<Work> guarded(Work work, Answer otherwise,
                                   const char* function = calling_function()) {
  try {
    return work();
  } catch (const abi::__forced_unwind&) {
    throw;  // nobody's failure: the host ends this thread, and has to get through
  } catch (const std::exception& error) {
    log_exception(function, error.what());
  } catch (...) {
    log_exception(function, "not a std::exception");
  }
  return otherwise;
}

// For work without an answer: whether it came to its end.
template <class Work>
auto guarded(Work work, const char* function = calling_function())
    -> std::enable_if_t<std::is_void_v<decltype(work())>, bool> {
  return guarded([&] { return work(), true; }, false, function);
}

}  // namespace kyt_sdk_impl
