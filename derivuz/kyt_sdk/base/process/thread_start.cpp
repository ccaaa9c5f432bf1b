/*
 * Starts a task's thread, and on each refusal enlarges the stack and tries again until the maximum
 * has been tried. The loop ends at the first start that returns 0, or with the error of the last
 * try.
 */
#include "derivuz/kyt_sdk/base/process/thread_start.h"

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl::KytSdkProcessUtility {

int32_t activate_adapt_thread_stack(Qol_Thread_Task* task, int32_t group_id, uint32_t* thread_id,
                                    uint64_t stack_size, uint64_t max_stack_size) {
  constexpr uint64_t kMiB = 1 << 20;
  if (!task || !thread_id) {
    SDK_LOG(kLogError, "p_thread_task=%p or threadid=%p invalid", static_cast<void*>(task),
            static_cast<void*>(thread_id));
    return -1;
  }
  for (;;) {
    int32_t result = task->start_thread(group_id, thread_id, 1, stack_size);
    if (result == 0) break;
    SDK_LOG(kLogError, "fail to activate thread, ret=%d, stacksize=%zu", result, stack_size);
    stack_size = stack_size < kMiB ? kMiB : 2 * stack_size;
    // With a first size of 1000 the tries are 1000, 1 MiB, 2 MiB and 4 MiB. The next doubling
    // gives 8 MiB, which is not below the default maximum, so the last try follows.
    if (stack_size < max_stack_size) continue;

    result = task->start_thread(group_id, thread_id, 1, max_stack_size);
    if (result == 0) break;
    SDK_LOG(kLogError, "fail to activate thread, ret=%d, stacksize_max=%zu, stacksize=%zu", result,
            max_stack_size, stack_size);
    return result;
  }
  SDK_LOG(kLogInfo, "succ to activate thread, stacksize=%zu, stacksize_max=%zu", stack_size,
          max_stack_size);
  return 0;
}

}  // namespace kyt_sdk_impl::KytSdkProcessUtility
