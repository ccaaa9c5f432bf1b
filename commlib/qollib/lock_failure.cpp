/*
 * Logs a failed lock operation with the place of its caller; errno is read only here, so nothing
 * may change it before this call.
 */
#include "commlib/qollib/lock_failure.h"

#include <errno.h>

#include "commlib/qollib/log.h"

void log_lock_failure(int result, const char* owner, const char* operation, const char* call,
                      const std::source_location& where) {
  QOL_LOG(QOL_LIB::kLogError,
          "[FAIL RETRUN]Fail in file [%s|%d],function:%s::%s,fail info:%s,return %d,last error %d.",
          where.file_name(), static_cast<int>(where.line()), owner, operation, call, result, errno);
}
