/*
 * Raises the soft limit to the hard one, then holds `count` descriptors of /dev/null until the
 * destructor closes them. The raised limit stays.
 */
#include "testing/process/held_descriptors.h"

#include <fcntl.h>
#include <sys/resource.h>
#include <unistd.h>

#include <stdexcept>

HeldDescriptors::HeldDescriptors(int count) {
  // The usual limit of 1024 can be raised by the process itself.
  rlimit limit{};
  getrlimit(RLIMIT_NOFILE, &limit);
  limit.rlim_cur = limit.rlim_max;
  setrlimit(RLIMIT_NOFILE, &limit);
  // Descriptors that the process had open before don't count towards `count`.
  while (static_cast<int>(descriptors_.size()) < count) {
    const int descriptor = open("/dev/null", O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) throw std::runtime_error("the limit of descriptors is too low");
    descriptors_.push_back(descriptor);
  }
}

HeldDescriptors::~HeldDescriptors() {
  for (int descriptor : descriptors_) close(descriptor);
}
