#include "testing/process/child_process.h"

#include <stdio.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>

#include "testing/eventually.h"

ChildProcess::ChildProcess(const std::function<int()>& body) {
  fflush(nullptr);
  pid_ = fork();
  if (pid_ < 0) throw std::runtime_error("no child process");
  if (pid_ > 0) return;
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  // Because of the noexcept, an exception ends the child. Otherwise it would run on into the test,
  // which would then run twice.
  [&]() noexcept { _exit(body()); }();
}

ChildProcess::~ChildProcess() {
  signal(SIGKILL);
  has_ended(0);
}

void ChildProcess::signal(int number) {
  if (!result_) kill(pid_, number);
}

int ChildProcess::wait() {
  eventually([&] { return has_ended(WNOHANG); });
  return result_.value_or(-1);
}

bool ChildProcess::has_ended(int wait_options) {
  int status = 0;
  if (!result_ && waitpid(pid_, &status, wait_options) == pid_) {
    result_ = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
  }
  return result_.has_value();
}
