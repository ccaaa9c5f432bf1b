// FeatureActivation: the plugins of a feature become active once, whoever asks first.
//
//   static FeatureActivation activation;
//   return activation.activate({{KytSdkPluginId::kUserControl, on_notice}},
//                              [&] { callback = ...; });
//
// After a failure, the next call tries again. A release changes nothing.
#pragma once

#include <atomic>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <mutex>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"

namespace kyt_sdk_impl {

class FeatureActivation {
 public:
  struct Plugin {
    KytSdkPluginId id;
    IKytSdkPlugin::Callback callback = nullptr;
    void* argument = nullptr;  // of its init(); a module may keep it for good
  };

  // The log tells of a failure with this text, and the framework's result behind it.
  constexpr explicit FeatureActivation(const char* failure = "init fail, ret: ")
      : failure_(failure) {}

  // 0 or kCallFailed. `prepare` runs before the plugins become active, and only then: what the
  // game gave in a later call changes nothing.
  template <std::invocable Prepare>
  int32_t activate(std::initializer_list<Plugin> plugins, Prepare prepare,
                   const char* function = calling_function()) {
    if (done_) return 0;
    const std::lock_guard lock(mutex_);
    if (done_) return 0;
    prepare();
    const int32_t result = init_plugins(plugins, function);
    done_ = result == 0;
    return result;
  }

  int32_t activate(std::initializer_list<Plugin> plugins,
                   const char* function = calling_function()) {
    return activate(
        plugins, [] {}, function);
  }

  bool is_done() const { return done_; }

 private:
  int32_t init_plugins(std::initializer_list<Plugin> plugins, const char* function);

  const char* const failure_;
  QOL_LIB::LogThrottle failures_;  // its own: another feature may have another reason
  std::mutex mutex_;
  std::atomic<bool> done_{false};
};

// What a getter answers: the table, or null when `init` fails. The log tells of that with the text
// `failure`, and the result behind it.
template <class Init, class Table>
const Table* table_after(Init init, const Table& table, const char* failure,
                         const char* getter = calling_function()) {
  const auto get = [&]() -> const Table* {
    const int32_t result = init();
    if (result == 0) return &table;
    SDK_LOG_AS_LIMITED(kLogError, getter, "%s%d", failure, result);
    return nullptr;
  };
  return at_edge(get, getter);
}

}  // namespace kyt_sdk_impl
