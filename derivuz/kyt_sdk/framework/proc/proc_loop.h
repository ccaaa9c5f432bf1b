// The proc loop. All that concerns the game happens in its passes: the backend's messages
// reach the plugins, the plugins work and call the game back, and changed files take effect.
//
// The game drives the loop from one of its threads, or lets the library do so (proc_thread.h).
// Passes never overlap: who comes while one runs, also from inside a callback, goes at once.
#pragma once

#include <cstdint>

#include "commlib/qollib/os/time/time_value.h"

namespace kyt_sdk_impl::KytSdkFramework {

// One pass; always 0. `now` is the wall clock of the caller, by which the plugins are timed; with
// null the pass reads it. The second is proc(nullptr): every pass takes the lock.
int32_t proc(const QOL_Time_Value* now);
int32_t proc_with_lock();

// The players of the C++ object lie above the framework: whoever holds them tells it here what each
// pass does about them.
void set_user_status_check(void (*check)());

}  // namespace kyt_sdk_impl::KytSdkFramework
