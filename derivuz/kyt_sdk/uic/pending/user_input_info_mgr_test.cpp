// What happens when more texts come than the backend answers.
#include "derivuz/kyt_sdk/uic/pending/user_input_info_mgr.h"

#include <gtest/gtest.h>

#include <future>

#include "derivuz/kyt_sdk/uic/testing/written_texts.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

using Mgr = UicUserInputInfoMgr;

class ManyTexts : public WrittenTexts {
 protected:
  ManyTexts() {
    // With 1, the texts wait for an answer of the backend, but it isn't asked.
    configure([](UicConfig& config) { config.use_backend_check_ = 1; });
  }

  // Writes many texts, each by another player: "0", "1" and so on. Returns how many were taken.
  static size_t write_many(size_t count) {
    KytSdkUicInputInfo text = input("", "x");
    size_t taken = 0;
    for (size_t i = 0; i < count; ++i) {
      strcpy(text.account_, std::to_string(i).c_str());
      taken += send(UicMsgType::kChat, &text) == 0;
    }
    return taken;
  }

  static KytSdkUicInputInfo longest_batch() {
    static const std::string longest(14999, 'x');
    static const std::vector<KytSdkUicMultiTextItem> texts(10, {1, longest.c_str(), "", "", 0, ""});
    KytSdkUicInputInfo batch = input("Ann", "");
    batch.multi_text_cnt_ = 10;
    batch.multi_text_array_ = texts.data();
    return batch;
  }
  static int32_t write_longest_batch() { return send(UicMsgType::kMultiText, longest_batch()); }
};

TEST_F(ManyTexts, MakeRoomByAnsweringTheOldestEarly) {
  EXPECT_EQ(write_many(2999), 2999u);
  EXPECT_EQ(send(UicMsgType::kCategory, input("Ann", "x")), 0);
  EXPECT_EQ(send(UicMsgType::kCategory, input("Ann", "x")), -3)
      << "categorised texts have a limit of their own";
  EXPECT_EQ(write_many(7000), 7000u);
  EXPECT_EQ(verdicts(), Verdicts{}) << "the game expects none in the middle of its own call";

  pass(milliseconds(1));
  const Verdicts early = verdicts();
  const size_t room_made = default_config()->uic_config_.force_expire_user_input_num_;
  EXPECT_EQ(early.size(), 10000 - Mgr::kFull + room_made);
  EXPECT_EQ(early.front(), "0: 0 x (100)") << "the text that has waited longest";
  pass(milliseconds(499));
  EXPECT_EQ(verdicts().size(), Mgr::kFull - room_made);
}

TEST_F(ManyTexts, MakeRoomForBatchesToo) {
  for (int i = 0; i < 60; ++i) EXPECT_EQ(write_longest_batch(), 0);
  pass(milliseconds(1));
  const size_t early = verdicts().size();
  EXPECT_GT(early, 0u);
  pass(milliseconds(499));
  EXPECT_EQ(early + verdicts().size(), 60u);
}

TEST_F(ManyTexts, AreRefusedOnlyWhenNobodyDrives) {
  const auto not_stored = [] {
    return KytSdkReporter::instance().value(KytSdkStatId::kBatchTextsNotStored, kGame, 2);
  };
  const uint64_t before = not_stored();
  size_t taken = 0;
  while (taken < 1000 && write_longest_batch() == 0) ++taken;
  EXPECT_NEAR(taken, Mgr::kMostBytes / 150'000, 1);
  EXPECT_EQ(not_stored(), before + 1);
  EXPECT_EQ(write("Ann", "x"), -3);
  EXPECT_EQ(plugin().stop(), 0);
  EXPECT_EQ(write("Ann", "x"), 0) << "there is room again";
}

// Each of these threads finds room for its texts before the others have stored theirs. So together
// they go beyond the limit.
TEST_F(ManyTexts, AreStillRefusedIfNobodyHasDrivenForAMinute) {
  HandMovedClock clock;
  const auto pending = std::make_unique<Mgr>();
  const auto is_taken = [&pending] {
    KytSdkUicInputInfo batch = longest_batch();
    uint32_t seq = 0;
    return pending->add_user_input(&batch, UicCallbackType::kMultiText, milliseconds(500), &seq) ==
           0;
  };
  {
    std::vector<std::jthread> writers;
    for (int i = 0; i < 16; ++i) {
      writers.emplace_back([&is_taken] {
        while (is_taken()) continue;
      });
    }
  }
  clock.advance(std::chrono::minutes(2));
  EXPECT_FALSE(is_taken());
  pending->release();
  EXPECT_TRUE(is_taken());
}

TEST_F(ManyTexts, HoldBackThreadsThatOutrunTheDriver) {
  constexpr size_t kHeldFrom = Mgr::kBrakeBytes / Mgr::kPlace;
  pass(milliseconds(1));
  EXPECT_EQ(write_many(kHeldFrom + 1), kHeldFrom + 1) << "the driver can't wait for itself";
  auto other = std::async(std::launch::async, [] { return write("Bob", "x"); });
  EXPECT_EQ(other.wait_for(milliseconds(20)), std::future_status::timeout);
  pass(milliseconds(1));
  EXPECT_EQ(other.get(), 0);
}

TEST_F(ManyTexts, HoldNobodyBackForADriverThatIsStuck) {
  // If each of the last thousand texts were held for a second, this would take too long.
  constexpr size_t kMany = Mgr::kBrakeBytes / Mgr::kPlace + 1000;
  pass(milliseconds(1));
  EXPECT_EQ(std::async(std::launch::async, write_many, kMany).get(), kMany);
}

TEST(InputCounters, StartAgainTogether) {
  InputCounters counters;
  counters.add_input_num_ = UINT32_MAX - 2;
  counters.count(&InputCounters::timeout_nodes_num_);
  counters.count(&InputCounters::add_input_num_);
  EXPECT_EQ(counters.timeout_nodes_num_, 1u);
  counters.count(&InputCounters::add_input_num_);
  EXPECT_EQ(counters.add_input_num_, 0u);
  EXPECT_EQ(counters.timeout_nodes_num_, 0u);
}

TEST(InputCounters, ShowInTheLogNowAndThen) {
  const auto pending = std::make_unique<Mgr>();
  KytSdkUicInputInfo text;
  uint32_t seq = 0;
  pending->add_user_input(&text, UicCallbackType::kText, milliseconds(500), &seq);
  EXPECT_TRUE(pending->take({account_of(text), seq}));
  EXPECT_FALSE(pending->take({account_of(text), seq + 1}));
  const LogLines log(QOL_LIB::kLogDebug);
  while (seq < 8000) seq = pending->add_without_waiting(&text);
  EXPECT_EQ(std::ranges::count(log.lines(),
                               "2 add_input_num_ = 8000, recv_input_total_num_ = 2, "
                               "recv_input_valid_num_ = 1, timeout_nodes_num_ = 0"),
            1);
}

}  // namespace
}  // namespace kyt_sdk_impl
