// What the getters of the text check share. Each getter itself tests whether the game has given the
// callbacks that this version needs, and stores them:
//
//   if (!callbacks || !callbacks->on_text_judge_result) return lacks_callback(callbacks);
//   game_callback::text.function = callbacks->on_text_judge_result;
//   return get_uic_interf(table, derivuz_uic_common_callback);
#pragma once

#include <cstddef>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/feature_activation.h"
#include "derivuz/kyt_sdk/interface/text_check/text_check.h"

namespace kyt_sdk_impl {

// Logs that a callback is missing, and returns null for the getter to return.
template <class Callbacks>
std::nullptr_t lacks_callback(const Callbacks* callbacks, const char* getter = calling_function()) {
  SDK_LOG_AS_LIMITED(kLogError, getter, "invalid args, init_info=%p",
                     static_cast<const void*>(callbacks));
  return nullptr;
}

// Starts the text check with these routes, and returns the table. Returns null if the check can't
// start.
template <class Table>
const Table* get_uic_interf(const Table& table, const VerdictRoutes& routes,
                            const char* getter = calling_function()) {
  return table_after([&] { return kyt_sdk_uic_init(routes); }, table,
                     "uic init fail, ret=", getter);
}

// The getter of the table for several texts. Three exports use it, each with other routes.
inline const KytSdkUicMultiTextInterf* get_uic_multi_text_interf(
    const VerdictRoutes& routes, const KytSdkUicMultiTextInitInfo* callbacks,
    const char* getter = calling_function()) {
  static constexpr KytSdkUicMultiTextInterf table = {kyt_sdk_uic_check_input_multi_text};
  if (!callbacks || !callbacks->on_multi_text_judge_result)
    return lacks_callback(callbacks, getter);
  game_callback::multi_text.function = callbacks->on_multi_text_judge_result;
  return get_uic_interf(table, routes, getter);
}

}  // namespace kyt_sdk_impl
