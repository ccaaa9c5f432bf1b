#include "commlib/qollib/install/unzip.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/files/zip_writer.h"

namespace QOL_LIB {
namespace {

namespace fs = std::filesystem;

// Into a folder that holds the file "b". Gives all that lies around afterwards.
Files unpack(const std::string& archive, bool whole) {
  const TempRoot root;
  write_files(root.path(), {{"archive.zip", archive}, {"in/b", "old"}});
  EXPECT_EQ(unzip("C:\\archive.zip", "C:\\in", ".lock").whole, whole);
  fs::remove(root.path() + "/archive.zip");
  return files_in(root.path());
}

TEST(Unzip, InstallsTheGoodEntries) {
  const std::string large(3 << 20, 'x');
  const Files untouched = {{"in/b", "old"}};
  const Files without_b = {{"in/a", "1"}, {"in/b", "old"}, {"in/c", "3"}};
  const struct {
    const char* behaviour;
    std::string archive;
    bool whole;
    Files files;
  } kCases[] = {
      {"folders, named or not, with either separator",
       zip({{"./", ""}, {"a/", ""}, {"a/1", "1"}, {"c\\", ""}, {"d\\e\\2", ""}}),
       true,
       {{"in/a/1", "1"}, {"in/b", "old"}, {"in/d/e/2", ""}}},
      {"what it replaces is kept",
       zip({{"b", large}}),
       true,
       {{"in/b", large}, {"in/b.bak", "old"}}},
      {"what is the same is left alone", zip({{"b", "old"}}), true, untouched},
      {"a link is a file like any other",
       zip({{"a", "..", ZipEntry::kLink}, {"a/out", "1"}}),
       false,
       {{"in/a", ".."}, {"in/b", "old"}}},
      {"a wrong CRC", zip({{"a", "1"}, {"b", "2", ZipEntry::kWrongCrc}, {"c", "3"}}), false,
       without_b},
      {"a wrong size", zip({{"a", "1"}, {"b", "2", ZipEntry::kShorterThanItSays}, {"c", "3"}}),
       false, without_b},
      {"an entry without a name ends it", zip({{"", "1"}, {"b", "2"}}), false, untouched},
      {"cut short", zip({{"b", "2"}}).substr(0, 60), false, untouched},
      {"no archive", "<html>", false, untouched},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    EXPECT_TRUE(unpack(c.archive, c.whole) == c.files);
  }
}

TEST(Unzip, TellsWhatIsCorruptFromWhatFoundNoRoom) {
  const TempRoot root;
  write_files(root.path(),
              {{"archive.zip", zip({{"a", "1", ZipEntry::kWrongCrc}, {"../b", ""}, {"c/d", "2"}})},
               {"in/c", "a file in the folder's place"}});
  std::vector<InstallResult> results;
  for (const auto& entry : unzip("C:\\archive.zip", "C:\\in").entries)
    results.push_back(entry.result);
  EXPECT_EQ(results, (std::vector{InstallResult::kWrongId, InstallResult::kWrongId,
                                  InstallResult::kNotWritten}));
}

TEST(Unzip, RefusesHostileNamesAndGoesOn) {
  const std::string kNames[] = {"../out",
                                "..\\out",
                                "a/../../out",
                                "a/../b",
                                "/out",
                                "\\out",
                                "C:\\out",
                                ".lock",
                                "./.lock",
                                ".lock/a",
                                "a\nline",
                                {"b\0c", 3},
                                std::string(256, 'x')};
  for (const std::string& name : kNames) {
    SCOPED_TRACE(name);
    EXPECT_EQ(unpack(zip({{name, "evil"}, {"c", "3"}}), false),
              (Files{{"in/b", "old"}, {"in/c", "3"}}));
  }
}

}  // namespace
}  // namespace QOL_LIB
