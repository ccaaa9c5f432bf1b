/*
 * Checks RollingFile by the files that it leaves in a folder below a temporary root. The tests
 * pass the time to each write themselves, so they reach the next check, retry or period by moving
 * now_ instead of waiting. Old files are made in advance with a chosen time of last writing. Other
 * processes are played by a second object, a second descriptor or a real child, depending on
 * whether the test needs a fixed order or a race.
 */
#include "commlib/qollib/log/rolling_file.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <time.h>
#include <unistd.h>

#include <map>
#include <vector>

#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/file.h"
#include "testing/files/disk_without_locks.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/log_lines.h"
#include "testing/process/child_process.h"

namespace {
int calls_of_mkdir = 0;
}  // namespace

// This function replaces that of the C library.
int mkdir(const char* path, mode_t mode) noexcept {
  // Makes the system call directly, since a call of mkdir() would lead back here. The result and
  // errno are those of the real function.
  ++calls_of_mkdir;
  return static_cast<int>(syscall(SYS_mkdirat, AT_FDCWD, path, mode));
}

namespace {

using namespace QOL_LIB;

constexpr size_t kFull = 4096001;  // one byte more than the smallest max_size

class RollingFiles : public testing::Test {
 protected:
  ~RollingFiles() override {
    unsetenv("TZ");
    tzset();
  }

  static void set_zone(const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
  }

  // Returns the first byte and the size of each file in the log's folder, such as "1 x 500".
  std::map<std::string, std::string> files() {
    std::map<std::string, std::string> found;
    for (const std::string& name : QOL_OS::names_in("C:\\log")) {
      const std::string content = content_of("C:\\log\\" + name);
      found[name] =
          content.empty() ? "empty" : content.substr(0, 1) + " x " + std::to_string(content.size());
    }
    return found;
  }

  // In a log divided by time, is_old() spares files that were written after the oldest kept period
  // began. A file made just now would therefore stay, so its time of last writing is set by hand.
  void make(const std::string& name, int64_t last_written) {
    QOL_OS::mkdir_path("C:\\log");
    const int file = QOL_OS::open("C:\\log\\" + name, O_CREAT | O_WRONLY);
    const timespec time{last_written, 0};
    const timespec times[] = {time, time};
    futimens(file, times);
    QOL_OS::close(file);
  }

  // The text has no line end. That adds none to the files, because RollingFile looks for a cut
  // line only at the first write after open() or after a failure.
  void write(char letter, size_t size) { file_.write(now_, std::string(size, letter)); }

