#include "testing/files/temp_root.h"

#include <gtest/gtest.h>

#include "testing/files/folder_files.h"
#include "testing/process/fresh_process.h"

namespace {

std::string removed_root;

// The library's log does this: it makes the folder anew for its last lines.
TEST(TempRoot, LeavesNothingOfWhatIsWrittenWhileTheProcessEnds) {
  const TempRoot outer;
  in_forked_process([&] {
    setenv("TMPDIR", outer.path().c_str(), 1);
    atexit([] { write_files(removed_root, {{"TEMP/kyt_sdk.log", "the last line"}}); });
    removed_root = TempRoot().path();
  });
  EXPECT_EQ(files_in(outer.path()), Files());
}

}  // namespace
