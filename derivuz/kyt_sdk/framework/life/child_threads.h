// The threads of the library, and the link to the backend, which starts with them.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl::KytSdkFramework {

// Returns 0, or the reason why something didn't start: take_child_threads_back() must follow then.
int32_t start_child_threads(bool start_proc_thread);

// For a start that has failed. The modules must be unloaded first: until then their threads may
// send, and a sender wakes the I/O thread, which ends here.
void take_child_threads_back();

// Ends the thread that drives the proc loop, and waits for its end unless the caller is that
// thread.
void stop_proc_thread();

// Tells that thread to end, but doesn't wait. Returns whether stop_proc_thread() would return at
// once.
bool try_to_stop_proc_thread();

// Ends the configuration thread, and then the I/O thread, which sends the last frames before it
// ends. Takes a second at most: a configuration thread that a disk or a name server holds up ends
// later.
void stop_background_threads();

}  // namespace kyt_sdk_impl::KytSdkFramework
