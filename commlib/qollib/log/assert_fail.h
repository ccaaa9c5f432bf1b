// What a failed assertion writes: a line in the log. The process goes on; it is the host's.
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
