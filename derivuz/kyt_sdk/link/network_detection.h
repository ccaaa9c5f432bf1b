// Finds out in which network the game server sits: the one whose data proxy it can reach.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

// Tries the data centre's data proxy and then that of any other network; with host names of
// the game's own, there is only one to try. Leaves its addresses in KytSdkProxyAddresses. 0,
// or why the last one tried could not be reached. It can take seconds.
int32_t detect_network_and_environment_type(bool detect_environment_first);

// Until then it is worth another try, now and then.
bool is_network_settled();

}  // namespace kyt_sdk_impl
