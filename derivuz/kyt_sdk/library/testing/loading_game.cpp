// A game server that loads the library with dlopen(), uses it for a moment, and ends:
//
//   loading_game LIBRARY DOMAIN HOW
//
//   release         the game releases the library, and unloads it
//   callback        a callback releases the library
//   never           nobody does
//   stuck           nobody does, and a callback never returns
//   stuck_release   a callback never returns, and a thread that releases the library waits for it
//   stuck_child     as stuck, and while the game ends, a forked child ends, too
//   stuck_handler   as stuck, and while the game ends, a signal handler calls exit() again
//
// The exit code is 0 if all went well. Each process that comes to its end writes "end".
#include <cxxabi.h>
#include <dlfcn.h>
#include <pthread.h>
#include <signal.h>
#include <stdio.h>
#include <string.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <thread>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/framework/function_table.h"

using kyt_sdk_impl::KytSdkFrameworkInterf;
using kyt_sdk_impl::PluginInitData;
using kyt_sdk_impl::ProxyDomains;

namespace {

// The plugin of callback_plugin.cpp. It calls the game back in every pass of the proc loop.
constexpr uint32_t kCallbackPlugin = 12;

const KytSdkFrameworkInterf* sdk = nullptr;
bool release_in_callback = false;
bool stuck = false;
std::atomic<int> callbacks{0};

int32_t on_callback(void*) {
  if (release_in_callback && callbacks == 0) sdk->fini(0);
  ++callbacks;
  while (stuck) std::this_thread::sleep_for(std::chrono::hours(1));
  return 0;
}

void wait_for_release() {
  while (sdk->init_plugins(nullptr, 0) != kyt_sdk_impl::kNeverInitialised)
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

// The child calls the exit handlers itself. From glibc 2.41 on, its exit() would first wait for the
// thread that has called exit() in the parent, and that thread doesn't exist in the child.
void end_in_child() {
  wait_for_release();
  if (fork() != 0) return;
  alarm(10);  // a child that hangs would keep the test waiting for the end of its output
  abi::__cxa_finalize(nullptr);
  fflush(stdout);
  _exit(0);
}

void exit_in_handler(pthread_t thread) {
  wait_for_release();
  pthread_kill(thread, SIGTERM);
}

}  // namespace

// Options for the thread sanitiser. exit() isn't made for signal handlers, but games call it there.
extern "C" __attribute__((visibility("default"))) const char* __tsan_default_options() {
  return "report_signal_unsafe=0";
}

int main(int count, char** arguments) {
  if (count != 4) return 2;
  std::atexit([] { puts("end"); });  // registered first, so it runs after the library's handlers
  void* const library = dlopen(arguments[1], RTLD_NOW | RTLD_LOCAL);
  if (!library) {
    fprintf(stderr, "%s\n", dlerror());
    return 3;
  }
  const auto get_sdk =
      reinterpret_cast<const KytSdkFrameworkInterf* (*)()>(dlsym(library, "kyt_get_sdk"));
  if (!get_sdk) return 4;
  sdk = get_sdk();
  release_in_callback = strcmp(arguments[3], "callback") == 0;
  stuck = strncmp(arguments[3], "stuck", 5) == 0;

  const ProxyDomains domains = {arguments[2], "", "", ""};
  if (sdk->init(nullptr, 20001, "token", /*start_proc_thread=*/true, &domains, /*network_type=*/1,
                /*environment_type=*/1001, /*interface_version=*/3) != 0) {
    return 5;
  }
  const PluginInitData plugin = {kCallbackPlugin, on_callback, nullptr};
  if (sdk->init_plugins(&plugin, 1) != 0) return 6;
  while (callbacks == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));

  if (strcmp(arguments[3], "release") == 0) {
    sdk->fini(0);
    dlclose(library);
  }
  if (strcmp(arguments[3], "stuck_release") == 0) {
    std::thread([] { sdk->fini(0); }).detach();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }
  if (strcmp(arguments[3], "stuck_child") == 0) std::thread(end_in_child).detach();
  if (strcmp(arguments[3], "stuck_handler") == 0) {
    signal(SIGTERM, [](int) { exit(0); });
    std::thread(exit_in_handler, pthread_self()).detach();
  }
  return 0;
}