  using Files = std::map<std::string, std::string>;
  TempRoot root_;
  QOL_Time_Value now_{1797037393};  // 2026-12-12 01:03:13 UTC
  RollingFile file_;
};

// The first write removes a.log.3 and a.log.7, whose numbers are not below keep_count, but not
// a.log.old, which has no number. Each later write finds the file full and moves it on. At '3',
// the files 2 and 1 get the numbers 1 and 2. At '4', no number below 3 is free, so 2 replaces 1 in
// a.log.2, and at '5', 3 replaces 2.
TEST_F(RollingFiles, KeepAsManyFullFilesAsConfigured) {
  make("a.log.3", 0);
  make("a.log.7", 0);
  make("a.log.old", 0);
  file_.open({.base_path = "C:\\log\\a", .division = kLogBySize, .max_size = 0, .keep_count = 3});
  for (const char letter : {'1', '2', '3', '4'}) write(letter, kFull);
  write('5', 1);
  EXPECT_EQ(files(), (Files{{"a.log", "5 x 1"},
                            {"a.log.1", "4 x 4096001"},
                            {"a.log.2", "3 x 4096001"},
                            {"a.log.old", "empty"}}));
}

TEST_F(RollingFiles, KeepCountOneEmptiesTheFullFile) {
  file_.open({.base_path = "C:\\log\\a", .division = kLogBySize, .max_size = 0, .keep_count = 1});
  write('1', kFull);
  write('2', 5);
  EXPECT_EQ(files(), (Files{{"a.log", "2 x 5"}}));
}

// A game may fork a child that saves the game's state, for example.
TEST_F(RollingFiles, BeginANewFileWhileAForkedChildHasTheOldOneOpen) {
  file_.open({.base_path = "C:\\log\\a", .division = kLogBySize, .max_size = 0, .keep_count = 1});
  write('1', kFull);
  // The child inherits the open file, and with it any lock taken on it, so closing the parent's
  // descriptor alone would not release the lock. Writing '2' takes that lock and empties the file.
  // With keep_count 1 it stays the same file, so '3' could not lock it again if begin_next_file()
  // didn't unlock it first.
  const ChildProcess child([] { return pause(); });
  for (const char letter : {'2', '3'}) write(letter, kFull);
  write('4', 5);
  EXPECT_EQ(files(), (Files{{"a.log", "4 x 5"}}));
}

TEST_F(RollingFiles, KeepCountZeroKeepsOneGrowingFile) {
  file_.open({.base_path = "C:\\log\\a", .division = kLogBySize, .max_size = 0});
  write('1', kFull);
  write('2', 5);
  EXPECT_EQ(files(), (Files{{"a.log", "1 x 4096006"}}));
}

TEST_F(RollingFiles, TwoWritersOfOneLogBeginANewFileOnce) {
  const LogFileOptions options{
      .base_path = "C:\\log\\a", .division = kLogBySize, .max_size = 0, .keep_count = 9};
  RollingFile other;
  file_.open(options);
  other.open(options);
  file_.write(now_, "1\n");
  other.write(now_, std::string(kFull, 'o'));
  now_ += QOL_Time_Value(1);
  write('2', 1);  // finds the file full and begins a new one
  // This is 50 ms after the last write of `other`, so it still has the full file open.
  other.write(now_ - QOL_Time_Value(0, 950000), "o");
  // The full file has 2 + 4096001 = 4096003 bytes. The next check of `other` isn't due yet, but
  // the size it has counted says that its file is full. It gets the lock, sees that the path leads
  // to another file, and opens that without renaming anything. Its "o" therefore follows the "2",
  // and there is no a.log.2.
  EXPECT_EQ(files(), (Files{{"a.log", "2 x 2"}, {"a.log.1", "1 x 4096003"}}));
}

TEST_F(RollingFiles, WriteOnWhileAnotherProcessHoldsTheFullFile) {
  const LogLines log;
  file_.open({.base_path = "C:\\log\\a", .division = kLogBySize, .max_size = 0, .keep_count = 2});
  write('1', kFull);
  // The lock belongs to the open file, not to the process, so a second descriptor in this process
  // keeps file_ out as another process would. Closing it releases the lock.
  const int holder = QOL_OS::open("C:\\log\\a.log", O_RDONLY);
  ASSERT_TRUE(QOL_OS::try_lock(holder));
  write('2', 1);
  EXPECT_EQ(files(), (Files{{"a.log", "1 x 4096002"}}));
  QOL_OS::close(holder);
  write('3', 1);
  EXPECT_EQ(files(), (Files{{"a.log", "3 x 1"}, {"a.log.1", "1 x 4096002"}}));
  EXPECT_TRUE(log.lines().empty()) << "in a real log, this line would wait for the log's own lock";
}

TEST_F(RollingFiles, BeginANewFileAlsoOnADiskWithoutLocks) {
  file_.open({.base_path = "C:\\log\\a", .division = kLogBySize, .max_size = 0, .keep_count = 2});
  write('1', kFull);
  {
    // try_lock() fails here as well, but not with EWOULDBLOCK, so the file is put away without a
    // lock.
    const DiskWithoutLocks disk;
    write('2', 1);
  }
  EXPECT_EQ(files(), (Files{{"a.log", "2 x 1"}, {"a.log.1", "1 x 4096001"}}));
}

TEST_F(RollingFiles, BeginANewFileThoughOtherDisksHang) {
  file_.open({.base_path = "C:\\log\\a", .division = kLogBySize, .max_size = 0, .keep_count = 2});
  write('1', kFull);
  // The first write had to make the folder, so counting starts after it.
  calls_of_mkdir = 0;
  write('2', 1);
  EXPECT_EQ(files(), (Files{{"a.log", "2 x 1"}, {"a.log.1", "1 x 4096001"}}));
  EXPECT_EQ(calls_of_mkdir, 0) << "mkdir() waits for the disks of all folders above";
}

TEST_F(RollingFiles, DivideByTimeAndKeepAsManyPeriodsAsConfigured) {
  set_zone("UTC");
  now_ = QOL_Time_Value(1797069599);  // 2026-12-12 09:59:59
  const int64_t day = 86400;
  make("a_20261211_10.log", now_.seconds() - day + 1);  // the oldest of 24 hours
  make("a_20261211_09.log", now_.seconds() - day);
  make("a_20261210_00.log", now_.seconds() - 2 * day);
  make("a_20261210.log", 0);  // belongs to a daily log
  make("a_1234.log", 0);      // belongs to process 1234
  make("a_1234_20261210_00.log", 0);
  make("b_20261210_00.log", 0);
  file_.open({.base_path = "C:\\log\\a", .division = kLogByHour, .keep_count = 24});

  // At 09:59:59, the 24 kept hours reach back to 10:00 of the day before, so only the file of
  // 09:00 and the older one go. One second later a new hour begins, they reach back to 11:00, and
  // the file of 10:00 goes too.
  write('1', 1);
  EXPECT_EQ(files().count("a_20261211_10.log"), 1u);
  now_ += QOL_Time_Value(1);
  write('2', 2);
  EXPECT_EQ(files(), (Files{{"a_20261212_09.log", "1 x 1"},
                            {"a_20261212_10.log", "2 x 2"},
                            {"a_20261210.log", "empty"},
                            {"a_1234.log", "empty"},
                            {"a_1234_20261210_00.log", "empty"},
                            {"b_20261210_00.log", "empty"}}));
}

TEST_F(RollingFiles, KeepAsManyAlsoWhenTheClocksChange) {
  set_zone("CET-1CEST,M3.5.0,M10.5.0/3");
  // In each row, the first old file is from before the periods that are kept, and is removed. The
  // others stay, and one of them may be the current file.
  const struct {
    const char* behaviour;
    int division;
    uint64_t keep_count;
    int64_t now;
    std::vector<int> written;  // for each old file, how many minutes ago its last line was written
    size_t kept;               // with the current file
  } kCases[] = {
      {"23:30 on a day of 25 hours", kLogByDay, 1, 1792967400, {1471, 60}, 1},
      {"the same with two files", kLogByDay, 2, 1792967400, {2911, 1471, 60}, 2},
      {"00:30 after a day of 23 hours", kLogByDay, 2, 1774823400, {1411, 31}, 2},
      {"the end of 31 days and an hour", kLogByMonth, 1, 1793485800, {44700, 60}, 1},
      {"02:30 for the second time", kLogByHour, 1, 1792891800, {91, 80}, 1},
      {"03:10 after that hour", kLogByHour, 2, 1792894200, {131, 65}, 2},
      {"02:02 for the second time", kLogBy5Minutes, 12, 1792890120, {63, 58, 53}, 2},
  };
  for (const auto& c : kCases) {
    QOL_OS::remove_all("C:\\log");
    // In the first row, 1471 minutes are 24 hours and 31 minutes. On a day of 25 hours, that leads
    // from 23:30 to 23:59 of the day before, so this file goes. The one from 60 minutes ago has
    // the name of the present day and is written on, which leaves one file.
    for (const int minutes : c.written) {
      const int64_t time = c.now - minutes * 60;
      make("a" + find_log_division(c.division)->file_suffix(time), time);
    }
    file_.open({.base_path = "C:\\log\\a", .division = c.division, .keep_count = c.keep_count});
    now_ = QOL_Time_Value(c.now);
    write('1', 1);
    EXPECT_EQ(files().size(), c.kept) << c.behaviour;
  }
}

// If a log is divided by the year, the number of process 2012 looks like a year.
TEST_F(RollingFiles, KeepTheLogThatAnotherProcessStillWrites) {
  make("a_2012.log", now_.seconds() - 60);
  make("a_2013.log", 0);
  file_.open({.base_path = "C:\\log\\a", .division = kLogByYear, .keep_count = 2});
  write('1', 1);
  EXPECT_EQ(files(), (Files{{"a_2026.log", "1 x 1"}, {"a_2012.log", "empty"}}));
}

TEST_F(RollingFiles, ComeBackWhenTheFileOrItsFolderWasMovedAway) {
  file_.open({.base_path = "C:\\log\\a"});
  write('1', 1);
  QOL_OS::rename("C:\\log", "C:\\moved");
  now_ += QOL_Time_Value(1);
  write('2', 1);
  EXPECT_EQ(files(), (Files{{"a.log", "2 x 1"}}));
}

TEST_F(RollingFiles, OpenAgainAlsoAfter2038) {
  now_ = QOL_Time_Value(INT32_MIN);  // the seconds have 32 bits, and turn negative in 2038
  // At the second open(), the last check has the same time as the write that follows. Only
  // next_check_, which close() sets back to the earliest possible time, makes that write open the
  // file, even though now_ is negative.
  for (const char letter : {'1', '2'}) {
    file_.open({.base_path = "C:\\log\\a"});
    file_.write(now_, std::string{letter, '\n'});
  }
  EXPECT_EQ(files(), (Files{{"a.log", "1 x 4"}}));
}

TEST_F(RollingFiles, TryAFileThatCannotBeOpenedAgainAfterSomeSeconds) {
  QOL_OS::mkdir_path("C:\\log\\a.log");
  file_.open({.base_path = "C:\\log\\a"});
  write('1', 1);
  QOL_OS::rmdir("C:\\log\\a.log");
  now_ += QOL_Time_Value(5);
  write('2', 1);
  EXPECT_EQ(files()["a.log"], "2 x 1");
}

TEST_F(RollingFiles, EndALineThatAFullDiskHasCut) {
  file_.open({.base_path = "C:\\log\\a"});
  // The room is the size that the file can reach, not what can be added. The first round leaves
  // "one\ntwo " with 8 bytes. In the second, the missing line end and "one\n" bring it to 13, and
  // the rest is refused. The steps of four seconds are longer than kRetryInterval, so each write
  // tries the file again.
  for (const size_t room : {8, 13}) {  // 8 bytes end within a line, 13 bytes behind one
    const FullDisk disk(room);
    signal(SIGXFSZ, SIG_DFL);  // as a game has it
    file_.write(now_, "one\ntwo is cut\n");
    now_ += QOL_Time_Value(4);
    file_.write(now_, "lost\n");
    now_ += QOL_Time_Value(4);
  }
  file_.write(now_, "three\n");
  file_.write(now_, "four\n");
  EXPECT_EQ(content_of("C:\\log\\a.log"), "one\ntwo \none\nthree\nfour\n");
}

TEST_F(RollingFiles, EndALineThatAnotherProcessHasLeftUnfinished) {
  const struct {
    const char* behaviour;
    const char* before;
    mode_t mode;
    const char* after;
  } kCases[] = {
      {"a whole line", "one\n", 0666, "one\ntwo\n"},
      {"one that was cut", "one", 0666, "one\ntwo\n"},
      {"one that nobody may read", "one\n", 0222, "one\n\ntwo\n"},
  };
  chmod(root_.path().c_str(), 0755);
  QOL_OS::mkdir_path("C:\\log", 0755);
  for (const auto& c : kCases) {
    write_files("C:\\log", {{"a.log", c.before}});
    chmod((root_.path() + "/log/a.log").c_str(), c.mode);
    // A process that has given up root can't get it back, so this happens in a child. The modes
    // set above let the other user reach the folder.
    ChildProcess next([&] {
      if (geteuid() == 0 && setuid(65534) != 0) return 1;  // root may read everything
      file_.open({.base_path = "C:\\log\\a"});
      file_.write(now_, "two\n");
      return 0;
    });
    EXPECT_EQ(next.wait(), 0);
    chmod((root_.path() + "/log/a.log").c_str(), 0666);
    EXPECT_EQ(content_of("C:\\log\\a.log"), c.after) << c.behaviour;
  }
}

// The system writes a long line piece by piece, so for a moment the file ends within that line.
TEST_F(RollingFiles, DoNotEndALineThatAnotherProcessIsStillWriting) {
  const std::string long_line = std::string(1'000'000, 'x') + "\n";
  ChildProcess busy([&] {
    file_.open({.base_path = "C:\\log\\a"});
    for (int i = 0; i < 30; ++i) file_.write(now_, long_line);
    return 0;
  });
  // Each open() makes the next write look for a cut line, so the check runs a thousand times while
  // the child appends its 30 lines. If a line in progress were taken for a cut one, the added line
  // end would land behind that line's own, and the file would contain an empty line.
  for (int i = 0; i < 1000; ++i) {
    file_.open({.base_path = "C:\\log\\a"});
    file_.write(now_, "short\n");
  }
  EXPECT_EQ(busy.wait(), 0);
  EXPECT_EQ(content_of("C:\\log\\a.log").find("\n\n"), std::string::npos);
}

TEST_F(RollingFiles, RefuseOptionsThatNameNoFile) {
  EXPECT_EQ(file_.open({.base_path = ""}), -1);
  EXPECT_EQ(file_.open({.base_path = "C:\\log\\a", .division = 999}), -1);
}

}  // namespace
