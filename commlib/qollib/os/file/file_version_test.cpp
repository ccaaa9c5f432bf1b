/*
 * Puts one file through a series of changes and checks which of them give it another FileVersion.
 * Each case starts from what the one before has left, so their order matters: the file must lose
 * its read permission before it can regain it.
 */
#include "commlib/qollib/os/file/file_version.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/process/fresh_process.h"

namespace {

void expect_versions() {
  const TempRoot root;
  const std::string path = root.path() + "/a";
  write_files(root.path(), {{"a", "old"}, {"b", "new"}});
  const struct {
    const char* what;
    std::function<void()> change;
    bool is_another;
  } kCases[] = {
      {"a second name for it", [&] { std::filesystem::create_hard_link(path, path + "2"); }, false},
      {"other rights", [&] { chmod(path.c_str(), 0700); }, false},
      {"no right to read it", [&] { chmod(path.c_str(), 0200); }, true},
      {"a file that can be read again", [&] { chmod(path.c_str(), 0600); }, true},
      {"more text",
       [&] {
         write_files(root.path(), {{"a", "older"}});
       },
       true},
      {"another file", [&] { std::filesystem::rename(root.path() + "/b", path); }, true},
      {"no file", [&] { std::filesystem::remove(path); }, true},
  };
  for (const auto& c : kCases) {
    // Taken anew for each case, so that only the latest change counts.
    const auto before = QOL_OS::FileVersion::of(path);
    c.change();
    EXPECT_EQ(QOL_OS::FileVersion::of(path) != before, c.is_another) << c.what;
  }
  EXPECT_EQ(QOL_OS::FileVersion::of(path), QOL_OS::FileVersion());
}

TEST(FileVersion, ChangesWithTheFile) {
  // Giving up root can't be undone, so a child does it and the other tests keep their rights.
  in_forked_process([] {
    if (geteuid() == 0) {
      ASSERT_EQ(setuid(65534), 0);  // root may read everything
    }
    // The files are made after the change of user, who therefore owns them and may call chmod() on
    // them.
    expect_versions();
  });
}

}  // namespace
