// When the game forks while the library runs, the child has none of the library's threads, and some
// locks may stay held for ever. In such a child the library does nothing, and waits for nothing.
#pragma once

namespace kyt_sdk_impl::ForkedChild {

// From now on, is_here() is true in every child that the game forks. Returns false if the system
// has no memory for that.
bool watch();

// From now on, a child that the game forks may start the library itself.
void stop_watching();

// Whether this process is a child that was forked after the library's start.
bool is_here();

}  // namespace kyt_sdk_impl::ForkedChild
