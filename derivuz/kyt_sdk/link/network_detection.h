// Finds out in which network the game server stands: the one whose data proxy it can reach.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

// Tries to connect to the data proxy of the data centre's network, and then to that of any other
// network. If the game gives host names of its own, there is only one proxy to try. The proxy's
// addresses are then in KytSdkProxyAddresses. Returns 0, or why the last proxy could not be
// reached. This can take seconds.
//
// The start passes true, to find out the environment first: the proxies' host names depend on it.
int32_t detect_network_and_environment_type(bool detect_environment_first);

// Whether the network is known. If it isn't, the function above should be called again, now and
// then. With host names of the game's own, the network is known as soon as the function was called
// once.
bool is_network_settled();

}  // namespace kyt_sdk_impl
