#include "commlib/qollib/os/dynamic_module.h"

#include <dlfcn.h>

#include "commlib/qollib/os/file/drive_root.h"

namespace QOL_OS {

void* dlopen(std::string_view path) {
  // RTLD_LOCAL: two modules may use the same names. RTLD_NOW: if a symbol is missing, the load
  // fails, and not a later call.
  return ::dlopen(native_path(path).c_str(), RTLD_NOW | RTLD_LOCAL);
}

void* dlsym(void* module, const char* symbol) {
  return module ? ::dlsym(module, symbol) : nullptr;  // null would search the whole process
}

int dlclose(void* module) { return module && ::dlclose(module) == 0 ? 0 : -1; }

const char* dlerror() {
  const char* text = ::dlerror();  // the C library keeps a text for each thread
  return text ? text : "";
}

}  // namespace QOL_OS
