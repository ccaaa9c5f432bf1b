/*
 * Tests the conversion of verdicts into the games' records at the edges: full arrays, texts longer
 * than their members, UTF-16, and texts that are null. Verdicts by topic go through
 * `isolate_result`, the others through `result_info`, and a test sets the one that its overload of
 * fill() reads. The verdict only points to that result, so the result is kept alive in the test
 * until the record has been compared.
 */
#include "derivuz/kyt_sdk/interface/text_check/to_game/records.h"

#include <gtest/gtest.h>

#include <cstring>
#include <memory>
#include <string>

#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl {
namespace {

// Version 4 puts the default result first in the same array as the topics, so its 12 places hold
// the default and eleven topics: topics[10] lands in results[11], and "twelfth" is left out. V5Ex
// keeps the default in a member of its own and has room for all twelve.
TEST(TextCheckRecords, HoldAsManyTopicsAsFit) {
  const auto result = std::make_unique<UicIpIsolateResult>();
  result->account = result->request_id = result->callback_data = "ann";
  result->topic_count = std::size(result->topics);
  strcpy(result->default_result.text, "default");
  strcpy(result->topics[10].text, "eleventh");
  strcpy(result->topics[11].text, "twelfth");
  KytSdkUicCallbackInfo verdict;
  verdict.isolate_result = result.get();

  const auto v4 = std::make_unique<KytSdkUicTextJudgeResultInfoV4>();
  fill(verdict, v4.get());
  EXPECT_EQ(v4->result_cnt, 12u);
  EXPECT_STREQ(v4->results[0].filtered_text, "default");
  EXPECT_STREQ(v4->results[11].filtered_text, "eleventh");

  const auto v5_ex = std::make_unique<KytSdkUicTextJudgeResultInfoV5Ex>();
  fill(verdict, v5_ex.get());
  EXPECT_EQ(v5_ex->topic_cnt, 12u);
  EXPECT_STREQ(v5_ex->default_result.filtered_text, "default");
  EXPECT_STREQ(v5_ex->topics[11].result.filtered_text, "twelfth");
}

TEST(TextCheckRecords, HoldTheWholeTextInUtf16) {
  const auto settings = default_config();
  settings->uic_config_.user_input_code_ = 2;
  set_config(settings);
  // In UTF-16 every second byte of these characters is 0, so a copy that stopped at the first zero
  // byte would end within the first character. The comparison covers all 7 units, including the
  // NUL.
  constexpr char16_t kMasked[] = u"so ***";
  const auto result = std::make_unique<UicIpIsolateResult>();
  result->account = result->request_id = result->callback_data = "";
  memcpy(result->default_result.text, kMasked, sizeof(kMasked));
  const KytSdkUicCallbackInfo verdict = {.isolate_result = result.get()};

  const auto v4 = std::make_unique<KytSdkUicTextJudgeResultInfoV4>();
  const auto v5_ex = std::make_unique<KytSdkUicTextJudgeResultInfoV5Ex>();
  fill(verdict, v4.get());
  fill(verdict, v5_ex.get());
  // The encoding is needed only while fill() runs, so the defaults can return before the results
  // are compared.
  set_config(default_config());
  EXPECT_EQ(memcmp(v4->results[0].filtered_text, kMasked, sizeof(kMasked)), 0);
  EXPECT_EQ(memcmp(v5_ex->default_result.filtered_text, kMasked, sizeof(kMasked)), 0);
}

TEST(TextCheckRecords, KeepLongTextsWithinTheirMembers) {
  const std::string long_text(5000, 'a');
  const auto result = std::make_unique<UicIpIsolateResult>();
  result->account = result->request_id = long_text.c_str();
  // Fills the message to its last byte, without a NUL, so fill() has to stop at the end of the
  // member by itself.
  memset(result->error_msg, 'a', sizeof(result->error_msg));
  // make_unique() has set the record to zero, so the byte left out here ends the text.
  memset(result->default_result.text, 'a', sizeof(result->default_result.text) - 1);
  result->callback_data = long_text.c_str();
  result->callback_data_len = 1025;  // a module may give more than the members hold
  KytSdkUicCallbackInfo verdict;
  verdict.isolate_result = result.get();

  const auto v4 = std::make_unique<KytSdkUicTextJudgeResultInfoV4>();
  fill(verdict, v4.get());
  EXPECT_EQ(v4->account, std::string(63, 'a'));
  EXPECT_EQ(v4->err_msg, std::string(127, 'a'));
  EXPECT_EQ(v4->results[0].filtered_text, std::string(1023, 'a'));
  // Compares a fixed number of bytes, so the test doesn't depend on a NUL after the data.
  EXPECT_EQ(std::string(v4->callback_data, 1024), std::string(1024, 'a'));

  const auto v5_ex = std::make_unique<KytSdkUicTextJudgeResultInfoV5Ex>();
  fill(verdict, v5_ex.get());
  EXPECT_EQ(v5_ex->account, std::string(64, 'a'));
  EXPECT_EQ(v5_ex->default_result.filtered_text, std::string(2047, 'a'));
  EXPECT_EQ(v5_ex->callback_data_len, 1024u);
}

TEST(TextCheckRecords, HoldTheTextsThatWereJudged) {
  const KytSdkUicResultInfo info = {};
  KytSdkUicCallbackInfo verdict;
  verdict.result_info = &info;
  verdict.item_count = 3;
  // Gives ids to items beyond the count of 3 as well. The 0 expected in the fourth place then
  // proves that fill() stops at the count, rather than copying items that happen to be empty.
  for (uint32_t i = 0; i < kMostTexts; ++i) verdict.items[i].scene_id = i + 1;
  KytSdkUicMultiTextJudgeResultInfo record;
  fill(verdict, &record);
  EXPECT_EQ(record.multi_text_cnt, 3u);
  EXPECT_EQ(record.multi_text_array[2].scene_id, 3u);
  EXPECT_EQ(record.multi_text_array[3].scene_id, 0u);
}

TEST(TextCheckRecords, HoldCopiesForTheServerApi) {
  KytSdkUicResultInfo info = {};
  strcpy(info.account.account_, "ann");
  // Longer than any member it is copied to, so the lengths expected below are the sizes of those
  // members less one byte for the NUL: 511, 14999 and 1023.
  const std::string long_text(20000, 'a');
  info.callback_data = long_text.c_str();
  info.callback_data_len = 1024;
  KytSdkUicCallbackInfo verdict;
  verdict.result_info = &info;
  verdict.item_count = 2;
  verdict.items[0] = {1, 2, 3, long_text.c_str(), long_text.c_str()};
  // Null texts must arrive as empty ones, since this record holds arrays and not pointers.
  verdict.items[1] = {4, 0, 100, nullptr, nullptr};
  const auto record = std::make_unique<YufSdkUicJudgeResultInfoBatchMultiText>();
  fill(verdict, record.get());
  EXPECT_STREQ(record->account.account, "ann");
  EXPECT_STREQ(record->result_msg, "success");
  EXPECT_EQ(record->multi_text_cnt, 2u);
  EXPECT_EQ(record->multi_text_array[0].evil_desc, std::string(511, 'a'));
  EXPECT_EQ(record->multi_text_array[0].result_text, std::string(14999, 'a'));
  EXPECT_EQ(record->multi_text_array[1].scene_id, 4u);
  EXPECT_STREQ(record->multi_text_array[1].result_text, "");
  EXPECT_EQ(record->callback_data_len, 1023u);
  EXPECT_EQ(record->callback_data, std::string(1023, 'a'));
}

}  // namespace
}  // namespace kyt_sdk_impl
