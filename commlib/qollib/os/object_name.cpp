/*
 * Writes names made of the process number and a pointer or counter into the caller's buffer,
 * cutting them if it is too small.
 */
#include "commlib/qollib/os/object_name.h"

#include <unistd.h>

#include <atomic>
#include <cstdio>

namespace QOL_LIB {

char* pointer_object_name(const void* pointer, char* buffer, size_t size) {
  snprintf(buffer, size, "%u.%p", static_cast<unsigned>(getpid()), pointer);
  return buffer;
}

char* unique_object_name(const char* name, char* buffer, size_t size) {
  static std::atomic<unsigned> counter{0};
  // In process 1234, the first call with "room" gives "room.1234.1".
  snprintf(buffer, size, "%s.%u.%x", name, static_cast<unsigned>(getpid()), ++counter);
  return buffer;
}

}  // namespace QOL_LIB
