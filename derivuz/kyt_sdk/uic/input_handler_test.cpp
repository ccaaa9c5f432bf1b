// Which memory a text needs on its way to a verdict, and what happens if there is none.
#include <gtest/gtest.h>

#include <new>

#include "derivuz/kyt_sdk/uic/testing/written_texts.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

using TextsAndMemory = WrittenTexts;

// Sends the text on a new thread, which has yet to make all objects that each thread keeps. The
// allocation with the number `failing` fails. `has_failed` tells whether there were that many.
bool is_taken(UicMsgType type, KytSdkUicInputInfo* text, int failing, bool* has_failed) {
  bool taken = false;
  std::thread([&] {
    UicClientMsg message = {type, text};
    fail_allocation(failing);
    try {
      taken = KytSdkUicPlugin::instance().on_client_msg(&message) == 0;
    } catch (const std::bad_alloc&) {
    }
    *has_failed = allocations() >= failing;  // this thread's allocations
    fail_allocation(0);
  }).join();
  return taken;
}

TEST_F(TextsAndMemory, AreJudgedExactlyWhenTheyWereTaken) {
  const KytSdkUicMultiTextItem item = {1, "too long to lie within a string", "", "", 0, ""};
  for (const UicMsgType type : {UicMsgType::kChat, UicMsgType::kMultiText}) {
    bool has_failed = true;
    for (int failing = 1; has_failed; ++failing) {
      KytSdkUicInputInfo text = input("Ann", item.text);
      text.multi_text_cnt_ = type == UicMsgType::kMultiText;
      text.multi_text_array_ = &item;
      const bool taken = is_taken(type, &text, failing, &has_failed);
      pass(milliseconds(500));
      EXPECT_EQ(verdicts().size(), taken ? 1u : 0u) << "allocation " << failing;
    }
  }
}

TEST_F(TextsAndMemory, WaitOnWhenTheirVerdictCannotBeMade) {
  const std::string longest = "bad" + std::string(14000, '.');
  const KytSdkUicMultiTextItem items[] = {
      {1, "bad", "", "", 0, ""}, {1, "good", "", "", 0, ""}, {1, longest.c_str(), "", "", 0, ""}};
  configure([](UicConfig& config) { config.use_backend_check_ = 0; });
  bool has_failed = true;
  for (int failing = 1; has_failed; ++failing) {
    KytSdkUicInputInfo batch = input("Ann", "");
    batch.multi_text_cnt_ = std::size(items);
    batch.multi_text_array_ = items;
    EXPECT_EQ(send(UicMsgType::kMultiText, &batch), 0);
    const int before = allocations();
    fail_allocation(failing);
    pass(milliseconds(10));
    has_failed = allocations() - before >= failing;
    fail_allocation(0);
    pass(milliseconds(10));
    const Verdicts all = verdicts();
    ASSERT_EQ(all.size(), 1u) << "allocation " << failing;
    EXPECT_TRUE(all[0].starts_with("Ann: 2 *** (100007) 0 good (100) 2 ***...")) << failing;
  }
}

TEST_F(TextsAndMemory, DoNotWaitForABatchThatCannotBeJudged) {
  const KytSdkUicMultiTextItem item = {1, "good", "", "", 0, ""};
  configure([](UicConfig& config) { config.use_backend_check_ = 0; });
  const auto verdicts_on_batch_and_line = [&](int failing) {
    KytSdkUicInputInfo batch = input("Ann", "");
    batch.multi_text_cnt_ = 1;
    batch.multi_text_array_ = &item;
    EXPECT_EQ(send(UicMsgType::kMultiText, &batch), 0);
    EXPECT_EQ(write("Bob", "hello"), 0);
    fail_allocation(failing);
    pass(milliseconds(10));
    fail_allocation(0);
    return verdicts();
  };
  const std::string batch = "Ann: 0 good (100)", line = "Bob: 0 hello (100)";
  // The first line makes the objects that all later lines need.
  EXPECT_EQ(verdicts_on_batch_and_line(0), (Verdicts{batch, line}));
  EXPECT_EQ(verdicts_on_batch_and_line(1), Verdicts{line});
  pass(milliseconds(10));
  EXPECT_EQ(verdicts(), Verdicts{batch});
}

TEST_F(TextsAndMemory, WaitOnWhenTheirReplyCannotBeHandled) {
  answer_texts([](auto& reply) { reply.text_result_list_[0].check_ret_ = 1; });
  const std::string rest(100, 'x');
  for (int failing = 0; failing <= 5; ++failing) {  // at first none fails, so all counters get made
    EXPECT_EQ(write("Ann", std::string(1023, '.') + rest), 0);
    take_reply(failing);
    pass(milliseconds(500));
    EXPECT_EQ(verdicts().size(), 1u) << "allocation " << failing;
  }
}

TEST_F(TextsAndMemory, NeedNoneOnceWarm) {
  // Frees the thousands of entries that a flood may have left: each would have to grow once.
  plugin().stop();
  KytSdkUicInputInfo line =
      input("an account of thirty-two letters", "a line that is not at all bad");
  const auto allocations_for_a_line = [&line](bool answered) {
    const int before = allocations() - allocations_of_the_game();
    EXPECT_EQ(send(UicMsgType::kChat, &line), 0);
    answered ? take_reply() : pass(milliseconds(1));
    return allocations() - allocations_of_the_game() - before;
  };
  configure([](UicConfig& config) { config.backend_check_timeout_ = 1; });
  for (const bool answered : {false, true}) {
    if (answered) answer_texts([](auto&) {});
    // The first line allocates, and now and then a pass or a counter does.
    int least = INT32_MAX;
    for (int i = 0; i < 10; ++i) least = std::min(least, allocations_for_a_line(answered));
    EXPECT_EQ(least, 0) << (answered ? "answered" : "timed out");
    EXPECT_EQ(verdicts().size(), 10u);
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
