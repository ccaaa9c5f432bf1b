// A game server that loads the library with dlopen(), uses it for a moment, and ends:
//
//   loading_game LIBRARY DOMAIN HOW
//
//   release         the game releases the library, and unloads it
//   callback        a callback releases the library
//   never           nobody does
//   stuck           nobody does, and a callback never returns
//   stuck_release   a callback never returns, and a thread that releases the library waits for it
//
// The exit code is 0 if all went well.
#include <dlfcn.h>
#include <stdio.h>
#include <string.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "derivuz/kyt_sdk/framework/function_table.h"

using kyt_sdk_impl::KytSdkFrameworkInterf;
using kyt_sdk_impl::PluginInitData;
using kyt_sdk_impl::ProxyDomains;

namespace {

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

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) return 2;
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
  const PluginInitData plugin = {12, on_callback, nullptr};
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
  return 0;
}
