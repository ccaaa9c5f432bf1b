/*
 * Builds names from the process id and a part that differs within the process: an address or a
 * running number.
 */
#include "commlib/qollib/text/object_name.h"

#include <atomic>
#include <cstdio>

#include "commlib/qollib/os/process.h"

namespace QOL_LIB {

char* pointer_object_name(const void* pointer, char* buffer, size_t size) {
  snprintf(buffer, size, "%u.%p", static_cast<unsigned>(QOL_OS::getpid()), pointer);
  return buffer;
}

char* unique_object_name(const char* name, char* buffer, size_t size) {
  // Atomic, so threads that call at once get different numbers.
  static std::atomic<unsigned> counter{0};
  snprintf(buffer, size, "%s.%u.%x", name, static_cast<unsigned>(QOL_OS::getpid()), ++counter);
  return buffer;
}

}  // namespace QOL_LIB
