// QOL_Thread_Last_Error keeps one error number and one text for each thread.
//
//   last_error.set_error(5043001, "no answer from %s", domain);
//
// A thread that has set nothing reads 0 and an empty text.
#pragma once

#include <cstdarg>
#include <cstdint>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/thread/thread_key.h"

class QOL_Thread_Last_Error : public QOL_NON_Copyable {
 public:
  struct Block {
    uint32_t error_code;
    char error_text[256];
  };

  QOL_Thread_Last_Error();
  ~QOL_Thread_Last_Error();

  // Both are the calling thread's. The text is good until the thread sets another one.
  uint32_t error_code();
  const char* error_text();  // null if there is no memory

  void set_error_code(uint32_t error_code);

  // Return the length of the text, or -1 if it was cut to 254 characters.
  int set_error(uint32_t error_code, const char* format, ...) __attribute__((format(printf, 3, 4)));
  int set_error_text(const char* format, ...) __attribute__((format(printf, 2, 3)));
  int vset_error_text(const char* format, va_list arguments);

  // Returns the calling thread's block, and makes it on its first use. Null if there is no memory.
  Block* block();

 private:
  QOL_OS::ThreadKey key_ = QOL_OS::kNoThreadKey;
};
