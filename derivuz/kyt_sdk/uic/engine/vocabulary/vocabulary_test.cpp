/*
 * Checks that bad lines are skipped and logged within limits, and that an interruption ends the
 * loading.
 */
#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>
#include <string>

#include "commlib/qollib/os/thread/interruption.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

TEST(Vocabulary, SkipsALineThatItCannotUse) {
  struct Case {
    const char* behaviour;
    std::string line;
    const char* logged;
  };
  // "odd" and half a character are 5 bytes, of which 3 units were read before the failure. 512
  // letters are one more than a word may have.
  const Case kCases[] = {
      {"too few fields", "12 odd", "format error in line 2"},
      {"half a character", "12 odd\xe4\xb8 1", "word_utf8_len|5, word_unicode_len|3"},
      {"no word before the bar", "12 |odd 1", "word_utf8_len|0"},
      {"a word that is too long", "12 " + std::string(512, 'o') + " 1", "word_utf8_len|512"},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    const LogLines log;
    // The bad line stands between two good ones: finding "worse" shows that reading goes on behind
    // it.
    const Vocabulary vocabulary("12 bad 1\n" + c.line + "\n12 worse 1");
    EXPECT_EQ(vocabulary.size(), 2u);
    EXPECT_TRUE(vocabulary.has_words(u"worse"));
    EXPECT_NE(log.text().find(c.logged), std::string::npos) << log.text();
  }
}

TEST(Vocabulary, InAnotherEncodingDoesNotFloodTheLog) {
  std::string gbk;
  // 0xBB can't begin a character in UTF-8, so each of these lines is bad.
  for (int i = 0; i < 5000; ++i) gbk += "12 \xbb\xb5 1\n";
  const LogLines log;
  EXPECT_EQ(Vocabulary(gbk).size(), 0u);
  // 100 lines are logged one by one, and one more gives the total.
  ASSERT_EQ(log.lines().size(), 101u);
  EXPECT_TRUE(log.lines().back().ends_with("5000 lines in all can't be used"));
}

TEST(Vocabulary, IsGivenUpWhenItsThreadIsInterrupted) {
  const std::atomic<bool> stopping{true};
  const QOL_OS::InterruptibleScope scope(stopping);
  // A single line is enough, because read_lines() asks for an interruption before it parses each
  // line. The sort wouldn't notice: one line needs no comparison.
  EXPECT_THROW(Vocabulary("12 bad 1"), std::runtime_error);
}

}  // namespace
}  // namespace kyt_sdk_impl
