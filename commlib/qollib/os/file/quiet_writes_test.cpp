/*
 * Counts the SIGPIPEs that reach a handler when a thread writes to a pipe without a reader, with
 * QuietWrites and without.
 */
#include "commlib/qollib/os/file/quiet_writes.h"

#include <errno.h>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {

// Global because a signal handler can't capture the fixture.
int signals = 0;

class QuietWrites : public testing::Test {
 protected:
  QuietWrites() {
    signals = 0;
    signal(SIGPIPE, [](int) { ++signals; });
    EXPECT_EQ(pipe(ends_), 0);
    close(ends_[0]);
  }
  ~QuietWrites() override {
    close(ends_[1]);
    signal(SIGPIPE, SIG_DFL);
  }

  void write_unread() {
    EXPECT_EQ(write(ends_[1], "x", 1), -1);
    EXPECT_EQ(errno, EPIPE);
  }

  void write_quietly() {
    {
      const QOL_OS::QuietWrites quiet;
      write_unread();
    }
    EXPECT_EQ(errno, EPIPE);
  }

  int ends_[2];
};

TEST_F(QuietWrites, KeepTheirSignalsFromTheGame) {
  write_quietly();
  EXPECT_EQ(signals, 0);
  write_unread();
  EXPECT_EQ(signals, 1) << "the signal of the game's own write";
}

TEST_F(QuietWrites, LeaveTheGameTheSignalsThatItHasBlocked) {
  sigset_t broken_pipe;
  sigemptyset(&broken_pipe);
  sigaddset(&broken_pipe, SIGPIPE);
  for (const bool game_writes_too : {false, true}) {
    pthread_sigmask(SIG_BLOCK, &broken_pipe, nullptr);
    // This signal stays pending, and the quiet write must not swallow it. Pending signals of one
    // kind merge, so the handler still runs just once.
    if (game_writes_too) write_unread();
    write_quietly();
    EXPECT_EQ(signals, 0);
    // A pending signal is delivered before this call returns, so the count can be checked at once.
    pthread_sigmask(SIG_UNBLOCK, &broken_pipe, nullptr);
    EXPECT_EQ(signals, game_writes_too ? 1 : 0);
  }
}

}  // namespace
