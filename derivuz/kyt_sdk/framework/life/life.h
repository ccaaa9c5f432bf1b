// The start and the release of the library. A process has one of each. Any thread may call init()
// and fini() at any time, also from inside a callback of the game, while other threads use the
// library.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/life/startup.h"

namespace kyt_sdk_impl {

namespace KytSdkFramework {

// Starts the library, unless it runs already. Takes ten seconds at most. Returns 0, or the reason
// why the library doesn't run. After such a failure the game may try again.
//
// kBackendUnreachable is no failure: this call has started the library, which goes on looking for
// its backend. Later calls return 0.
//
// Only kNeverInitialised is final: the library has been released, or is being released, or the
// process ends. In the first moment of a release, this function may still return 0.
int32_t init(InitArguments arguments);

// Starts the library for a game that passes no token. The game gives the library's folder, which
// must not be null, and its area. Both are stored, but nothing in the library uses them.
int32_t vaj_init(const char* library_folder, uint32_t area, InitArguments arguments);

// Releases the library. Waits for callbacks on other threads, and for a start that is under way,
// which then gives up looking for its backend. Always returns 0; the argument has no effect.
//
// Afterwards the plugins are stopped and the library's threads have ended. There are two
// exceptions. A callback that calls this on the library's own thread returns to it, and the thread
// ends then. And the configuration thread ends later if a disk or a name server holds it up.
//
// A callback doesn't wait while another thread releases the library: that release waits for the
// callback.
int32_t fini(int32_t unused = 0);

// To be called when the process ends. From then on no start succeeds, and a library that the game
// never released is released. A callback that is under way may never return, so it gets one second.
//
// Returns true once the library is released, and the same at each later call. False means that the
// plugins must be left alone: a callback still runs, the process is a forked child, or a signal
// handler has called exit() during this very release.
bool release_at_exit();

// Whether release_at_exit() has begun.
bool process_is_ending();

}  // namespace KytSdkFramework

// These check the network type and the environment type that a game passes. They return 0 and store
// the type in `*valid`, or return another number, which tells the game what was wrong.
namespace KytSdkFrameworkHelper {

int32_t check_valid_network_type(int32_t value, int32_t* valid);
int32_t check_valid_backend_env_type(int32_t value, int32_t* valid);

}  // namespace KytSdkFrameworkHelper
}  // namespace kyt_sdk_impl
