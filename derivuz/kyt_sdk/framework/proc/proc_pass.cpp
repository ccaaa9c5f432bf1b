/*
 * Lets one pass run at a time in the whole process: a mutex keeps other threads out, and a
 * thread-local flag turns away the holder itself, since locking a std::mutex twice is undefined.
 */
#include "derivuz/kyt_sdk/framework/proc/proc_pass.h"

#include <mutex>

namespace kyt_sdk_impl {
namespace {

std::mutex proc_mutex;
thread_local bool held_here = false;

bool begin(ProcPass::Mode mode) {
  if (held_here) return false;
  if (mode == ProcPass::kWait) {
    proc_mutex.lock();
  } else if (!proc_mutex.try_lock()) {
    return false;
  }
  held_here = true;
  return true;
}

}  // namespace

ProcPass::ProcPass(Mode mode) : begun_(begin(mode)) {}

ProcPass::~ProcPass() {
  if (!begun_) return;
  held_here = false;
  proc_mutex.unlock();
}

bool ProcPass::runs_here() { return held_here; }

}  // namespace kyt_sdk_impl
