// at_edge runs the body of a function that games call. Nothing that the body throws reaches
// the game: the call then answers kCallFailed, or null.
//
//   int32_t kyt_sdk_release_busi_interf() {
//     return at_edge([] { return kyt_sdk_release(); });
//   }
#pragma once

#include <cstdint>
#include <exception>
#include <type_traits>

namespace kyt_sdk_impl {

// What the functions that games call answer besides 0.
enum CallResult : int32_t {
  kInvalidCall = 1,  // an argument is missing or wrong
  kNoGameFunction = 2,
  kCallFailed = 3,
};

void log_exception(const char* function, const char* reason) noexcept;

template <class Body>
std::invoke_result_t<Body> at_edge(Body body,
                                   const char* function = __builtin_FUNCTION()) noexcept {
  try {
    return body();
  } catch (const std::exception& error) {
    log_exception(function, error.what());
  } catch (...) {
    log_exception(function, "not a std::exception");
  }
  if constexpr (std::is_pointer_v<std::invoke_result_t<Body>>) {
    return nullptr;
  } else {
    return kCallFailed;
  }
}

}  // namespace kyt_sdk_impl
