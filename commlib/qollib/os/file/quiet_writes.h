// QuietWrites: while it lives, a write of this thread fails without a signal.
//
//   const QOL_OS::QuietWrites quiet;
//   fflush(stdout);  // EPIPE, when nobody reads it any more
//
// With such a failure the system sends SIGPIPE, and SIGXFSZ when `ulimit -f` lets a file grow no
// further. Either would end the process, and what signals do to it is the host's matter.
//
// It is for what the host's own threads write. Those that are started here (thread.h) leave the
// signals to the host anyway.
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

// Whether `ulimit -f` is in force. Who writes often may ask now and then, and do without the
// above.
bool has_file_size_limit();

}  // namespace QOL_OS
