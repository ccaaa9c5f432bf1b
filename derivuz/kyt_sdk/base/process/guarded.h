// guarded runs work that may fail without taking along what it is part of: one pass of a thread,
// or a call of the game. What the work throws is logged, and the answer is then `otherwise`.
//
//   return guarded([&] { return start(game); }, -1);
#pragma once

#include <cxxabi.h>

#include <exception>
#include <type_traits>

namespace kyt_sdk_impl {

void log_exception(const char* function, const char* reason);

// For work that a player can make fail as often as he likes.
void log_exception_limited(const char* function, const char* reason);

template <class Work, class Answer>
std::invoke_result_t<Work> guarded(Work work, Answer otherwise,
                                   const char* function = __builtin_FUNCTION(),
                                   decltype(&log_exception) log = log_exception) {
  try {
    return work();
  } catch (const abi::__forced_unwind&) {
    throw;  // nobody's failure: the host ends this thread, and has to get through
  } catch (const std::exception& error) {
    log(function, error.what());
  } catch (...) {
    log(function, "not a std::exception");
  }
  return otherwise;
}

}  // namespace kyt_sdk_impl
