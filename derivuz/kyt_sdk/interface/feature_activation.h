// FeatureActivation activates the plugins of a feature when the game first asks for that feature.
//
//   static FeatureActivation activation;
//   return activation.activate({{KytSdkPluginId::kUserControl, on_notice}},
//                              [&] { callback = ...; });
//
// After a failure, the next call tries again. After a success, further calls return 0 and do
// nothing. This also holds after the release, when the feature's functions do nothing any more.
//
// An attempt can take seconds. Threads that wait for one share the next: if it fails, all of them
// have failed.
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
    // For the plugin's init(). A module may keep this pointer until the process ends.
    void* argument = nullptr;
  };

  // If the plugins can't be activated, the log gets the text `failure` and the framework's result.
  constexpr explicit FeatureActivation(const char* failure = "init fail, ret: ")
      : failure_(failure) {}

  // Returns 0 or kCallFailed. `prepare` stores the game's callbacks. It runs right before each
  // attempt to activate the plugins, so the callbacks of the call that succeeds stay.
  template <std::invocable Prepare>
  int32_t activate(std::initializer_list<Plugin> plugins, Prepare prepare,
                   const char* function = calling_function()) {
    if (done_) return 0;
    const uint32_t attempts_before = attempts_;
    const std::lock_guard lock(mutex_);
    if (done_) return 0;
    // An attempt that began during this call has failed.
    if (attempts_ != attempts_before) return kCallFailed;
    ++attempts_;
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
  // All features log their failures in the same line of code. With one throttle for that line, the
  // failure of one feature would hide those of the others.
  QOL_LIB::LogThrottle failures_;
  std::mutex mutex_;  // held during an attempt
  std::atomic<uint32_t> attempts_{0};
  std::atomic<bool> done_{false};
};

// The body of a getter: calls `init`, and returns the table if the result is 0. Otherwise it logs
// the text `failure` and the result, and returns null.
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
