// The thread itself and all copies of its handle share one StartedThread, and the last of them
// deletes it. So the thread may end before pthread_create() returns, and all handles may be dropped
// while the thread runs.
//
// The system lets a thread be joined only once. The first caller holds `joining` until the thread
// has ended. The others wait for `joining`, and then find the exit code.
#include "commlib/qollib/os/thread/thread.h"

#include <errno.h>
#include <limits.h>
#include <link.h>
#include <pthread.h>
#include <sched.h>
#include <signal.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <new>
#include <span>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/error_number.h"

namespace QOL_OS {

struct StartedThread {
  ThreadEntry entry = nullptr;
  void* argument = nullptr;
  ::pthread_t native{};
  std::atomic<uint32_t> id{0};

  std::mutex joining;
  bool joined = false;
  int32_t exit_code = 0;

  ~StartedThread() {
    if (id != 0 && !joined) ::pthread_detach(native);
  }
};

namespace {

thread_local const StartedThread* this_thread = nullptr;
thread_local uint32_t own_id = 0;

void* as_result(int32_t exit_code) { return reinterpret_cast<void*>(intptr_t{exit_code}); }

void* run_thread(void* own_handle) {
  const std::unique_ptr<Thread> handle(static_cast<Thread*>(own_handle));
  StartedThread& thread = **handle;
  this_thread = &thread;
  thread.id = pthread_self();
  thread.id.notify_all();
  try {
    return as_result(thread.entry(thread.argument));
  } catch (const std::exception& error) {  // uncaught, it would end the whole process
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] thread ended by an exception: %s", error.what());
  } catch (...) {
    // pthread_exit() arrives here, too, but without an exception object. It must be thrown on, or
    // the C library ends the process.
    if (!std::current_exception()) throw;
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][qollib] thread ended by an exception");
  }
  return as_result(-1);
}

// Returns the signals that only the game's threads should get: the game's handlers may need more
// stack than the library's threads have. These are all but those that tell of a fault in the thread
// itself, or sample it for a profiler.
sigset_t signals_for_the_game() {
  sigset_t signals;
  sigfillset(&signals);
  for (const int own : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGTRAP, SIGSYS, SIGABRT, SIGPROF}) {
    sigdelset(&signals, own);
  }
  return signals;
}

// Returns how much of each thread's stack the C library uses for the thread_local variables of all
// loaded modules. A game may have a megabyte of them.
uint64_t taken_from_each_stack() {
  uint64_t size = 0;
  const auto add_module = [](dl_phdr_info* module, size_t, void* sum) {
    for (const auto& segment : std::span(module->dlpi_phdr, module->dlpi_phnum)) {
      if (segment.p_type != PT_TLS) continue;
      *static_cast<uint64_t*>(sum) += segment.p_memsz + segment.p_align;
    }
    return 0;
  };
  dl_iterate_phdr(add_module, &size);
  return size;
}

int join(const Thread& thread, bool waits, int32_t* exit_code) {
  if (!thread) return posix_result(ESRCH);
  if (thread.get() == this_thread) return posix_result(EDEADLK);

  const auto guard = waits ? std::unique_lock(thread->joining)
                           : std::unique_lock(thread->joining, std::try_to_lock);
  if (!guard) return posix_result(kBusy);
  if (!thread->joined) {
    void* result = nullptr;
    const int error = waits ? ::pthread_join(thread->native, &result)
                            : ::pthread_tryjoin_np(thread->native, &result);
    if (error != 0) return posix_result(error);
    thread->exit_code = static_cast<int32_t>(reinterpret_cast<intptr_t>(result));
    thread->joined = true;
  }
  if (exit_code) *exit_code = thread->exit_code;
  return 0;
}

// The handler of most collectors blocks nearly all signals, SIGALRM among them, since no other
// handler may run on a thread that the collector has stopped. A game's handler seldom does. The
// handler of .NET doesn't either, but .NET itself unblocks its signal on the threads that call its
// code.
bool has_collectors_handler(int signal) {
  struct sigaction action {};
  return sigaction(signal, nullptr, &action) == 0 && action.sa_handler != SIG_DFL &&
         action.sa_handler != SIG_IGN && sigismember(&action.sa_mask, SIGALRM) == 1;
}

}  // namespace

