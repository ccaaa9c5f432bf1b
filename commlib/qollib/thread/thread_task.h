// Qol_Thread_Task: a worker thread. Its svc() is the thread's body.
//
//   class Downloader : public Qol_Thread_Task {
//     int32_t svc() override { while (!stopped_) fetch(); return 0; }
//   };
//   downloader.start_thread(/*group_id=*/7);
//   ...
//   downloader.join_thread();
//
// The task must outlive its thread. It can be started again once the thread has ended.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>

#include "commlib/qollib/non_copyable.h"
#include "commlib/qollib/os/thread/thread.h"

class Qol_Thread_Task : public QOL_NON_Copyable {
 public:
  virtual ~Qol_Thread_Task() = default;

  // Runs on the new thread. After the join, svc_result() returns its result.
  virtual int32_t svc() { return 0; }

  // Starts the thread. Returns 0, or -1 if the thread can't be created or the task is running
  // already. A start that fails changes nothing. The group id is for QOL_Thread_Join_List.
  // `thread_id` gets what thread_id() returns, and the other arguments are those of
  // QOL_OS::ThreadAttributes (thread.h).
  int start_thread(int32_t group_id, uint32_t* thread_id = nullptr, int32_t detach_state = 1,
                   uint64_t stack_size = 0, int32_t priority = 0);

  // Runs `function` in place of svc(). An empty one is refused.
  int start_thread(std::function<void()> function, int32_t detach_state = 1,
                   uint64_t stack_size = 0, int32_t priority = 0);

  // Waits until the thread has ended. Returns 0, or -1 if no thread was started.
  int join_thread();

  // Call this if nobody will join the thread. It then frees itself when it ends.
  void detach() { thread_.reset(); }

  static int yield() { return QOL_OS::sched_yield(); }

  int32_t group_id() const { return group_id_; }
  uint32_t thread_id() const { return thread_id_; }  // 0 before the start and after join_thread()
  int32_t svc_result() const { return svc_result_; }
  const QOL_OS::Thread& thread() const { return thread_; }

 private:
  int start(std::function<void()> function, int32_t detach_state, uint64_t stack_size,
            int32_t priority);
  static int32_t run(void* task);

  int32_t group_id_ = -1;
  std::atomic<uint32_t> thread_id_{0};
  int32_t svc_result_ = 0;
  std::function<void()> function_;
  std::atomic<bool> running_{false};
  QOL_OS::Thread thread_;
};
