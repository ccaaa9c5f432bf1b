// Dynamic modules: libraries loaded while the program runs.
//
// The system loads each path only once: whoever loads it again gets the code that is there already,
// even if the file has changed. PrivateModule (private_module.h) always loads what the file holds
// now.
#pragma once

#include <string_view>

namespace QOL_OS {

void* dlopen(std::string_view path);  // null on failure
void* dlsym(void* module, const char* symbol);
int dlclose(void* module);

// Returns what went wrong in this thread's last call.
const char* dlerror();

}  // namespace QOL_OS
