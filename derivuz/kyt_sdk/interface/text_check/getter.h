// get_uic_interf is behind every getter of the text check. What differs is handed in: the table,
// where its verdicts go, and the callbacks that a game gives for them.
//
//   return get_uic_interf(__func__, kTable, derivuz_uic_common_callback, callbacks,
//                         Wanted{game_callback::text, &Callbacks::on_text_judge_result});
#pragma once

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/text_check/text_check.h"

namespace kyt_sdk_impl {

// A callback that a game must give, and where it is kept.
template <class Callbacks, class Verdict>
struct Wanted {
  GameCallback<Verdict>& kept;
  int32_t (*Callbacks::*given)(const Verdict*);
};

// The compiler of the fuzzers doesn't deduce this by itself.
template <class Callbacks, class Verdict>
Wanted(GameCallback<Verdict>&, int32_t (*Callbacks::*)(const Verdict*))
    -> Wanted<Callbacks, Verdict>;

// Null when a callback is missing or the text check doesn't start. The log then names `getter`.
template <class Table, class Callbacks, class... Verdicts>
const Table* get_uic_interf(const char* getter, const Table& table, const VerdictRoutes& routes,
                            const Callbacks* callbacks, Wanted<Callbacks, Verdicts>... wanted) {
  const auto get = [&]() -> const Table* {
    if (!callbacks || !((callbacks->*wanted.given) && ...)) {
      SDK_LOG_AS_LIMITED(kLogError, getter, "invalid args, init_info=%p",
                         static_cast<const void*>(callbacks));
      return nullptr;
    }
    ((wanted.kept.function = callbacks->*(wanted.given)), ...);
    if (const int32_t result = kyt_sdk_uic_init(routes); result != 0) {
      SDK_LOG_AS_LIMITED(kLogError, getter, "uic init fail, ret=%d", result);
      return nullptr;
    }
    return &table;
  };
  return at_edge(get, getter);
}

// The table for several texts, which belongs to more than one version.
inline const KytSdkUicMultiTextInterf* get_uic_multi_text_interf(
    const VerdictRoutes& routes, const KytSdkUicMultiTextInitInfo* callbacks,
    const char* getter = calling_function()) {
  static constexpr KytSdkUicMultiTextInterf table = {kyt_sdk_uic_check_input_multi_text};
  return get_uic_interf(
      getter, table, routes, callbacks,
      Wanted{game_callback::multi_text, &KytSdkUicMultiTextInitInfo::on_multi_text_judge_result});
}

}  // namespace kyt_sdk_impl
