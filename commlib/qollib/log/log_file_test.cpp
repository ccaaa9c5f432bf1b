/*
 * Runs the log file with real threads, forked processes, a full pipe and failing allocations, and
 * then reads back what arrived. Lines made by line_of() carry their writer and their number, so
 * expect_all_lines() can tell lost, torn and swapped lines apart from good ones. The LogFile tests
 * run both with and without a writer thread, while the LogFileInUse tests choose for themselves.
 * Files are read after stop() or the destructor has emptied the buffer, or else the test waits for
 * the content.
 */
#include "commlib/qollib/log/log_file.h"

#include <gtest/gtest.h>
#include <stdio.h>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <functional>
#include <map>
#include <sstream>
#include <thread>
#include <vector>

#include "commlib/qollib/log.h"
#include "commlib/qollib/log/log_output.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/os/time/clock.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/process/allocations.h"

namespace {

using std::chrono::microseconds;

constexpr int kProcesses = 2, kThreads = 4, kLines = 20000;

std::string line_of(int process, int thread, int number) {
  return std::to_string(process * kThreads + thread) + " " + std::to_string(number) + " " +
         std::string(50 + number % 100, '.') + "\n";
}

// Writes kLines lines in each of kThreads threads. Calls `meanwhile` again and again until all
// lines are written.
void write_lines(int process, QOL_LogTrace_File& file, const std::function<void()>& meanwhile) {
  std::atomic<int> busy{kThreads};
  std::vector<std::thread> threads;
  for (int thread = 0; thread < kThreads; ++thread) {
    threads.emplace_back([&, thread] {
      for (int number = 0; number < kLines; ++number) {
        file.write(QOL_OS::gettimeofday(), line_of(process, thread, number));
      }
      // Counted down after the last write, so `meanwhile` keeps running for as long as lines are
      // still coming.
      --busy;
    });
  }
  while (busy > 0) meanwhile();
  for (std::thread& thread : threads) thread.join();
}

// Expects each thread's lines in `text`, complete and in their order.
void expect_all_lines(const std::string& text, int processes) {
  std::map<int, int> next;  // the number of each thread's next line
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    const int thread = atoi(line.c_str());
    // The writer's number already includes its process, so process 0 is right for all: line_of(0,
    // 6, n) equals line_of(1, 2, n). A missing, doubled or swapped line differs in its number.
    ASSERT_EQ(line + "\n", line_of(0, thread, next[thread]));
    ++next[thread];
  }
  // A writer without a single line has no entry in `next`, so the loop below wouldn't miss it.
  ASSERT_EQ(next.size(), size_t(processes * kThreads));
  for (const auto& [thread, count] : next) EXPECT_EQ(count, kLines) << thread;
}

class LogFile : public testing::TestWithParam<microseconds> {
 protected:
  TempRoot root_;
};

TEST_P(LogFile, ThreadsOfTwoProcessesLoseAndTearNoLine) {
  const QOL_LIB::LogFileOptions options{
      .base_path = "C:\\log\\a", .division = QOL_LIB::kLogBySize, .max_size = 0, .keep_count = 50};
  std::vector<pid_t> children;
  for (int process = 0; process < kProcesses; ++process) {
    children.push_back(fork());
    if (children.back() == 0) {
      {
        // This scope must end before _exit(), which runs no destructors. Otherwise the lines still
        // in the buffer would be lost.
        QOL_LogTrace_File file;
        file.initialize(options, GetParam());
        write_lines(process, file, std::this_thread::yield);
      }
      // The child must not go on with the parent's remaining tests.
      _exit(0);
    }
  }
  for (const pid_t child : children) {
    // Stays -1, and so fails the check, if waitpid() itself fails.
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
  }

  std::string oldest_first, content;
  int files = 1;
  while (QOL_OS::access("C:\\log\\a.log." + std::to_string(files), F_OK) == 0) ++files;
  // With a single file, the test would not have covered the change to a new file while two
  // processes write.
  EXPECT_GT(files, 1);
  // The highest number is the oldest file. With three files the order is a.log.2, a.log.1, a.log.
  for (int file = files - 1; file >= 0; --file) {
    const std::string number = file > 0 ? "." + std::to_string(file) : "";
    ASSERT_EQ(QOL_OS::read_whole_file("C:\\log\\a.log" + number, &content), 0);
    oldest_first += content;
  }
  expect_all_lines(oldest_first, kProcesses);
}

TEST_P(LogFile, EachLineGoesToTheFileThatWasSetWhenItCame) {
  QOL_LogTrace_File file;
  for (const char* name : {"C:\\log\\one", "C:\\log\\two"}) {
    // With a writer thread that wakes once a second, the first line is probably still in the
    // buffer when the second call comes. initialize() must write it to the old file before it
    // changes files.
    ASSERT_EQ(file.initialize({.base_path = name}, GetParam()), 0);
    file.write(QOL_OS::gettimeofday(), std::string(name) + "\n");
  }
  file.stop();
  file.write(QOL_OS::gettimeofday(), "nowhere\n");
  for (const std::string name : {"C:\\log\\one", "C:\\log\\two"}) {
    const std::string content = content_of(name + ".log");
    EXPECT_EQ(content, name + "\n");
  }
}

