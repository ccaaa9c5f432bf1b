// The threads of the library, and what starts with them: the link to the backend.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl::KytSdkFramework {

// The link and the configuration thread start once in a process. 0, or why something didn't start.
int32_t start_child_threads(bool start_proc_thread);

// Ends what a start that failed has begun. The modules must be gone: their threads may send until
// then, and what they wake goes here.
void take_child_threads_back();

// Each waits for its threads to end, unless it runs on one of them.
void stop_proc_thread();
void stop_background_threads();

// Waits for nothing: whether stop_proc_thread() would return at once now.
bool try_to_stop_proc_thread();

}  // namespace kyt_sdk_impl::KytSdkFramework
