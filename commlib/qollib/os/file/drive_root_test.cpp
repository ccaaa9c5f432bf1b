/*
 * Checks how drive paths become native ones, and where the drive root comes from. drive_root()
 * keeps the first root that it finds for the life of the process, so the tests that change the
 * environment do so in another process. The mapping test sets its root through TempRoot instead.
 */
#include "commlib/qollib/os/file/drive_root.h"

#include <gtest/gtest.h>
#include <pwd.h>
#include <stdlib.h>
#include <sys/auxv.h>
#include <unistd.h>

#include <new>

#include "commlib/qollib/os/file/directory.h"
#include "testing/files/temp_root.h"
#include "testing/process/few_descriptors.h"
#include "testing/process/fresh_process.h"

namespace {

struct Case {
  const char* path;
  const char* native;  // "<root>" stands for the drive root
};

// "C:\..\..\etc\passwd" becomes "/../../etc/passwd", then "/etc/passwd", and only then goes below
// the root. The first part must be "temp" as a whole, in any case, to become TEMP. A native path
// keeps its '\', which is an ordinary character in a Linux name.
const Case kCases[] = {
    {"C:\\TEMP\\a\\b", "<root>/TEMP/a/b"},
    {"C:\\Temp\\a", "<root>/TEMP/a"},
    {"c:/temp", "<root>/TEMP"},
    {"C:\\TEMP\\kytsdk_cfg\\", "<root>/TEMP/kytsdk_cfg/"},
    {"C:\\Temperature\\a", "<root>/Temperature/a"},
    {"C:\\kytsdk_extra_info.txt", "<root>/kytsdk_extra_info.txt"},
    {"D:\\logs\\\\x", "<root>/logs/x"},
    {"C:\\..\\..\\etc\\passwd", "<root>/etc/passwd"},
    {"/var/log/a\\b", "/var/log/a\\b"},
    {"log\\kyt_sdk", "log/kyt_sdk"},
    {"", ""},
};

TEST(DriveRoot, MapsDrivePathsBelowOneFolder) {
  const TempRoot root;
  for (const Case& c : kCases) {
    std::string expected = c.native;
    if (expected.starts_with("<root>")) expected.replace(0, 6, root.path());
    EXPECT_EQ(QOL_OS::native_path(c.path), expected) << c.path;
    EXPECT_EQ(QOL_OS::native_path(expected), expected) << "mapped twice";
  }
}

TEST(DriveRoot, StaysWhereTheEnvironmentSaidAtFirst) {
  // An empty variable counts as unset. A relative one is resolved against the working folder at
  // the first call, so the later chdir() must not move it.
  const struct {
    const char* variable;
    std::string root;
  } kCases[] = {
      {"/games", "/games"},
      {"games", QOL_OS::getcwd() + "/games"},
      {"", getpwuid(geteuid())->pw_dir + std::string("/.kyt_sdk")},
  };
  for (const auto& c : kCases) {
    in_fresh_process([&] {
      setenv("KYT_SDK_ROOT", c.variable, 1);
      EXPECT_EQ(QOL_OS::drive_root(), c.root);
      clearenv();
      QOL_OS::chdir("/");
      EXPECT_EQ(QOL_OS::drive_root(), c.root);
    });
  }
}

TEST(DriveRoot, IsNotChosenByWhoeverStartsASetUidGame) {
  if (getauxval(AT_SECURE)) {  // this is the process that the test starts below
    EXPECT_EQ(QOL_OS::drive_root(), getpwuid(geteuid())->pw_dir + std::string("/.kyt_sdk"));
    return;
  }
  if (geteuid() != 0) GTEST_SKIP() << "only root can start a program as if it were set-uid";
  in_forked_process([] {
    constexpr uid_t kNobody = 65534;
    setenv("KYT_SDK_ROOT", "/another", 1);
    // Only the real user changes, and the effective one stays root. The kernel sets AT_SECURE when
    // a program starts with two different users, and secure_getenv() then returns null.
    ASSERT_EQ(setreuid(kNobody, -1), 0);
    run_test_alone();
  });
}

TEST(DriveRoot, IsLookedForAgainAfterAShortage) {
  in_fresh_process([] {
    unsetenv("KYT_SDK_ROOT");
    setenv("HOME", "/another", 1);  // only for a user without an entry
    {
      const FewDescriptors none(0);
      EXPECT_THROW(QOL_OS::drive_root(), std::bad_alloc);
    }
    // A static whose initialiser throws stays uninitialised, so this call searches again. If
    // home_folder() had fallen back to HOME during the shortage, "/another/.kyt_sdk" would have
    // stuck.
    EXPECT_EQ(QOL_OS::drive_root(), getpwuid(geteuid())->pw_dir + std::string("/.kyt_sdk"));
  });
}

}  // namespace
