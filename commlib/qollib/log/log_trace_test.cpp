/*
 * Checks a log by what arrives at its outputs. The LogTrace tests write to a file below a
 * temporary root and read it back. The ProcessLog tests capture the console, or give a child
 * process a pipe, terminal or socket in its place, so that the test can read, ignore or close the
 * other end and then judge by the exit code. The last tests cover assertion messages and level
 * names.
 */
#include "commlib/qollib/log/log_trace.h"

#include <errno.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <pty.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <barrier>
#include <thread>

#include "commlib/qollib/log/assert_fail.h"
#include "commlib/qollib/log/log_level.h"
#include "commlib/qollib/os/file/file.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/process/child_process.h"

namespace {

using namespace QOL_LIB;

class LogTrace : public testing::Test {
 protected:
  LogTrace() {
    log_.initialize(kLogToFile, {.base_path = "C:\\log\\a"});
    log_.set_head_record_flags(0);
  }

  std::string written() { return content_of("C:\\log\\a.log"); }

  TempRoot root_;
  QOL_Trace_LogMsg log_;
};

// 1797066193 is 09:03:13 UTC, and the 123456 microseconds become the fraction. Another 900000
// carry into the next second: 13.123456 + 0.9 = 14.023456. The head shows the second counter
// before the first, so set_head_counters(1, 2) gives [2][1]. Level 7 has no name, and its line has
// no level piece at all.
TEST_F(LogTrace, BeginsALineWithTheHead) {
  setenv("TZ", "UTC", 1);
  tzset();
  HandMovedClock clock;
  clock.set_wall(std::chrono::seconds(1797066193));
  clock.advance(std::chrono::microseconds(123456));
  log_.set_head_record_flags(kLogHeadUsual);
  log_.log_printf(kLogDebug, "[TAG:][%s]one", "x");
  log_.set_head_record_flags(kLogHeadTime | kLogHeadLevel | kLogHeadFirstCounter |
                             kLogHeadSecondCounter);
  log_.set_head_counters(1, 2);
  clock.advance(std::chrono::microseconds(900000));
  log_.log_printf(kLogFatal, "two");
  log_.log_printf(7, "three");
  const std::string ids =
      "[PID:" + std::to_string(getpid()) + "][TID:" + std::to_string(gettid()) + "]";
  EXPECT_EQ(written(), "2026-12-12 09:03:13.123456[DEBUG]" + ids + "[TAG:][x]one\n" +
                           "2026-12-12 09:03:14.023456[FATAL][2][1]two\n" +
                           "2026-12-12 09:03:14.023456[2][1]three\n");
}

// 4093 characters still fit, and the 4094th, the y, is dropped. A line that was cut still gets its
// line end, so both come out the same.
TEST_F(LogTrace, CutsALineThatIsTooLong) {
  const std::string fits(4093, 'x');
  log_.log_printf(kLogInfo, "%s", fits.c_str());
  log_.log_printf(kLogInfo, "%sy", fits.c_str());
  EXPECT_EQ(written(), fits + "\n" + fits + "\n");
}

// kLogError is 4, and there is no upper limit, so 4 to 7 are written. disable() leaves the output
// as it was, which the value returned by set_log_output(0) shows. The last line finds the log
// enabled, but without an output.
TEST_F(LogTrace, WritesTheLevelInForceAndAbove) {
  log_.set_newline(false);
  log_.set_log_level(kLogError);
  for (int level = 0; level <= 7; ++level) log_.log_printf(level, "%d", level);
  log_.disable();
  log_.log_printf(kLogFatal, "disabled");
  log_.enable();
  EXPECT_EQ(log_.set_log_output(0), kLogToFile);
  log_.log_printf(kLogFatal, "no output");
  EXPECT_EQ(written(), "4567");
}

TEST_F(LogTrace, KeepsTheCallersErrno) {
  errno = E2BIG;
  log_.log_printf(kLogInfo, "the first line makes the log's folder, which changes errno");
  EXPECT_EQ(errno, E2BIG);
}

// Returns what `use` writes to the console, as "standard output|standard error".
template <typename Use>
std::string console(Use use) {
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  use();
  const std::string out = testing::internal::GetCapturedStdout();
  return out + "|" + testing::internal::GetCapturedStderr();
}

void log_at_each_level() {
  for (int level = kLogTrace; level <= kLogFatal; ++level) QOL_LOG(level, "%d", level);
}

TEST(ProcessLog, IsSilentUntilItIsToldToPrint) {
  EXPECT_EQ(console([] {
              log_at_each_level();
              QOL_Trace_LogMsg::instance()->log_printf(kLogFatal, "made on first use");
              log_at_each_level();
            }),
            "|");
  EXPECT_FALSE(log_enabled(kLogFatal));
}

// kLogToConsole splits the levels: 1 to 3 go to standard output, 4 to 6 to the standard error.
// kLogToStandardError takes all six, so with both, 4 to 6 appear there twice: 123445566. The lines
// logged after finalize() must add nothing.
TEST(ProcessLog, PrintsWhereTheOutputSays) {
  struct Case {
    int output;
    const char* console;
  };
  for (const Case& c : {Case{kLogToConsole, "123|456"}, Case{kLogToStandardError, "|123456"},
                        Case{kLogToConsole | kLogToStandardError, "123|123445566"}, Case{8, "|"}}) {
    QOL_Trace_LogMsg log;
    log.set_newline(false);
    log.set_head_record_flags(0);
    log.set_log_level(kLogTrace);
    QOL_Trace_LogMsg::instance(&log);
    EXPECT_EQ(console([&] {
                log.initialize(c.output);
                log_at_each_level();
                log.finalize();
                log_at_each_level();
              }),
              c.console);
  }
  // The last log of the loop was destroyed while it was the process's log, so these calls must not
  // reach it.
  log_at_each_level();  // there is no process log any more
}

TEST(ProcessLog, HasOneLevelAlsoWhenTwoThreadsChangeItTogether) {
  QOL_Trace_LogMsg log;
  QOL_Trace_LogMsg::instance(&log);
  log.initialize(kLogToStandardError);
  std::atomic<int> differences{0};
  std::barrier meeting(2);
  const auto change_to = [&](int level) {
    for (int i = 0; i < 20000; ++i) {
      // The first meeting makes both threads set their level at the same moment. The second one
      // holds them until both calls are over, and neither sets a level again before the next
      // round, so the comparison sees a settled state. kLogInfo is enabled at only one of the two
      // levels, so a wrong level in one place shows.
      meeting.arrive_and_wait();
      log.set_log_level(level);
      meeting.arrive_and_wait();
      differences += log_enabled(kLogInfo) != log.is_level_enabled(kLogInfo);
    }
  };
  std::thread other([&] { change_to(kLogInfo); });
  change_to(kLogError);
  other.join();
  EXPECT_EQ(differences, 0);
}

TEST(ProcessLog, ReachesAPipeImmediatelyAndOutlivesItsReader) {
  int ends[2];
  ASSERT_EQ(pipe2(ends, O_NONBLOCK), 0);
  ChildProcess game([&] {
    dup2(ends[1], STDOUT_FILENO);
    close(ends[0]);
    QOL_Trace_LogMsg log;
    log.set_head_record_flags(0);
    log.initialize(kLogToConsole);
    log.log_printf(kLogInfo, "read");
    // poll() reports a pipe without readers even if no events are asked for, so this waits until
    // the parent has read the first line and closed its end. The next line then meets a broken
    // pipe, where SIGPIPE would by default end the game.
    pollfd reader{STDOUT_FILENO, 0, 0};
    poll(&reader, 1, -1);
    log.log_printf(kLogInfo, "no longer read");
    exit(0);  // also writes what is still in the buffer of standard output
    return 1;
  });
  char text[16] = "";
  EXPECT_TRUE(eventually([&] { return read(ends[0], text, sizeof(text) - 1) > 0; }));
  EXPECT_STREQ(text, "read\n");
  close(ends[0]);
  close(ends[1]);
  EXPECT_EQ(game.wait(), 0);
}

// What may stand behind a game's console. The functions open both ends: the game has the second
// one.
constexpr struct {
  const char* name;
  int (*open)(int* ends);
} kConsoles[] = {
    {"pipe", [](int* ends) { return pipe(ends); }},
    {"terminal", [](int* ends) { return openpty(ends, ends + 1, nullptr, nullptr, nullptr); }},
    {"socket", [](int* ends) { return socketpair(AF_UNIX, SOCK_STREAM, 0, ends); }},
};

// Logs to the console from two threads, one of which writes to the standard error.
void log_from_two_threads(int console, int lines, size_t length) {
  // Replaces the standard streams of the whole process, so call this function only in a child
  // process. Both streams then lead to the same console.
  for (const int standard : {STDOUT_FILENO, STDERR_FILENO}) dup2(console, standard);
  QOL_Trace_LogMsg log;
  log.initialize(kLogToConsole);
  const std::string text(length, 'x');
  const auto log_lines = [&](int level) {
    for (int i = 0; i < lines; ++i) log.log_printf(level, "%s", text.c_str());
  };
  std::thread other([&] { log_lines(kLogError); });
  log_lines(kLogInfo);
  other.join();
}

TEST(ProcessLog, LosesNoLineOnAConsoleThatIsRead) {
  constexpr int kLines = 5000;
  for (const auto& console : kConsoles) {
    // On a busy machine, the reader may be too slow at first.
    EXPECT_TRUE(eventually([&] {
      int ends[2];
      EXPECT_EQ(console.open(ends), 0);
      ChildProcess game([&] {
        log_from_two_threads(ends[1], kLines, 100);
        return 0;
      });
      close(ends[1]);
      ptrdiff_t read_lines = 0;
      char text[4096];
      // The end shows as 0 on a pipe or socket, but as an error on a terminal, so the loop stops
      // at both.
      for (ssize_t got; (got = read(ends[0], text, sizeof(text))) > 0;)
        read_lines += std::count(text, text + got, '\n');
      close(ends[0]);
      return game.wait() == 0 && read_lines == 2 * kLines;
    })) << console.name;
  }
}

// As when a container's log hangs. If each line waited for a moment, this would take a minute.
TEST(ProcessLog, DoesNotWaitForAConsoleThatNobodyReads) {
  for (const auto& console : kConsoles) {
    ChildProcess game([&] {
      signal(SIGALRM, [](int) {});  // signals interrupt the game all the time
      const itimerval often{{0, 100}, {0, 100}};
      setitimer(ITIMER_REAL, &often, nullptr);
      // Each round fills a new console with 2 * 100 * 3000 = 600000 characters, far more than a
      // pipe holds by default. Both ends stay open meanwhile: without a reader, a write would fail
      // instead of finding the console full.
      for (int i = 0; i < 50; ++i) {
        int ends[2];
        if (console.open(ends) != 0) return 1;
        log_from_two_threads(ends[1], 100, 3000);
        for (const int end : ends) close(end);
      }
      return 0;
    });
    EXPECT_EQ(game.wait(), 0) << console.name;
  }
}

// The reader makes room for four lines every nine milliseconds. If all lines waited for it, this
// would take five seconds.
TEST(ProcessLog, WaitsOnlyAPartOfTheTimeForAConsoleThatIsReadTooSlowly) {
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  const auto start = std::chrono::steady_clock::now();
  ChildProcess game([&] {
    log_from_two_threads(ends[1], 1500, 1000);
    return 0;
  });
  close(ends[1]);
  char text[4096];
  // A read takes at most 4096 bytes, so the 333 reads that fit into three seconds take fewer than
  // 1400 of the 3000 lines. The time limit below can only be met if the log gives up some lines.
  while (read(ends[0], text, sizeof(text)) > 0)
    std::this_thread::sleep_for(std::chrono::milliseconds(9));
  EXPECT_EQ(game.wait(), 0);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
  close(ends[0]);
}

// The state follows the thread's name, which stands in parentheses and may contain spaces, so the
// search includes the closing one. S is a sleep that a signal can interrupt.
bool is_asleep(pid_t thread) {
  const std::string status = content_of("/proc/self/task/" + std::to_string(thread) + "/stat");
  return status.find(") S ") != status.npos;
}

// Many games end by an exit() in a signal handler. The library then logs, and waits for its other
// threads, which log, too.
TEST(ProcessLog, LetsASignalHandlerEndAThreadThatWaitsForTheConsole) {
  int ends[2];
  ASSERT_EQ(pipe2(ends, O_NONBLOCK), 0);
  while (write(ends[1], "x", 1) == 1) continue;
  ChildProcess game([&] {
    dup2(ends[1], STDOUT_FILENO);
    static QOL_Trace_LogMsg log;
    log.initialize(kLogToConsole);
    static std::atomic<bool> logging = false, ending = false;
    static std::thread other([thread = gettid()] {
      logging.wait(false);
      while (!is_asleep(thread)) continue;
      tgkill(getpid(), thread, SIGTERM);
      // Logs only once the handler runs, while the main thread is still stopped inside its own
      // log_printf(). If that call kept a lock, this thread would wait for it, and the handler's
      // join() would wait for this thread forever.
      ending.wait(false);
      log.log_printf(kLogInfo, "the other thread ends");
    });
    signal(SIGTERM, [](int) {
      ending = true;
      ending.notify_one();
      log.log_printf(kLogInfo, "the game ends");
      other.join();
      _exit(0);
    });
    logging = true;
    logging.notify_one();
    log.log_printf(kLogInfo, "this line waits for ten milliseconds");
    pause();
    return 1;
  });
  EXPECT_EQ(game.wait(), 0);
  for (const int end : ends) close(end);
}

TEST(AssertFail, WritesALineAndGoesOn) {
  const LogLines log;
  assert_fail("a.cpp", 7, "f", "x > 0");
  assert_fail_text("a.cpp", 7, "f", "x > 0", "why");
  EXPECT_EQ(log.lines(),
            (std::vector<std::string>{
                "6 Assertion failed: FILENAME:[a.cpp],LINENO:[7],FUN:[f],EXPRESSION:[x > 0].",
                "6 Assertion failed: FILENAME:[a.cpp],LINENO:[7],FUN:[f],EXPRESSION:[x > 0] "
                "OutString[why]."}));
}

// A name that isn't known gives kLogDebug, the level that a log starts with.
TEST(LogLevels, AreFoundByNameInAnyCase) {
  EXPECT_EQ(log_level_from_string("fatal"), kLogFatal);
  EXPECT_EQ(log_level_from_string("INFO"), kLogInfo);
  EXPECT_EQ(log_level_from_string("warn"), kLogDebug);
  EXPECT_EQ(log_level_from_string(""), kLogDebug);
}

}  // namespace
