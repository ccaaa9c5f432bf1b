// KytSdkCommService: the start of the backend link, once in a process. Whatever it starts stays
// until the process ends, but for the I/O thread, which the release ends.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl::KytSdkCommService {

// Finds the backend, opens the pipes and the connections, and starts the I/O thread. Without a
// backend, all this stands nevertheless, and `network_status` becomes kBackendUnreachable. A
// second call does nothing.
int32_t init(uint32_t game_id, int32_t* network_status);

// After a change of the configuration.
void reload();

}  // namespace kyt_sdk_impl::KytSdkCommService
