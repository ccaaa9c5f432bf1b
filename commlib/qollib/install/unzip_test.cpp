/*
 * Runs unzip() on archives built in memory and checks the files on disk, the fields of the outcome
 * and the log. The paths on drive C: lead into the temporary root, where the archive and the
 * folder "in" lie. unpack() makes a new root for each call, so its cases can't affect each other.
 * Other tests keep one root for several attempts, and there what one attempt leaves behind meets
 * the next.
 */
#include "commlib/qollib/install/unzip.h"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>

#include "commlib/qollib/os/thread/interruption.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/files/zip_writer.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/process/few_descriptors.h"

namespace QOL_LIB {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

// Unpacks into the folder "in", which holds the file "b". Returns all files but the archive.
Files unpack(const std::string& archive, bool whole) {
  const TempRoot root;
  write_files(root.path(), {{"archive.zip", archive}, {"in/b", "old"}});
  EXPECT_EQ(unzip("C:\\archive.zip", "C:\\in", ".lock").whole, whole);
  fs::remove(root.path() + "/archive.zip");
  // The listing starts at the root and not at "in", so an entry such as ../out that got past the
  // checks would show up here.
  return files_in(root.path());
}

TEST(Unzip, InstallsTheGoodEntries) {
  const std::string large(3 << 20, 'x');
  const Files untouched = {{"in/b", "old"}};
  const Files without_b = {{"in/a", "1"}, {"in/b", "old"}, {"in/c", "3"}};
  // In the link case, "a" becomes a plain file that holds the link's target, "..". a/out then
  // needs a folder where that file lies, so it fails and the archive isn't whole. Where old and
  // new content are equal, no b.bak may appear.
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
      {"an entry without a name ends the unpacking", zip({{"", "1"}, {"b", "2"}}), false,
       untouched},
      {"cut short", zip({{"b", "2"}}).substr(0, 60), false, untouched},
      {"no archive", "<html>", false, untouched},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    EXPECT_TRUE(unpack(c.archive, c.whole) == c.files);
  }
}

TEST(Unzip, IsFinalWhenTheArchiveIsBadByItself) {
  const std::string good = zip({{"a", "1"}});
  // The length is given because the text contains zero bytes: without it, the string would end at
  // the first one.
  const std::string far_directory("-PK\6\7\0\0\0\0\xff\xff\xff\xff\xff\xff\xff\xff\1\0\0\0", 21);
  const struct {
    const char* behaviour;
    std::string archive;
    bool is_final;
  } kCases[] = {
      {"no archive", "<html>", true},
      {"an empty file", "", true},
      {"cut short", good.substr(0, good.size() / 2), true},
      {"a directory beyond the end of all files", far_directory, true},
      {"a wrong CRC", zip({{"a", "1", ZipEntry::kWrongCrc}}), true},
      {"a name that leads out", zip({{"../a", "1"}}), true},
      {"a file, and then a folder of that name", zip({{"a", "1"}, {"a/c", "2"}}), true},
      {"a folder, and then a file of that name", zip({{"a/c", "2"}, {"a", "1"}}), true},
      {"the same with the other separator", zip({{"a\\c", "2"}, {"a", "1"}}), true},
      {"a folder, where a file of that name lies already", zip({{"b/c", "1"}}), false},
      {"the same, beside a bad entry", zip({{"../a", "1"}, {"b/c", "1"}}), false},
  };
  for (const auto& c : kCases) {
    const TempRoot root;
    write_files(root.path(), {{"archive.zip", c.archive}, {"in/b", "a file"}});
    const Unzipped outcome = unzip("C:\\archive.zip", "C:\\in");
    EXPECT_FALSE(outcome.whole) << c.behaviour;
    EXPECT_EQ(outcome.is_final(), c.is_final) << c.behaviour;
    // Every case that isn't final is blocked by the file in/b, so is_final also selects the
    // expected obstacle. A case with another obstacle would need a field for it.
    EXPECT_EQ(outcome.obstacle, c.is_final ? "" : root.path() + "/in/b") << c.behaviour;
    EXPECT_FALSE(outcome.ran_short()) << c.behaviour;
  }
}

