/*
 * Runs either svc() or a given function on a new thread. Both forms of start_thread() go through
 * start(), which claims the task with running_ and passes it to run(). run() gives the claim back
 * when the body ends, so the task can then be started again.
 */
#include "commlib/qollib/thread/thread_task.h"

#include <utility>

#include "commlib/qollib/at_scope_end.h"

int Qol_Thread_Task::start_thread(int32_t group_id, uint32_t* thread_id, int32_t detach_state,
                                  uint64_t stack_size, int32_t priority) {
  // The null function empties function_, so run() calls svc() even if an earlier start had set a
  // function.
  if (start(nullptr, detach_state, stack_size, priority) != 0) return -1;
  group_id_ = group_id;
  if (thread_id) *thread_id = QOL_OS::thread_id_value(thread_);
  return 0;
}

int Qol_Thread_Task::start_thread(std::function<void()> function, int32_t detach_state,
                                  uint64_t stack_size, int32_t priority) {
  if (!function) return -1;
  return start(std::move(function), detach_state, stack_size, priority);
}

int Qol_Thread_Task::start(std::function<void()> function, int32_t detach_state,
                           uint64_t stack_size, int32_t priority) {
  // Claims the task in one atomic step, before function_ is touched: a running thread may still be
  // using it.
  if (running_.exchange(true)) return -1;
  function_ = std::move(function);
  if (QOL_OS::pthread_create_simple(run, this, &thread_, detach_state, stack_size, priority) != 0) {
    running_ = false;
    return -1;
  }
  thread_id_ = QOL_OS::thread_id_value(thread_);  // run() may not have stored it yet
  return 0;
}

int32_t Qol_Thread_Task::run(void* argument) {
  auto& task = *static_cast<Qol_Thread_Task*>(argument);
  // Runs also if svc() throws. After that, the thread no longer uses the task.
  const QOL_LIB::AtScopeEnd ended([&] { task.running_ = false; });

  task.thread_id_ = QOL_OS::pthread_self();
  if (task.function_) {
    task.function_();
  } else {
    task.svc_result_ = task.svc();
  }
  return 0;
}

int Qol_Thread_Task::join_thread() {
  if (QOL_OS::pthread_join(thread_) != 0) return -1;
  thread_id_ = 0;
  return 0;
}
