// KytSdkCommService starts the link to the backend, once in the life of the process.
//
//   KytSdkCommService::init(game_id, [] { return start_cfg_task(); });
//
// The release of the library ends only the threads. The connections and the pipes stay as long as
// the process.
#pragma once

#include <cstdint>
#include <functional>

namespace kyt_sdk_impl::KytSdkCommService {

// Finds the backend, connects to its proxies, and starts the I/O thread. Then it calls
// start_cfg_task(), which starts the configuration thread. If the backend can't be reached, this is
// no failure, but get_frame_init_network_status() says so (sdk_state.h).
//
// Returns 0, or why the reactor, the pipes or a thread could not be made. After a failure, call
// take_back().
int32_t init(uint32_t game_id, const std::function<int32_t()>& start_cfg_task);

// Undoes an init() that has failed. No thread and no descriptor is left then, and init() can be
// called again. Also safe if init() was never called, since the start of the library failed
// earlier. No thread may send frames meanwhile: a sender wakes the I/O thread through the reactor,
// which is deleted here.
void take_back();

// Gives the pipes the sizes that the configuration says now.
void reload();

}  // namespace kyt_sdk_impl::KytSdkCommService
