/*
 * Checks that readers get complete values while another thread replaces them, and that a replaced
 * value is freed when its last holder lets go. Both tests publish through replace() and read
 * through a Reader.
 */
#include "commlib/qollib/thread/snapshot.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

namespace {

struct Pair {
  int left, right;  // always equal
};

TEST(Snapshot, ReadersSeeWholeValuesWhileTheyAreReplaced) {
  QOL_LIB::Snapshot<Pair> live;
  // The first value must be there before the readers start, because they use what get() returns
  // without a null check.
  live.replace(std::make_shared<Pair>(Pair{0, 0}));
  std::atomic<bool> done{false};
  std::atomic<int> torn{0};

  std::vector<std::thread> readers;
  for (int i = 0; i < 4; ++i) {
    readers.emplace_back([&] {
      QOL_LIB::Snapshot<Pair>::Reader reader(live);
      for (int last = 0; !done;) {
        const auto pair = reader.get();
        // Values are published in rising order, so a smaller number than the last one means that
        // the reader went back.
        if (pair->left != pair->right || pair->left < last) ++torn;
        last = pair->left;
      }
    });
  }
  for (int i = 1; i <= 2000; ++i) live.replace(std::make_shared<Pair>(Pair{i, i}));
  done = true;
  for (auto& reader : readers) reader.join();
  EXPECT_EQ(torn, 0);
}

TEST(Snapshot, FreesAReplacedValueWithItsLastReader) {
  QOL_LIB::Snapshot<Pair> live;
  std::weak_ptr<const Pair> first;
  {
    auto value = std::make_shared<const Pair>(Pair{1, 1});
    first = value;
    live.replace(std::move(value));
  }
  QOL_LIB::Snapshot<Pair>::Reader reader(live);
  auto held = reader.get();
  live.replace(std::make_shared<Pair>(Pair{2, 2}));
  EXPECT_EQ(reader.look()->left, 2);
  EXPECT_EQ(reader.get()->left, 2);
  EXPECT_EQ(held->left, 1);
  held.reset();
  // By now the snapshot and the reader have both moved on to the second value, so `held` was the
  // last owner of the first.
  EXPECT_TRUE(first.expired());
}

}  // namespace
