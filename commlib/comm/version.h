// The version of all that is built here, as logs and peers know it. The root's CMakeLists.txt sets
// it. Only version.cpp is compiled again when it changes.
#pragma once

extern const char kBuildVersion[];  // such as "derivuz-kyt_sdk-1.20.10"
