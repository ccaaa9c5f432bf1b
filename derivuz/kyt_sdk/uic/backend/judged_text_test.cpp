// Texts that are too long for a request: the backend judges the beginning, the library the rest.
#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/uic/testing/written_texts.h"

namespace kyt_sdk_impl {
namespace {

class LongText : public WrittenTexts {
 protected:
  // Returns the verdict, with one dot in place of each row of dots.
  static std::string verdict_on(const std::string& text, uint32_t door_level) {
    KytSdkUicInputInfo line = input("Ann", text);
    line.door_level_ = door_level;
    EXPECT_EQ(send(UicMsgType::kChat, &line), 0);
    take_reply();
    std::string verdict = verdicts().at(0);
    const auto dots = [](char left, char right) { return left == '.' && right == '.'; };
    verdict.erase(std::unique(verdict.begin(), verdict.end(), dots), verdict.end());
    return verdict;
  }

  static void backend_makes_it(const char* masked) {
    answer_texts([masked](auto& reply) {
      UicTextResult& found = reply.text_result_list_[0];
      found.evil_type_ = masked ? 7 : 100;
      if (!masked) return;
      found.check_ret_ = 1;
      strcpy(found.result_text_, masked);
    });
  }

  static std::string dots(size_t count) { return std::string(count, '.'); }
};

TEST_F(LongText, HidesNothingBehindWhatTheBackendGets) {
  struct Case {
    const char* behaviour;
    std::string text;
    uint32_t door_level;
    const char* masked_by_backend;
    const char* verdict;
  };
  // clang-format off
  const Case kCases[] = {
      {"a clean rest",              dots(1023) + "good",     1, nullptr, "Ann: 0 .good (100)"},
      {"a dirty rest",              dots(1023) + "bad",      1, nullptr, "Ann: 2 .*** (100007)"},
      {"a word across the cut",     dots(1022) + "bad",      1, nullptr, "Ann: 2 .*** (100007)"},
      {"at the text's own level",   dots(1023) + "mild",     3, nullptr, "Ann: 2 .**** (100007)"},
      {"and not below it",          dots(1023) + "mild",     4, nullptr, "Ann: 0 .mild (100)"},
      {"behind a dirty beginning",  dots(1023) + "good bad", 1, "xxx.",  "Ann: 2 xxx.good *** (7)"},
      {"worse than the beginning",  dots(1023) + "evil",     1, "xxx.",  "Ann: 1 xxx.**** (7)"},
      {"a character across the cut", dots(1022) + "\u4e2d",  1, "xxx.",  "Ann: 2 xxx.\u4e2d (7)"},
      {"all of it was sent",        dots(1020) + "bad",      1, nullptr, "Ann: 0 .bad (100)"},
  };
  // clang-format on
  for (const Case& c : kCases) {
    backend_makes_it(c.masked_by_backend);
    EXPECT_EQ(verdict_on(c.text, c.door_level), c.verdict) << c.behaviour;
  }
}

// The level of "mild" is 3. The rest is judged by the text's own door level, which is 1. Then all
// of the text is checked once more, by the door level of the settings, which is 10.
TEST_F(LongText, StaysDirtyWhenTheSettingsAreMilderThanItsOwnLevel) {
  configure([](UicConfig& config) { config.if_need_check_local_sense_word_ = 1; });
  backend_makes_it(nullptr);
  EXPECT_EQ(verdict_on(dots(1023) + "mild", 1), "Ann: 2 .**** (100007)");
}

TEST_F(LongText, HasADirtyRestWhenThereAreNoWordsToJudgeItBy) {
  use_vocabulary("");
  backend_makes_it(nullptr);
  EXPECT_EQ(verdict_on(dots(1023) + "good", 1), "Ann: 2 .**** (100007) error 2");
  use_vocabulary(kVocabulary);
}

}  // namespace
}  // namespace kyt_sdk_impl
