#include "derivuz/kyt_sdk/uic/engine/characters/gbk_table.h"

#include <gtest/gtest.h>
#include <iconv.h>
#include <sys/resource.h>

#include <cstdio>
#include <cstdlib>

#include "derivuz/kyt_sdk/uic/engine/characters/uic_transcoding.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"

namespace kyt_sdk_impl {
namespace {

void tell_what_gbk_gives() {
  char gbk[8] = {};
  size_t length = sizeof(gbk);
  const bool written = UicTranscoding::unicode_to_gbk(u"\u4e2d", 1, gbk, &length) == 0;
  UserText text;
  const bool read = text.read(TextEncoding::kGbk, "\xd6\xd0", 2) && text.units() == u"\u4e2d";
  fprintf(stderr, "written %zu read %d;", written ? length : 0, read);
}

[[noreturn]] void use_gbk_without_descriptors_and_then_with() {
  // The C library reads its list of converters only once. Below, it could not open that file, so it
  // has to read the list here.
  iconv_close(iconv_open("UTF-16LE", "UTF-8"));
  rlimit plenty;
  getrlimit(RLIMIT_NOFILE, &plenty);
  const rlimit none = {0, plenty.rlim_max};
  setrlimit(RLIMIT_NOFILE, &none);
  tell_what_gbk_gives();
  setrlimit(RLIMIT_NOFILE, &plenty);
  tell_what_gbk_gives();
  _Exit(0);
}

TEST(GbkTable, IsMadeAsSoonAsItCanBe) {
  // The statement runs in a new process, in which no other test has made the table yet.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(use_gbk_without_descriptors_and_then_with(), testing::ExitedWithCode(0),
              "written 0 read 0;written 2 read 1;");
}

}  // namespace
}  // namespace kyt_sdk_impl
