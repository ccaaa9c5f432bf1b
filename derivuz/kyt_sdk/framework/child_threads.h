// The threads of the library, and what starts with them: the link to the backend.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl::KytSdkFramework {

// The link and the configuration thread start once in a process; without them, the library
// works on. -1 when the proc thread that the game asked for doesn't start.
int32_t start_child_threads(bool start_proc_thread);

// Each waits for its threads to end, unless it runs on one of them.
void stop_proc_thread();
void stop_background_threads();

}  // namespace kyt_sdk_impl::KytSdkFramework
