/*
 * Checks that each thread reads back only its own error, and that long texts are cut.
 */
#include "commlib/qollib/thread/thread_last_error.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>

namespace {

TEST(ThreadLastError, BelongsToTheThreadThatSetIt) {
  QOL_Thread_Last_Error last_error;
  EXPECT_EQ(last_error.set_error(5, "%s", "ten chars."), 10);
  std::thread([&] {
    EXPECT_EQ(last_error.error_code(), 0u);
    // The block of a new thread comes zeroed from calloc(), hence the empty text.
    EXPECT_STREQ(last_error.error_text(), "");
    last_error.set_error_code(6);
    EXPECT_EQ(last_error.error_code(), 6u);
  }).join();
  EXPECT_EQ(last_error.error_code(), 5u);
  EXPECT_STREQ(last_error.error_text(), "ten chars.");
}

TEST(ThreadLastError, CutsLongTexts) {
  QOL_Thread_Last_Error last_error;
  for (const size_t length : {254, 255, 300}) {
    const std::string text(length, 'x');
    // 254 is the longest text that fits and 255 the shortest that is cut. All three lengths leave
    // 254 characters.
    EXPECT_EQ(last_error.set_error_text("%s", text.c_str()), length == 254 ? 254 : -1);
    EXPECT_EQ(last_error.error_text(), std::string(254, 'x'));
  }
}

}  // namespace
