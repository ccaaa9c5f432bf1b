/*
 * Checks that new descriptors keep off the numbers 0, 1 and 2 even when these are free. Each check
 * closes them in a child process, so that the test's own stay open, and reports by the value it
 * returns.
 */
#include "commlib/qollib/os/descriptor.h"

#include <gtest/gtest.h>

#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/net/socket.h"
#include "commlib/qollib/os/net/socket_poller.h"
#include "testing/process/child_process.h"

namespace {

TEST(Descriptors, LeaveTheStandardNumbersToTheGame) {
  // The plus turns each lambda into a plain function pointer, which gives both the same type.
  for (int (*make)() : {+[] { return QOL_OS::open("/dev/null", O_WRONLY); },
                        +[] { return QOL_OS::socket(AF_INET, SOCK_STREAM, 0); }}) {
    ChildProcess daemon([&] {
      for (const int standard : {0, 1, 2}) close(standard);
      const int made = make();
      const bool is_inherited = fcntl(made, F_GETFD) != FD_CLOEXEC;
      return made > 2 && fcntl(1, F_GETFD) == -1 && !is_inherited ? 0 : 1;
    });
    EXPECT_EQ(daemon.wait(), 0);
  }
}

TEST(Descriptors, OfAPollerLeaveThemToo) {
  ChildProcess daemon([] {
    for (const int standard : {0, 1, 2}) close(standard);
    const QOL_OS::SocketPoller poller;
    // The poller doesn't show its descriptors, so the check is that 0 and 1 are still unused.
    return poller.is_open() && fcntl(0, F_GETFD) == -1 && fcntl(1, F_GETFD) == -1 ? 0 : 1;
  });
  EXPECT_EQ(daemon.wait(), 0);
}

}  // namespace
