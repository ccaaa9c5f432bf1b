// A failed assertion writes a line to the log, and the process goes on: a library must not end the
// program that uses it.
#pragma once

#include "commlib/qollib/log.h"

namespace QOL_LIB {

inline void assert_fail(const char* file, int line, const char* function, const char* expression) {
  QOL_LOG(kLogFatal, "Assertion failed: FILENAME:[%s],LINENO:[%d],FUN:[%s],EXPRESSION:[%s].", file,
          line, function, expression);
}

inline void assert_fail_text(const char* file, int line, const char* function,
                             const char* expression, const char* text) {
  QOL_LOG(kLogFatal,
          "Assertion failed: FILENAME:[%s],LINENO:[%d],FUN:[%s],EXPRESSION:[%s] OutString[%s].",
          file, line, function, expression, text);
}

}  // namespace QOL_LIB
