// at_edge runs the body of a function that games call. Nothing that the body throws reaches
// the game: the call then answers kCallFailed, or null.
//
//   int32_t kyt_sdk_release_busi_interf() {
//     return at_edge([] { return kyt_sdk_release(); });
//   }
#pragma once

#include <cstdint>
#include <type_traits>

#include "derivuz/kyt_sdk/base/process/forked_child.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"

namespace kyt_sdk_impl {

// What the functions that games call answer besides 0.
enum CallResult : int32_t {
  kInvalidCall = 1,  // an argument is missing or wrong
  kNoGameFunction = 2,
  kCallFailed = 3,
};

// Does the same for a function that has another answer for failure.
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

}  // namespace kyt_sdk_impl
