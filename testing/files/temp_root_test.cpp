#include "testing/files/temp_root.h"

#include <gtest/gtest.h>

#include "testing/files/folder_files.h"
#include "testing/process/fresh_process.h"

namespace {

std::string gone;

// The library's log writes its last lines there, and makes the folder anew for them.
TEST(TempRoot, LeavesNothingOfWhatIsWrittenWhileTheProcessEnds) {
  const TempRoot outer;
  in_forked_process([&] {
    setenv("TMPDIR", outer.path().c_str(), 1);
    atexit([] { write_files(gone, {{"TEMP/kyt_sdk.log", "the last line"}}); });
    gone = TempRoot().path();
  });
  EXPECT_EQ(files_in(outer.path()), Files());
}

}  // namespace
