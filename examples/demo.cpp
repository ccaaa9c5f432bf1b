// What `./run demo` shows until the library itself can start.
#include <cstdio>

#include "commlib/qollib/log.h"

int main() {
  QOL_LIB::set_log_sink([](int, const char* format, va_list arguments) { vprintf(format, arguments); },
                        QOL_LIB::kLogInfo);
  QOL_LOG(QOL_LIB::kLogInfo, "The log front works.\n");
}
