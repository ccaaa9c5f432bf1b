/*
 * Checks the counters through KytSdkReporter::instance(), which lives as long as the process, so
 * items pass from one test to the next. The tests keep apart by their ids, or set a value before
 * they read it. taken() turns a report into text for one id. The test that fills the reporter runs
 * in a process of its own, since its items would take the room of the others.
 */
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>

#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

// Ids that nothing else counts.
constexpr KytSdkStatId kTestId{1};
constexpr KytSdkStatId kOtherTestId{2};

// What the next report would say of one id, as "game/sub=value".
std::vector<std::string> taken(KytSdkStatId id) {
  std::vector<std::string> items;
  // This starts the items of all ids again from 0, not just those of the given one.
  for (const StatValue& item : KytSdkReporter::instance().take_values()) {
    if (item.id != static_cast<uint32_t>(id)) continue;
    items.push_back(std::to_string(item.game_id) + "/" + std::to_string(item.sub_id) + "=" +
                    std::to_string(item.value));
  }
  return items;
}

TEST(Reporter, KeepsAnItemForEachKeyAndStartsItAgain) {
  KytSdkReporter& reporter = KytSdkReporter::instance();
  reporter.inc_stat(kTestId, 7, 0, 1);
  reporter.inc_stat(kTestId, 7, KytSdkReporter::kNoSubId, 1);  // the same item
  reporter.inc_stat(kTestId, 5, 9, 3);
  reporter.set_stat(kTestId, 5, 8, 100);
  reporter.inc_stat(kTestId, 5, 8, 1);
  reporter.set_stat(kTestId, 5, 9, 2);
  EXPECT_EQ(reporter.value(kTestId, 5, 9), 2u);
  EXPECT_EQ(reporter.value(kOtherTestId, 5, 9), 0u);

  using Items = std::vector<std::string>;
  EXPECT_EQ(taken(kTestId), (Items{"5/8=101", "5/9=2", "7/4294967294=2"}));
  reporter.inc_stat(kTestId, 5, 9, 1);
  // The items stay with the value 0, as take_values() removes them only when no room is left.
  EXPECT_EQ(taken(kTestId), (Items{"5/8=0", "5/9=1", "7/4294967294=0"}));
}

TEST(Reporter, WorksOutHowManyChecksTimedOut) {
  struct Case {
    uint64_t cached, timed_out, ratio;
  };
  KytSdkReporter& reporter = KytSdkReporter::instance();
  for (const Case& c : {Case{0, 0, 0}, Case{0, 3, 10000}, Case{200, 50, 2500}, Case{200, 0, 0},
                        Case{100, 300, 10000}}) {
    // calc_ratio_stat() works on the library's own game, so that game's id has to be 0 here. In
    // the third case 50 * 10000 / 200 gives 2500.
    reporter.set_stat(KytSdkStatId::kPicturesCached, 0, 0, c.cached);
    reporter.set_stat(KytSdkStatId::kPicturesTimedOut, 0, 0, c.timed_out);
    reporter.calc_ratio_stat();
    EXPECT_EQ(reporter.value(KytSdkStatId::kPictureTimeoutRatio, 0), c.ratio) << c.cached;
  }
}

// A peer that sends random commands can use up all items, and so can a game whose events have
// random names.
TEST(Reporter, ForgetsWhatIsNoLongerCountedWhenItIsFull) {
  in_fresh_process([] {
    KytSdkReporter& reporter = KytSdkReporter::instance();
    uint32_t last = 0;
    while (reporter.inc_stat(kTestId, 1, last + 1, 1) == 0) ++last;
    EXPECT_GT(last, 8000u);
    EXPECT_EQ(reporter.set_stat(kOtherTestId, 1, 1, 7), -1);

    // The test's items all have the value 1 here, so none of them is removed. The second report
    // finds all but the last at 0 and removes them, which makes room.
    reporter.take_values();
    reporter.inc_stat(kTestId, 1, last, 1);
    reporter.take_values();
    EXPECT_EQ(reporter.set_stat(kOtherTestId, 1, 1, 7), 0);
    EXPECT_EQ(taken(kOtherTestId), std::vector<std::string>{"1/1=7"});
    EXPECT_EQ(taken(kTestId), std::vector<std::string>{"1/" + std::to_string(last) + "=0"});
  });
}

TEST(Reporter, LosesNothingThatIsCountedWhileAReportTakesTheValues) {
  constexpr int kThreads = 8;
  constexpr uint32_t kEach = 100000;
  std::atomic<int> running{kThreads};
  std::vector<std::thread> threads;
  for (int i = 0; i < kThreads; ++i) {
    threads.emplace_back([&] {
      for (uint32_t n = 0; n < kEach; ++n) {
        KytSdkReporter::instance().inc_stat(kOtherTestId, 1, n % 50, 1);
      }
      --running;
    });
  }
  uint64_t total = 0;
  for (bool last = false; !last;) {
    // Read before the values are taken: if no thread is counting any more, this report gets the
    // rest. Read afterwards, it could end the loop with counts still untaken.
    last = running == 0;
    for (const StatValue& item : KytSdkReporter::instance().take_values()) {
      if (item.id == static_cast<uint32_t>(kOtherTestId)) total += item.value;
    }
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(total, uint64_t{kThreads} * kEach);
}

}  // namespace
}  // namespace kyt_sdk_impl
