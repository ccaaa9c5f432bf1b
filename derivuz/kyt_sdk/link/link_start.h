// KytSdkCommService starts the link to the backend, once in the life of the process.
//
//   uint32_t network_status = 0;
//   KytSdkCommService::init(game_id, &network_status, [] { return start_cfg_task(); });
//
// The connections and pipes then stay, also after the library's release, which ends only the
// threads.
#pragma once

#include <cstdint>
#include <functional>

namespace kyt_sdk_impl::KytSdkCommService {

// Finds the backend, connects to its proxies, starts the configuration thread by the call of
// `start_cfg_task` and then the I/O thread. `network_status` becomes 0, or
// kBackendUnreachable: that is no failure, since the connections are tried again and again.
//
// 0, or why the pipes or the I/O thread could not be made; another call then goes on from
// there. After a success it does nothing more.
int32_t init(uint32_t game_id, uint32_t* network_status,
             const std::function<int32_t()>& start_cfg_task);

// The configuration has changed.
void reload();

}  // namespace kyt_sdk_impl::KytSdkCommService
