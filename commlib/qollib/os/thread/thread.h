// Threads in the manner of POSIX: operations return 0, or -1 with errno. Worker
// threads are better written as a Qol_Thread_Task (thread_task.h).
#pragma once

#include <cstdint>
#include <memory>

namespace QOL_OS {

// The handle of a thread that pthread_create() has started, or null. The thread can be joined
// through any copy of the handle, also after it has ended, and more than once. If nobody joins it,
// it frees itself.
using Thread = std::shared_ptr<struct StartedThread>;

// Returns the exit code. If it throws, the thread ends with -1 and a log line.
using ThreadEntry = int32_t (*)(void* argument);

inline constexpr int32_t kApplyPriority = 4;

struct ThreadAttributes {
  int32_t detach_state = 1;     // has no effect
  int32_t scheduling_mode = 3;  // `priority` has no effect unless this is kApplyPriority
  int32_t priority = 0;         // above 0: more urgent, where the system allows it
  uint64_t stack_size = 0;      // 0: the system's default
};

int pthread_attr_init(ThreadAttributes* attributes);
int pthread_attr_init_ex(ThreadAttributes* attributes, int32_t detach_state, uint64_t stack_size,
                         int32_t priority);

// The new thread leaves the signals of the process to the game's threads.
int pthread_create(Thread* thread, const ThreadAttributes& attributes, ThreadEntry entry,
                   void* argument);
int pthread_create_simple(ThreadEntry entry, void* argument, Thread* thread,
                          int32_t detach_state = 1, uint64_t stack_size = 0, int32_t priority = 0);

// A thread that calls the game back calls this first. If the game is in C#, the garbage collector
// sends a signal to each thread that has run the game's code, and waits until the thread has taken
// it. So this lets the calling thread take the signals for which a collector has a handler at this
// moment. All others stay blocked: the game may read them by signalfd(), wait for them by
// sigsuspend(), or block them while it changes data that its handler uses.
void take_collectors_signals();

// Waits until the thread has ended.
int pthread_join(const Thread& thread, int32_t* exit_code = nullptr);

// Doesn't wait: it fails while the thread runs, or while another thread is joining it.
int pthread_try_join(const Thread& thread);

// There is nothing to do: a thread that nobody joins frees itself.
inline int pthread_detach(const Thread&) { return 0; }

// Ends the calling thread, which pthread_create() must have started.
[[noreturn]] void pthread_exit(int32_t exit_code);

// Always fails: a thread that is ended from outside would leave its locks held.
int pthread_terminate(const Thread& thread);

// Return the system's number of a thread, as logs, debuggers and `top -H` show it; 0 for a null
// handle.
uint32_t thread_id_value(const Thread& thread);
uint32_t pthread_self();  // of the calling thread, also in a forked child

int sched_yield();

}  // namespace QOL_OS