TEST(Unzip, NamesWhatHasToChange) {
  const TempRoot root;
  const std::string in = root.path() + "/in/";
  write_files(in, {{"b", "old"}, {"b.bak/file", "1"}, {"folder/file", "1"}});
  fs::create_symlink("/proc", in + "proc");  // nobody can make a file there
  const struct {
    // The obstacle need not be the entry itself. For b it is the folder b.bak, which takes the
    // place of the backup, and for folder/file/c it is the file halfway along the path. The second
    // case must leave folder/file alone, since the third one needs it.
    const char *entry, *obstacle;
  } kCases[] = {{"b", "b.bak"},
                {"folder", "folder"},
                {"folder/file/c", "folder/file"},
                {"proc/version", "proc/"}};
  for (const auto& c : kCases) {
    write_files(root.path(), {{"archive.zip", zip({{c.entry, "new"}})}});
    EXPECT_EQ(unzip("C:\\archive.zip", "C:\\in").obstacle, in + c.obstacle) << c.entry;
  }
}

TEST(Unzip, LogsWhyAFileIsNotInItsPlace) {
  const TempRoot root;
  const std::string in = root.path() + "/in/";
  write_files(in, {{"b", "old"}, {"b.bak/file", "1"}, {"folder/file", "1"}});
  const std::pair<const char*, std::string> kCases[] = {
      {"b", "unlink " + in + "b.bak error Directory not empty, ret: -1\n"},
      {"folder", "rename " + in + "folder to " + in + "folder.bak error Is a directory, ret: -1\n"},
  };
  for (const auto& [entry, reason] : kCases) {
    write_files(root.path(), {{"archive.zip", zip({{entry, "new"}})}});
    const LogLines log(kLogError);
    unzip("C:\\archive.zip", "C:\\in");
    // The 4 is the level kLogError at the start of the next line. Searching for both texts as one
    // demands that the reason comes directly before the line of unzip().
    EXPECT_NE(log.text().find(reason + "4 [QOL_LIB::unzip] fail to rename file"), std::string::npos)
        << log.text();
  }
}

TEST(Unzip, TellsThatItRanShort) {
  const TempRoot root;
  write_files(root.path(), {{"archive.zip", zip({{"a", std::string(100000, 'x')}, {"b", "1"}})}});
  const auto ran_short = [] {
    const Unzipped outcome = unzip("C:\\archive.zip", "C:\\in");
    // is_final() also depends on the obstacle. As that must be empty here, exactly one of the two
    // can be true.
    EXPECT_NE(outcome.is_final(), outcome.ran_short());
    EXPECT_EQ(outcome.obstacle, "");
    return outcome.ran_short();
  };
  for (const int left : {0, 1}) {
    const FewDescriptors few(left);
    EXPECT_TRUE(ran_short()) << left;
  }
  {
    const FullDisk disk(10000);
    EXPECT_TRUE(ran_short());
  }
  const auto unzip_until_interrupted = [] {
    // Each look at the clock moves it on by 1 s, so the scope's 3 s run out after a few looks
    // without any real waiting. `ending` stays false: time alone interrupts.
    const HandMovedClock clock(/*each_look=*/1s);
    const std::atomic<bool> ending = false;
    const QOL_OS::InterruptibleScope scope(ending, 3s);
    return unzip("C:\\archive.zip", "C:\\in");
  };
  const Unzipped begun = unzip_until_interrupted();
  EXPECT_EQ(begun.entries.size(), 1u);
  EXPECT_TRUE(begun.ran_short() && !begun.is_final());
  // All limits are gone by now. The same call must end for good, which shows that the failed
  // attempts left nothing that blocks a later one.
  EXPECT_FALSE(ran_short());
}

TEST(Unzip, RefusesHostileNamesAndGoesOn) {
  // a/../b would stay inside the folder but is refused for its "..". The .lock names fail because
  // unpack() reserves that file. {"b\0c", 3} keeps its zero byte, and 256 characters are one more
  // than Linux allows in a file name.
  const std::string kNames[] = {
      "../out", "..\\out", "a/../../out", "a/../b",  "/out",  "\\out",     "C:\\out",
      ".lock",  "./.lock", ".lock/a",     "a\nline", "a\x7F", {"b\0c", 3}, std::string(256, 'x')};
  for (const std::string& name : kNames) {
    SCOPED_TRACE(name);
    EXPECT_EQ(unpack(zip({{name, "evil"}, {"c", "3"}}), false),
              (Files{{"in/b", "old"}, {"in/c", "3"}}));
  }
}

}  // namespace
}  // namespace QOL_LIB
