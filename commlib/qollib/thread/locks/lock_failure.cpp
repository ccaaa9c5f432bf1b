#include "commlib/qollib/thread/locks/lock_failure.h"

#include <errno.h>

#include "commlib/qollib/log.h"

namespace QOL_LIB {

void log_lock_failure(int result, const char* owner, const char* operation, const char* call,
                      const char* file, int line) {
  // "RETRUN" stays, since programs search for this text (log.h).
  QOL_LOG(kLogError,
          "[FAIL RETRUN]Fail in file [%s|%d],function:%s::%s,fail info:%s,return %d,last error %d.",
          file, line, owner, operation, call, result, errno);
}

}  // namespace QOL_LIB
