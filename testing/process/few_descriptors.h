// FewDescriptors: as long as it exists, the process can open only `left` more descriptors.
#pragma once

#include <sys/resource.h>
#include <unistd.h>

class FewDescriptors {
 public:
  explicit FewDescriptors(int left) {
    const int first_free = dup(STDERR_FILENO);
    close(first_free);
    getrlimit(RLIMIT_NOFILE, &plenty_);
    const rlimit few = {static_cast<rlim_t>(first_free + left), plenty_.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
  }
  ~FewDescriptors() { setrlimit(RLIMIT_NOFILE, &plenty_); }

 private:
  rlimit plenty_;
};
