// A child that the game forks while the library runs has none of the library's threads, and locks
// that nobody will open any more. There the library does nothing, and above all waits for nobody.
#pragma once

namespace kyt_sdk_impl::ForkedChild {

// From now on, children know what they are.
void watch();

bool is_here();

}  // namespace kyt_sdk_impl::ForkedChild
