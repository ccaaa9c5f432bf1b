// Threads in the manner of POSIX: operations return 0, or -1 with errno. Worker
// threads are better written as a Qol_Thread_Task (thread_task.h).
#pragma once

#include <cstdint>
#include <memory>

namespace QOL_OS {

// A thread that was started here; null is none. It can be joined through any copy of
// the handle, also after it has ended and more than once. One that nobody joins
// frees itself.
using Thread = std::shared_ptr<struct StartedThread>;

using ThreadEntry = int32_t (*)(void* argument);  // returns the exit code

inline constexpr int32_t kApplyPriority = 4;

struct ThreadAttributes {
  int32_t detach_state = 1;     // recorded, without effect
  int32_t scheduling_mode = 3;  // the priority counts with kApplyPriority only
  int32_t priority = 0;         // above 0: more urgent, where the system allows it
  uint64_t stack_size = 0;      // 0: the system's default
};

int pthread_attr_init(ThreadAttributes* attributes);
int pthread_attr_init_ex(ThreadAttributes* attributes, int32_t detach_state, uint64_t stack_size,
                         int32_t priority);

// The new thread leaves the signals of the process to the host's threads.
int pthread_create(Thread* thread, const ThreadAttributes& attributes, ThreadEntry entry,
                   void* argument);
int pthread_create_simple(ThreadEntry entry, void* argument, Thread* thread,
                          int32_t detach_state = 1, uint64_t stack_size = 0, int32_t priority = 0);

// Waits until the thread has ended.
int pthread_join(const Thread& thread, int32_t* exit_code = nullptr);

// The same without a wait: it fails while the thread runs, or another one is joining it.
int pthread_try_join(const Thread& thread);

// Nothing to do: dropping the handle is enough.
inline int pthread_detach(const Thread&) { return 0; }

// Ends the calling thread, which was started here.
[[noreturn]] void pthread_exit(int32_t exit_code);

// Always refused: a thread ended from outside leaves its locks held and its memory lost.
int pthread_terminate(const Thread& thread);

// The system's number of a thread, as in logs, debuggers and `top -H`; 0 for none.
uint32_t thread_id_value(const Thread& thread);
uint32_t pthread_self();  // that of the calling thread; also right after a fork

int sched_yield();

}  // namespace QOL_OS
