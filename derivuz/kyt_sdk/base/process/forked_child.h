// A child that the game forks while the library runs has none of the library's threads, and locks
// that nobody will open any more. There the library does nothing, and above all waits for nobody.
#pragma once

namespace kyt_sdk_impl::ForkedChild {

// From now on, children know what they are. False when the system has no memory for it.
bool watch();

// Children may start the library themselves again.
void stop_watching();

bool is_here();

}  // namespace kyt_sdk_impl::ForkedChild
