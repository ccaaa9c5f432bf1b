// QuietWrites: while it lives, a write of this thread that fails sends no signal.
//
//   const QOL_OS::QuietWrites quiet;
//   fflush(stdout);  // fails with EPIPE if nobody reads the output any more
//
// Without it, the system would send SIGPIPE for such a write. It sends SIGXFSZ if `ulimit -f` lets
// a file grow no further. Either signal ends a process that has no handler for it, and the library
// leaves handlers to the game.
//
// It is needed when one of the game's threads writes. The threads that are started here (thread.h)
// block both signals anyway.
#pragma once

#include <signal.h>

namespace QOL_OS {

class QuietWrites {
 public:
  QuietWrites();
  ~QuietWrites();  // leaves errno as it is
  QuietWrites(const QuietWrites&) = delete;
  QuietWrites& operator=(const QuietWrites&) = delete;

 private:
  sigset_t blocked_before_;
  sigset_t ours_;
};

// Returns whether `ulimit -f` is in force. Code that writes to files often can ask this now and
// then, and do without QuietWrites while there is no limit.
bool has_file_size_limit();

}  // namespace QOL_OS
