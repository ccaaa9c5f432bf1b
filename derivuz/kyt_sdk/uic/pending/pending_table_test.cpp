#include "derivuz/kyt_sdk/uic/pending/pending_table.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>
#include <vector>

#include "commlib/qollib/text/bounded_copy.h"
#include "testing/hand_moved_clock.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

using std::chrono::milliseconds;

struct Question : PendingEntry {
  std::string words_;
};

AccountRecord player(const std::string& name, uint16_t type = 1) {
  AccountRecord account{};
  QOL_LIB::bounded_strcpy(account.account_id_.account_, name.c_str());
  account.account_id_.account_type_ = type;
  return account;
}

class Pending : public testing::Test {
 protected:
  uint32_t ask(const char* words, int timeout = 500, size_t capacity = 100) {
    return table_.add(ann_, milliseconds(timeout), capacity,
                      [words](Question& question) { question.words_ = words; });
  }

  std::string due_after(int time) {
    clock_.advance(milliseconds(time));
    std::string words;
    while (const auto question = table_.take_due(clock_.uptime())) words += question->words_;
    return words;
  }

  HandMovedClock clock_;
  const AccountRecord ann_ = player("Ann");
  PendingTable<Question> table_;
};

TEST_F(Pending, RequestIsTakenOnceAndByItsPlayerAlone) {
  EXPECT_EQ(ask("a"), 1u);
  EXPECT_EQ(ask("b"), 2u);
  EXPECT_FALSE(table_.take(2, player("Bob").account_id_));
  EXPECT_FALSE(table_.take(2, player("Ann", 2).account_id_));
  EXPECT_FALSE(table_.take(3, ann_.account_id_));
  EXPECT_EQ(table_.take(2, ann_.account_id_)->words_, "b");
  EXPECT_FALSE(table_.take(2, ann_.account_id_));
  EXPECT_EQ(due_after(500), "a");
}

TEST_F(Pending, RequestOfTheLongestAccountIsFoundByItsPackage) {
  const AccountRecord longest = player(std::string(64, 'a'));
  const uint32_t seq = table_.add(longest, milliseconds(500), 1, [](Question&) {});
  EXPECT_FALSE(table_.take(SrcPkgCallback(player(std::string(62, 'a')), seq)));
  EXPECT_TRUE(table_.take(SrcPkgCallback(longest, seq)));
}

TEST_F(Pending, RequestsComeDueByTheirOwnDeadlines) {
  for (const char* words : {"6", "2", "5", "3", "7", "1", "4"}) ask(words, 100 * std::stoi(words));
  EXPECT_EQ(due_after(99), "");
  EXPECT_EQ(due_after(1), "1");
  EXPECT_EQ(table_.take_first()->words_, "2");
  EXPECT_EQ(due_after(600), "34567");
  EXPECT_FALSE(table_.take_first());
}

TEST_F(Pending, RequestThatIsPutBackKeepsItsDeadlineUntilThatHasCome) {
  const uint32_t first = ask("a");
  clock_.advance(milliseconds(100));
  ask("b");
  table_.put_back(table_.take(first, ann_.account_id_));
  clock_.advance(milliseconds(400));
  table_.put_back(table_.take_due(clock_.uptime()));
  EXPECT_EQ(due_after(499), "b");
  EXPECT_EQ(due_after(1), "a");
}

TEST_F(Pending, FullTableRefusesUntilARequestHasGone) {
  EXPECT_EQ(ask("a", 500, 1), 1u);
  EXPECT_EQ(ask("b", 500, 1), 0u);
  table_.clear();
  EXPECT_EQ(ask("c", 500, 1), 2u);
  EXPECT_EQ(due_after(500), "c");
}

TEST_F(Pending, RequestThatCannotBeFilledLeavesNothing) {
  EXPECT_THROW(table_.add(ann_, milliseconds(0), 1, [](Question&) { throw std::bad_alloc(); }),
               std::bad_alloc);
  EXPECT_EQ(table_.size(), 0u);
  EXPECT_FALSE(table_.take_first());
}

TEST_F(Pending, WarmTableAllocatesNothing) {
  const auto ask_and_answer = [this] {
    EXPECT_TRUE(table_.take(ask("too long to lie within a string"), ann_.account_id_));
  };
  ask_and_answer();
  const int before = allocations();
  ask_and_answer();
  EXPECT_EQ(allocations(), before);
}

TEST_F(Pending, RequestsOfManyThreadsAreTakenOnceEach) {
  constexpr size_t kThreads = 4;
  constexpr size_t kEach = 10000;
  std::vector<std::jthread> threads;
  for (size_t t = 0; t < kThreads; ++t) {
    threads.emplace_back([this] {
      for (size_t i = 0; i < kEach; ++i) {
        table_.add(ann_, milliseconds(0), SIZE_MAX,
                   [](Question& question) { question.words_ = std::to_string(question.seq_); });
      }
    });
  }
  std::vector<bool> seen(kThreads * kEach + 1);
  for (size_t taken = 0; taken < kThreads * kEach;) {
    const auto question = table_.take_first();
    if (!question) continue;
    ASSERT_EQ(question->words_, std::to_string(question->seq_));
    ASSERT_FALSE(seen.at(question->seq_));
    seen[question->seq_] = true;
    ++taken;
  }
  EXPECT_EQ(table_.size(), 0u);
}

}  // namespace
}  // namespace kyt_sdk_impl
