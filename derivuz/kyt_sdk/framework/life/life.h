// The life of the library: init ... fini, once in a process. Any thread may call either at any
// time, also from inside a callback of the game, while others use the library.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/framework/life/startup.h"

namespace kyt_sdk_impl {

namespace KytSdkFramework {

// 0 when the library runs, kBackendUnreachable when it runs but has not found its backend yet,
// or why it doesn't run; then it may be tried again. It takes ten seconds at most.
//
// kNeverInitialised is for good: the library was released, and starts only once, or the process
// ends. A callback also gets it while another thread releases the library.
int32_t init(InitArguments arguments);

// For games that bring no token, but the folder in which the library's modules lie.
int32_t vaj_init(const char* library_folder, uint32_t area, InitArguments arguments);

// Releases the library. It waits for callbacks that run on other threads, and for a start, which
// then looks for its backend no longer; when it returns, the plugins are stopped and the library's
// threads have ended, but for one that is itself the caller. A callback doesn't wait for another
// thread that is releasing the library already. Always 0; the argument doesn't matter.
int32_t fini(int32_t unused = 0);

// To be called when the process ends. From then on nothing starts, and a library that the game
// never released is released. A callback that is under way may never return, so it gets one second.
//
// Returns true once the library is released, and the same at each later call. False means that the
// plugins must be left alone: a callback still runs, the process is a forked child, or a signal
// handler has called exit() during this very release.
bool release_at_exit();

// True from the moment in which release_at_exit() begins.
bool process_is_ending();

}  // namespace KytSdkFramework

// For the entry points that take these types from the game: 0 and the value in `*valid`, or a
// number that tells the wrong value.
namespace KytSdkFrameworkHelper {

int32_t check_valid_network_type(int32_t value, int32_t* valid);
int32_t check_valid_backend_env_type(int32_t value, int32_t* valid);

}  // namespace KytSdkFrameworkHelper
}  // namespace kyt_sdk_impl
