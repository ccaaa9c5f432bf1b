// Descriptors in a process that belongs to the game.
#pragma once

#include <errno.h>
#include <fcntl.h>
#include <unistd.h>

namespace QOL_OS {

// Moves a new descriptor away from the numbers of standard input, output and error, and returns its
// new number. A game that has closed those three may still print, and would print into our log or
// our connection.
inline int away_from_standard_ones(int descriptor) {
  if (descriptor < 0 || descriptor > STDERR_FILENO) return descriptor;
  const int moved = ::fcntl(descriptor, F_DUPFD_CLOEXEC, STDERR_FILENO + 1);
  const int error = errno;
  ::close(descriptor);
  errno = error;
  return moved;
}

}  // namespace QOL_OS