TEST(LogFileInUse, WritesToItsOldFileUntilTheNewOneCanBeOpened) {
  const TempRoot root;
  QOL_OS::mkdir_path("C:\\log\\new.log");  // a folder is in the new file's way
  QOL_LogTrace_File file;
  for (const char* name : {"C:\\log\\old", "C:\\log\\new"}) file.initialize({.base_path = name});
  const QOL_Time_Value now = QOL_OS::gettimeofday();
  file.write(now, "one\n");
  QOL_OS::rmdir("C:\\log\\new.log");
  // Without a writer thread, write() hands this time on to the file, so the test moves five
  // seconds ahead without sleeping.
  file.write(now + QOL_Time_Value(5), "two\n");
  EXPECT_EQ(content_of("C:\\log\\old.log"), "one\n");
  EXPECT_EQ(content_of("C:\\log\\new.log"), "two\n");
}

TEST(LogFileInUse, IsClosedWhenTheLogGoesElsewhere) {
  const TempRoot root;
  QOL_LogTrace_Basic log;
  // The second round shows that a closed file is opened again and keeps its first line.
  for (int i = 0; i < 2; ++i) {
    log.initialize(QOL_LIB::kLogToFile, {.base_path = "C:\\log\\a"});
    log.write_line(QOL_OS::gettimeofday(), "line\n", QOL_LIB::kLogInfo);
    EXPECT_TRUE(is_open("C:\\log\\a.log"));
    log.initialize(0);
    EXPECT_FALSE(is_open("C:\\log\\a.log"));
  }
  EXPECT_EQ(content_of("C:\\log\\a.log"), "line\nline\n");
}

TEST(LogFileInUse, LosesAndSwapsNoLineWhenItsSettingsChange) {
  const TempRoot root;
  QOL_LogTrace_File file;
  file.initialize({.base_path = "C:\\log\\a"});
  bool with_writer = false;
  write_lines(0, file, [&] {
    // Lines go through the buffer and directly to the file in turn. A direct line must not
    // overtake its thread's earlier line in the buffer.
    with_writer = !with_writer;
    file.initialize({.base_path = "C:\\log\\a"}, microseconds(with_writer ? 1000 : 0));
  });
  file.stop();
  expect_all_lines(content_of("C:\\log\\a.log"), 1);
}

TEST(LogFileInUse, TakesLinesWhileItsDiskHangs) {
  const TempRoot root;
  QOL_OS::mkdir_path("C:\\log");
  ASSERT_EQ(mkfifo((root.path() + "/log/a.log").c_str(), 0600), 0);
  // This end must be open first, since opening a pipe for writing waits for a reader. O_NONBLOCK
  // lets this call return without a writer, and later lets read() return at once when the pipe is
  // empty.
  const int disk = QOL_OS::open("C:\\log\\a.log", O_RDONLY | O_NONBLOCK);
  const int room = fcntl(disk, F_SETPIPE_SZ, 4096);
  QOL_LogTrace_File file;
  file.initialize({.base_path = "C:\\log\\a"}, microseconds(1000));
  // One byte more than the pipe holds, so the writer thread hangs inside its write while it holds
  // file_mutex_.
  const std::string too_much(room + 1, '.');
  file.write(QOL_OS::gettimeofday(), too_much);
  int on_disk = 0;
  ASSERT_TRUE(eventually([&] { return ioctl(disk, FIONREAD, &on_disk) == 0 && on_disk == room; }));

  // This line needs just the buffer's own lock. If write() waited for file_mutex_, the test would
  // stop here, as nobody empties the pipe yet.
  file.write(QOL_OS::gettimeofday(), "returns all the same");

  std::string written;
  EXPECT_TRUE(eventually([&] {
    char piece[4096];
    // An empty pipe gives -1, which must not become a length.
    written.append(piece, std::max<ssize_t>(QOL_OS::read(disk, piece, sizeof(piece)), 0));
    return written == too_much + "returns all the same";
  }));
  QOL_OS::close(disk);
}

TEST(LogFileInUse, GoesOnWhenAChangeFindsNoMemory) {
  const QOL_LIB::LogFileOptions options{.base_path = "C:\\log\\a"};
  // In each round, the next allocation fails, until the change needs no further one.
  for (int allocation = 1, still_to_come = 0; still_to_come == 0; ++allocation) {
    const TempRoot root;
    QOL_LogTrace_File file;
    file.initialize(options);
    fail_allocation(allocation);
    try {
      EXPECT_EQ(file.initialize(options, microseconds(1000)), 0)
          << "a missing writer thread is no error";
    } catch (const std::bad_alloc&) {
    }
    // If the change needs three allocations, rounds 1 to 3 leave 0 here. Round 4 leaves 1 and is
    // the last.
    still_to_come = fail_allocation(0);

    file.write(QOL_OS::gettimeofday(), "line\n");
    uint64_t size = 0;
    ASSERT_TRUE(eventually([&] {
      return QOL_OS::filesize("C:\\log\\a.log", &size) == 0 && size > 0;
    })) << "allocation "
        << allocation;
  }
}

INSTANTIATE_TEST_SUITE_P(, LogFile, testing::Values(microseconds(0), microseconds(1000000)),
                         [](const auto& info) {
                           return info.param.count() ? "WithWriterThread" : "WithoutWriterThread";
                         });

}  // namespace
