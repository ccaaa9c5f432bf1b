#include "commlib/qollib/thread/thread_last_error.h"

#include <cstdio>
#include <cstdlib>

// When a thread ends, the system frees its block with the key's function. That is free() itself,
// and not a function of this library: if the library is unloaded before this object is deleted, the
// game's threads still call it at their end.
QOL_Thread_Last_Error::QOL_Thread_Last_Error() { QOL_OS::pthread_key_create(&key_, free); }

QOL_Thread_Last_Error::~QOL_Thread_Last_Error() {
  free(QOL_OS::pthread_getspecific(key_));
  QOL_OS::pthread_key_delete(key_);
}

QOL_Thread_Last_Error::Block* QOL_Thread_Last_Error::block() {
  if (void* known = QOL_OS::pthread_getspecific(key_)) return static_cast<Block*>(known);
  void* fresh = calloc(1, sizeof(Block));
  if (QOL_OS::pthread_setspecific(key_, fresh) != 0) {
    free(fresh);
    return nullptr;
  }
  return static_cast<Block*>(fresh);
}

uint32_t QOL_Thread_Last_Error::error_code() {
  const Block* own = block();
  return own ? own->error_code : 0;
}

const char* QOL_Thread_Last_Error::error_text() {
  const Block* own = block();
  return own ? own->error_text : nullptr;
}

void QOL_Thread_Last_Error::set_error_code(uint32_t error_code) {
  if (Block* own = block()) own->error_code = error_code;
}

int QOL_Thread_Last_Error::set_error(uint32_t error_code, const char* format, ...) {
  set_error_code(error_code);
  va_list arguments;
  va_start(arguments, format);
  const int length = vset_error_text(format, arguments);
  va_end(arguments);
  return length;
}

int QOL_Thread_Last_Error::set_error_text(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int length = vset_error_text(format, arguments);
  va_end(arguments);
  return length;
}

int QOL_Thread_Last_Error::vset_error_text(const char* format, va_list arguments) {
  constexpr int kRoom = sizeof(Block::error_text) - 1;  // callers know 254 characters as the most
  Block* own = block();
  if (!own) return 0;
  const int length = vsnprintf(own->error_text, kRoom, format, arguments);
  return length < kRoom ? length : -1;
}
