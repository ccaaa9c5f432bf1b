// report_alarm: where the library says that something needs an operator's eye.
#pragma once

#include <cstdint>

namespace QOL_LIB {

// Takes the alarm and drops it, since no receiver exists. `content` is a JSON object.
inline int32_t report_alarm(int32_t /*type*/, int32_t /*level*/, int32_t /*flag*/,
                            const char* /*title*/, const char* /*content*/) {
  return 0;
}

}  // namespace QOL_LIB
