// What the getters of the text check have in common. Each says for itself which callbacks it needs,
// and where they are kept:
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

template <class Callbacks>
std::nullptr_t lacks_callback(const Callbacks* callbacks, const char* getter = calling_function()) {
  SDK_LOG_AS_LIMITED(kLogError, getter, "invalid args, init_info=%p",
                     static_cast<const void*>(callbacks));
  return nullptr;
}

// The table, or null when the text check doesn't start. Its verdicts go along `routes`.
template <class Table>
const Table* get_uic_interf(const Table& table, const VerdictRoutes& routes,
                            const char* getter = calling_function()) {
  return table_after([&] { return kyt_sdk_uic_init(routes); }, table,
                     "uic init fail, ret=", getter);
}

// The table for several texts, which belongs to more than one version.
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
