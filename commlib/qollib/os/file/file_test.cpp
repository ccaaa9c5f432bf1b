/*
 * Exercises opening, appending, truncating, bounded reading and temporary names through
 * Windows-style paths, which end up below a temporary root on the real disk. The tests share one
 * path, and the flags given to the fixture's writing helper decide whether that file is created,
 * extended or emptied before it is read back.
 */
#include "commlib/qollib/os/file/file.h"

#include <errno.h>
#include <gtest/gtest.h>

#include "commlib/qollib/os/file/directory.h"
#include "testing/files/temp_root.h"

namespace {

class Files : public testing::Test {
 protected:
  // Members are built before this body runs, so root_ is already there when the folder is made.
  Files() { QOL_OS::mkdir_path("C:\\TEMP"); }

  void write(int flags, std::string_view text) {
    const int file = QOL_OS::open(kPath, O_WRONLY | flags);
    // A failed ASSERT leaves only this helper, and the calling test goes on.
    ASSERT_GE(file, 0);
    EXPECT_EQ(QOL_OS::write(file, text.data(), text.size()), static_cast<ssize_t>(text.size()));
    QOL_OS::close(file);
  }

  std::string content() {
    std::string text;
    EXPECT_EQ(QOL_OS::read_whole_file(kPath, &text), 0);
    return text;
  }

  static constexpr const char* kPath = "C:\\TEMP\\file.txt";
  TempRoot root_;
};

TEST_F(Files, OpenCreatesAppendsAndEmpties) {
  write(O_CREAT, "one");
  write(O_APPEND, "two");
  EXPECT_EQ(content(), "onetwo");
  EXPECT_EQ(QOL_OS::open(kPath, O_WRONLY | O_CREAT | O_EXCL), -1);
  EXPECT_EQ(errno, EEXIST);
  write(O_CREAT | O_TRUNC, "x");
  EXPECT_EQ(content(), "x");

  struct stat status;
  ASSERT_EQ(QOL_OS::stat(kPath, &status), 0);
  EXPECT_EQ(status.st_mode & 077, 0u) << "others may not read it";
}

TEST_F(Files, FtruncateKeepsThePositionInsideTheFile) {
  const int file = QOL_OS::open(kPath, O_RDWR | O_CREAT);
  // Position 100 lies behind the new end and is pulled back to 10, while 4 lies inside and stays.
  // The system's own ftruncate() would leave it at 100.
  for (const auto& [before, after] : {std::pair{100, 10}, std::pair{4, 4}}) {
    QOL_OS::lseek(file, before, SEEK_SET);
    EXPECT_EQ(QOL_OS::ftruncate(file, 10), 0);
    EXPECT_EQ(QOL_OS::lseek(file, 0, SEEK_CUR), after);
  }
  uint64_t size = 0;
  EXPECT_EQ(QOL_OS::filesize(file, &size), 0);
  EXPECT_EQ(size, 10u);
  QOL_OS::close(file);
}

TEST_F(Files, ReadFileFillsNoMoreThanTheBuffer) {
  write(O_CREAT, "0123456789");
  char buffer[5];
  size_t length = 0;
  EXPECT_EQ(QOL_OS::read_file(kPath, buffer, sizeof(buffer), &length), 0);
  // One of the five bytes goes to the closing null, which the length doesn't count.
  EXPECT_STREQ(buffer, "0123");
  EXPECT_EQ(length, 4u);
  EXPECT_EQ(QOL_OS::read_file("C:\\none", buffer, sizeof(buffer), &length), -1);
}

TEST_F(Files, TemporaryFilesHaveNamesOfTheirOwn) {
  const std::string one = QOL_OS::temp_file_name("C:\\TEMP", "up");
  const std::string two = QOL_OS::temp_file_name("C:\\TEMP", "up");
  EXPECT_TRUE(one.starts_with(root_.path() + "/TEMP/up")) << one;
  EXPECT_NE(one, two);
  EXPECT_EQ(QOL_OS::access(one, F_OK), 0);
  // Unlike open(), access() returns the error's number itself, not -1.
  EXPECT_EQ(QOL_OS::access("C:\\none", F_OK), ENOENT);
  EXPECT_EQ(QOL_OS::temp_file_name("C:\\none", "up"), "");
}

}  // namespace
