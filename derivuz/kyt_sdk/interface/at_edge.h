// at_edge runs the body of a function that games call, and returns the body's result. If the body
// throws, the game gets kCallFailed, or null from a function that returns a pointer. The same holds
// in a forked child of the game, where the body doesn't run (base/process/forked_child.h).
//
//   int32_t kyt_sdk_release_busi_interf() {
//     return at_edge([] { return kyt_sdk_release(); });
//   }
#pragma once

#include <cstdint>
#include <type_traits>

#include "commlib/qollib/os/thread/cancellation.h"
#include "derivuz/kyt_sdk/base/process/forked_child.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"

namespace kyt_sdk_impl {

// The results of functions that games call. 0 is success. Most of our own callbacks return these to
// their plugin, too.
enum CallResult : int32_t {
  kInvalidCall = 1,     // an argument is missing or wrong
  kNoGameFunction = 2,  // the game gave no callback for this; some of ours return kCallFailed then
  kCallFailed = 3,
};

// Does what at_edge does, but returns `failure` if the body throws or doesn't run.
template <class Body>
std::invoke_result_t<Body> at_edge_or(const std::invoke_result_t<Body>& failure, Body body,
                                      const char* function = calling_function()) {
  return ForkedChild::is_here() ? failure : guarded(body, failure, function);
}

template <class Body>
std::invoke_result_t<Body> at_edge(Body body, const char* function = calling_function()) {
  std::invoke_result_t<Body> failure{};
  if constexpr (!std::is_pointer_v<decltype(failure)>) failure = kCallFailed;
  return at_edge_or(failure, body, function);
}

// Calls a function of the game. It may never return, so the game can cancel the thread there.
template <class Function, class Record>
int32_t call_game(Function function, Record* record) {
  const QOL_OS::AllowedCancellation allowed;
  return function(record);
}

}  // namespace kyt_sdk_impl
