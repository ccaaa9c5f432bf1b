// How the library starts its threads.
//
//   uint32_t thread_id = 0;
//   KytSdkProcessUtility::activate_adapt_thread_stack(&task, 20190415, &thread_id, 1 << 20);
#pragma once

#include <cstdint>

#include "commlib/qollib/thread/thread_task.h"

namespace kyt_sdk_impl::KytSdkProcessUtility {

inline constexpr uint64_t kMaxThreadStackSize = 8 << 20;

// Starts the task's thread. If the system refuses, this tries again with larger stacks: a stack
// also holds the thread-local variables of the whole program, and can be too small for them. The
// last try has the maximum, even if `stack_size` is larger. Returns 0, or -1 if that try fails,
// too. The group id is for QOL_Thread_Join_List, which the library doesn't use.
int32_t activate_adapt_thread_stack(Qol_Thread_Task* task, int32_t group_id, uint32_t* thread_id,
                                    uint64_t stack_size,
                                    uint64_t max_stack_size = kMaxThreadStackSize);

}  // namespace kyt_sdk_impl::KytSdkProcessUtility