int pthread_attr_init(ThreadAttributes* attributes) {
  *attributes = ThreadAttributes();
  return 0;
}

int pthread_attr_init_ex(ThreadAttributes* attributes, int32_t detach_state, uint64_t stack_size,
                         int32_t priority) {
  *attributes = {detach_state, kApplyPriority, priority, stack_size};
  return 0;
}

int pthread_create(Thread* thread, const ThreadAttributes& attributes, ThreadEntry entry,
                   void* argument) try {
  auto started = std::make_shared<StartedThread>();
  auto own_handle = std::make_unique<Thread>(started);
  started->entry = entry;
  started->argument = argument;

  pthread_attr_t native;
  ::pthread_attr_init(&native);
  if (attributes.stack_size > 0) {
    const uint64_t least = PTHREAD_STACK_MIN;
    ::pthread_attr_setstacksize(&native,
                                std::max(attributes.stack_size, least) + taken_from_each_stack());
  }
  // A new thread blocks the signals that its creator blocks at that moment.
  sigset_t callers_signals;
  const sigset_t blocked = signals_for_the_game();
  ::pthread_sigmask(SIG_BLOCK, &blocked, &callers_signals);
  const int error = ::pthread_create(&started->native, &native, run_thread, own_handle.get());
  ::pthread_sigmask(SIG_SETMASK, &callers_signals, nullptr);
  ::pthread_attr_destroy(&native);
  if (error != 0) return posix_result(error);
  own_handle.release();  // the thread deletes it

  started->id.wait(0);
  if (attributes.scheduling_mode == kApplyPriority && attributes.priority != 0) {
    ::setpriority(PRIO_PROCESS, started->id, -attributes.priority);
  }
  *thread = std::move(started);
  return 0;
} catch (const std::bad_alloc&) {
  return posix_result(ENOMEM);
}

int pthread_create_simple(ThreadEntry entry, void* argument, Thread* thread, int32_t detach_state,
                          uint64_t stack_size, int32_t priority) {
  ThreadAttributes attributes;
  pthread_attr_init_ex(&attributes, detach_state, stack_size, priority);
  return pthread_create(thread, attributes, entry, argument);
}

void take_collectors_signals() {
  sigset_t signals;
  sigemptyset(&signals);
  int handlers = 0;
  for (int signal = 1; signal <= SIGRTMAX; ++signal) {
    const bool may_be = signal == SIGPWR || signal == SIGXCPU || signal >= SIGRTMIN;
    if (!may_be || !has_collectors_handler(signal)) continue;
    sigaddset(&signals, signal);
    ++handlers;
  }
  // A collector has one signal that stops a thread, and another one that lets it go on. If there is
  // only one such handler, it is the game's own, and the game may wait for its signal by
  // sigsuspend().
  if (handlers > 1) ::pthread_sigmask(SIG_UNBLOCK, &signals, nullptr);
}

int pthread_join(const Thread& thread, int32_t* exit_code) {
  return join(thread, /*waits=*/true, exit_code);
}

int pthread_try_join(const Thread& thread) { return join(thread, /*waits=*/false, nullptr); }

void pthread_exit(int32_t exit_code) { ::pthread_exit(as_result(exit_code)); }

int pthread_terminate(const Thread&) { return posix_result(kNotSupported); }

uint32_t thread_id_value(const Thread& thread) { return thread ? thread->id.load() : 0; }

uint32_t pthread_self() {
  if (own_id == 0) {
    static const int forgets_in_child [[maybe_unused]] =
        ::pthread_atfork(nullptr, nullptr, [] { own_id = 0; });
    own_id = static_cast<uint32_t>(::gettid());
  }
  return own_id;
}

int sched_yield() { return ::sched_yield(); }

}  // namespace QOL_OS
