// What the library says of the program that it runs in, and of its own build.
#pragma once

#include <string>

namespace kyt_sdk_impl {

namespace KytSdkProcessUtility {

// The full path of the running program, and its last part. Empty when the system won't say.
std::string get_process_name();
std::string get_process_base_name();

}  // namespace KytSdkProcessUtility

// Which game this build is made for: "GAMEID_MACRO=0" is any.
inline std::string kyt_sdk_get_compile_macro() { return "GAMEID_MACRO=0"; }

}  // namespace kyt_sdk_impl
