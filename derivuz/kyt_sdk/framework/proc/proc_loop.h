// The proc loop. In its passes, the backend's messages reach the plugins, the plugins work and call
// the game back, and changed files take effect.
//
// The game drives the loop from one of its threads, or lets the library do so (proc_thread.h).
// Passes never overlap: a call that comes during a pass returns at once and does nothing, also if
// it comes from inside a callback.
#pragma once

#include <cstdint>

#include "commlib/qollib/os/time/time_value.h"

namespace kyt_sdk_impl::KytSdkFramework {

// Runs one pass. Always returns 0. `now` is the caller's wall clock, by which the plugins are
// timed. If it is null, the pass reads the clock itself.
int32_t proc(const QOL_Time_Value* now);

// Does the same as proc(nullptr).
int32_t proc_with_lock();

// Tells that the calling thread is the library's own. Its passes take the backend's messages for
// longer, but not for more than half of the time: they would otherwise hold up a game that has only
// one core, or whose callbacks need an interpreter's lock.
void mark_own_thread();

// Sets a function that each pass calls. interface/ sets the one that forgets silent players of the
// C++ object, since the framework can't call interface/ by itself.
void set_user_status_check(void (*check)());

}  // namespace kyt_sdk_impl::KytSdkFramework
