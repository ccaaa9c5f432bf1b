// Dynamic modules: libraries loaded while the program runs.
//
// The system loads a path once: loading it again gives the code that is there
// already. Load each version of a module from a path of its own.
#pragma once

#include <string_view>

namespace QOL_OS {

void* dlopen(std::string_view path);  // null on failure
void* dlsym(void* module, const char* symbol);
int dlclose(void* module);

// What went wrong in this thread's last call.
const char* dlerror();

}  // namespace QOL_OS
