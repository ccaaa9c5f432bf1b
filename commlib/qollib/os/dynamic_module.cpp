#include "commlib/qollib/os/dynamic_module.h"

#include <dlfcn.h>

#include "commlib/qollib/os/file/drive_root.h"

namespace QOL_OS {

void* dlopen(std::string_view path) {
  // RTLD_LOCAL: two modules may use the same names. RTLD_NOW: what is missing shows
  // here, and not in the middle of a call.
  return ::dlopen(native_path(path).c_str(), RTLD_NOW | RTLD_LOCAL);
}

void* dlsym(void* module, const char* symbol) {
  return module ? ::dlsym(module, symbol) : nullptr;  // null would search the host's own symbols
}

int dlclose(void* module) { return module && ::dlclose(module) == 0 ? 0 : -1; }

const char* dlerror() {
  const char* text = ::dlerror();  // the C library keeps one per thread
  return text ? text : "";
}

}  // namespace QOL_OS
