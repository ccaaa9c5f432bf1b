// What the library reports about the program that it runs in, and about its own build.
#pragma once

#include <string>

namespace kyt_sdk_impl {

namespace KytSdkProcessUtility {

// Both texts are empty if the system doesn't tell them.
std::string get_process_name();       // the full path of the running program
std::string get_process_base_name();  // the last part of that path

}  // namespace KytSdkProcessUtility

// Tells for which game this build is made. "GAMEID_MACRO=0" means for any game.
inline std::string kyt_sdk_get_compile_macro() { return "GAMEID_MACRO=0"; }

}  // namespace kyt_sdk_impl
