// KytSdkCommService starts the link to the backend, once in the life of the process.
//
//   KytSdkCommService::init(game_id, [] { return start_cfg_task(); });
//
// The connections and pipes then stay, also after the library's release, which ends only the
// threads.
#pragma once

#include <cstdint>
#include <functional>

namespace kyt_sdk_impl::KytSdkCommService {

// Finds the backend, connects to its proxies, starts the I/O thread and then the configuration
// thread, by the call of `start_cfg_task`. The network status (sdk_state.h) becomes 0, or
// kBackendUnreachable: that is no failure, and the data proxy's first connection clears it.
//
// 0, or why the reactor, the pipes or a thread could not be made: then take_back() must follow.
int32_t init(uint32_t game_id, const std::function<int32_t()>& start_cfg_task);

// After an init that failed, or that never came. No thread and no descriptor is left then, and
// another init begins anew. Nobody may send any more: a sender wakes the I/O thread.
void take_back();

// The configuration has changed.
void reload();

}  // namespace kyt_sdk_impl::KytSdkCommService
