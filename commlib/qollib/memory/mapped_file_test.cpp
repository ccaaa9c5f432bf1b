/*
 * Checks which bytes, length and disk blocks a file has after it was opened for mapping, and when
 * opening must fail. The tests work on real files below a TempRoot, and look at them both through
 * the mapped memory and through the file system. The one test that limits file sizes does so in a
 * child process, since such a limit would hold for the whole test program.
 */
#include "commlib/qollib/memory/mapped_file.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <fstream>

#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/log_lines.h"
#include "testing/process/child_process.h"

namespace {

char& first_byte(const QOL_Mmap_File& file) { return *static_cast<char*>(file.addr()); }

TEST(MappedFile, DoesToAnOldFileWhatItsOptionsSay) {
  // Each case asks for 200 bytes. With the offset the file needs 65536 + 200 = 65736 bytes, and
  // 65536 is a multiple of the common page sizes.
  const struct {
    const char* behaviour;
    size_t old_size;
    MappingOptions options;
    int result;
    std::string content;
  } kCases[] = {
      {"begins anew", 100, {}, 0, std::string(200, '\0')},
      {"grows when empty", 0, {.keep_data = true}, 0, std::string(200, '\0')},
      {"grows past an offset", 0, {.offset = 65536}, 0, std::string(65736, '\0')},
      {"keeps the rest of a larger one", 300, {.keep_data = true}, 0, std::string(300, 'x')},
      {"refuses a smaller one", 100, {.keep_data = true}, -1, std::string(100, 'x')},
      {"reading never truncates", 300, {.read_only = true}, 0, std::string(300, 'x')},
      {"reading never grows", 0, {.read_only = true}, -1, ""},
  };
  const TempRoot root;
  const std::string path = root.path() + "/file";
  for (const auto& c : kCases) {
    // The temporary stream is closed at the end of this statement, so the bytes are in the file
    // before it is opened below.
    std::ofstream(path) << std::string(c.old_size, 'x');
    QOL_Mmap_File file;
    EXPECT_EQ(file.open(path, 200, c.options), c.result) << c.behaviour;
    // After a failure, open() has closed its handle again.
    EXPECT_EQ(file.get_handle() >= 0, c.result == 0) << c.behaviour;
    const std::string content = content_of(path);
    EXPECT_TRUE(content == c.content) << c.behaviour;
  }
}

TEST(MappedFile, ANameIsAFileInTheTempFolder) {
  const TempRoot root;
  QOL_Named_Shm one, other, own;
  ASSERT_EQ(one.open("bus.mmap", 100, {}), 0);
  ASSERT_EQ(other.open("c:\\temp\\bus.mmap", 100, {.keep_data = true}), 0);
  // A private mapping of the same file: the 'b' written below must not reach `other`.
  ASSERT_EQ(own.open("bus.mmap", 100, {.keep_data = true, .shared = false}), 0);
  first_byte(one) = 'a';
  first_byte(own) = 'b';
  EXPECT_EQ(first_byte(other), 'a');
  EXPECT_EQ(one.flush(), 0);

  const LogLines log;
  EXPECT_EQ(other.open("bus.mmap", 200, {.keep_data = true}), -1);
  EXPECT_EQ(log.lines().at(0),
            "4 [TAG:][qollib] Posix memory open fail, name=bus.mmap, old file size(100) < request "
            "file size(200). ");

  EXPECT_EQ(one.close(), 0);
  EXPECT_EQ(one.addr(), nullptr);
  EXPECT_EQ(one.close(), -1);
  struct stat status;
  ASSERT_EQ(QOL_OS::stat(root.path() + "/TEMP/bus.mmap", &status), 0);
  EXPECT_EQ(status.st_mode & 0777, 0600u);
  // Works after close(), as the object still knows the name.
  EXPECT_EQ(one.remove(), 0);
  EXPECT_EQ(QOL_OS::shm_stat("bus.mmap", &status), -1);
}

TEST(MappedFile, HasItsDiskSpaceOrFails) {
  const TempRoot root;
  QOL_Named_Shm shm;
  ASSERT_EQ(shm.open("a", 1 << 20, {}), 0);
  QOL_OS::truncate("C:\\TEMP\\hole", 1 << 20);
  ASSERT_EQ(shm.open("hole", 1 << 20, {.keep_data = true}), 0);
  for (const char* name : {"a", "hole"}) {
    struct stat status;
    QOL_OS::shm_stat(name, &status);
    // st_blocks counts units of 512 bytes and leaves out holes, so a file that merely has the
    // length would fail here.
    EXPECT_GE(status.st_blocks * 512, 1 << 20) << name;
  }

  ChildProcess limited([&] {
    // By default this signal ends the process. When it is ignored, growing past the limit fails
    // with an error that open() can report.
    signal(SIGXFSZ, SIG_IGN);
    const rlimit limit{4096, 4096};
    setrlimit(RLIMIT_FSIZE, &limit);
    // In 32 bits this size would be 100, which the limit allows.
    return -shm.open("b", (size_t{1} << 32) + 100, {});
  });
  // The -1 from open(), negated.
  EXPECT_EQ(limited.wait(), 1);
}

}  // namespace
