/*
 * Checks shm_hashtable_expire with a table of 53 nodes, both through its operations and by reading
 * or damaging the 64-bit numbers in its block. The time-out object writes down each user it is
 * offered and asks a replaceable function for the answer, so a test sees the order of the calls
 * and decides what is removed. That record and that function are globals, because the table makes
 * a new time-out object for each call. The last test compares a long random run with a plain list.
 */
#include "commlib/qollib/memory/shm_hashtable_expire.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <list>
#include <random>
#include <vector>

namespace QOL_LIB {
namespace {

struct User {
  uint32_t uin;
  int32_t status;
};
struct UserUin {
  uint32_t operator()(const User& user) const { return user.uin; }
};

// The users that the time-out object was called for, and how it answers.
std::vector<uint32_t> offered;
std::function<bool(const User&)> removes;
struct Offer {
  bool operator()(User& user) const {
    offered.push_back(user.uin);
    return removes(user);
  }
};

using Users = shm_hashtable_expire<User, uint32_t, smem_hash<uint32_t>, UserUin,
                                   std::equal_to<uint32_t>, Offer>;
using Uins = std::vector<uint32_t>;

class ExpiringTable : public testing::Test {
 protected:
  ExpiringTable() {
    // These two outlive a test. An old `removes` could also hold a reference to the fixture of an
    // earlier test, which is gone.
    offered.clear();
    removes = [](const User&) { return true; };
  }

  // Each uin is its entry's stamp, too: insert({10, 20}) leaves entries that are due at 10 and 20.
  void insert(std::initializer_list<uint32_t> uins) {
    for (const uint32_t uin : uins) users->insert({uin, 0}, uin);
  }
  Uins present() {
    Uins uins;
    for (const User& user : *users) uins.push_back(user.uin);
    std::sort(uins.begin(), uins.end());
    return uins;
  }

  // The numbers in the block.
  static constexpr uint64_t kNodes = 53;
  int64_t& bucket(uint64_t i) { return reinterpret_cast<int64_t&>(block[5 + i]); }
  int64_t& chain(uint64_t i) { return reinterpret_cast<int64_t&>(block[5 + kNodes + i]); }
  // Each node has a pair of links, and behind the nodes stand two more pairs, one for each list.
  // So the stamps begin at 5 + 2 * 53 + 2 * 55 = 221, which is 9 + 4 * 53.
  int64_t& next(uint64_t i) { return reinterpret_cast<int64_t&>(block[5 + 2 * kNodes + 2 * i]); }
  uint64_t& stamp(uint64_t i) { return block[9 + 4 * kNodes + i]; }

  std::vector<uint64_t> block = std::vector<uint64_t>(Users::alloc_size(kNodes) / 8);
  std::unique_ptr<Users> users = Users::initialize(kNodes, block.data());
};

TEST_F(ExpiringTable, KeepsTheFirstEntryOfAKey) {
  const auto [entry, inserted] = users->insert({7, 1}, 10);
  EXPECT_TRUE(inserted);
  const auto [present, again] = users->insert({7, 2}, 20);
  EXPECT_FALSE(again);
  EXPECT_EQ(present, entry);
  EXPECT_EQ(present->status, 1);
  EXPECT_EQ(stamp(0), 10u);
  EXPECT_EQ(users->find(7), entry);
  EXPECT_EQ(users->find(8), users->end());
}

TEST_F(ExpiringTable, RefusesWhatHasNoRoom) {
  for (uint32_t uin = 0; uin < kNodes; ++uin) {
    EXPECT_EQ(users->insert({uin, 0}, 0).first.node(), uin);
  }
  EXPECT_EQ(users->insert({1000, 0}, 0), std::pair(users->end(), false));
  EXPECT_EQ(users->used_count(), kNodes);
  EXPECT_TRUE(users->erase(30));
  EXPECT_EQ(users->insert({1000, 0}, 0).first.node(), 30);
}

TEST_F(ExpiringTable, ErasesByKeyAndByPlace) {
  insert({1, 54, 107});  // one bucket
  const auto middle = users->find(54);
  EXPECT_TRUE(users->erase(middle));
  EXPECT_EQ(stamp(1), 0u);
  EXPECT_EQ(chain(1), -1);
  // The value's bytes still stand in node 1, so its bucket is found, but no link there leads to
  // node 1 any more.
  EXPECT_FALSE(users->erase(middle));
  EXPECT_FALSE(users->erase(users->end()));
  EXPECT_FALSE(users->erase(54));
  EXPECT_TRUE(users->erase(1));
  EXPECT_EQ(present(), Uins{107});
}

TEST_F(ExpiringTable, OffersWhatIsDueTheOldestFirst) {
  insert({10, 20, 30, 40});
  // The order is now 20, 30, 40, 10, so expire(30) stops at 40.
  users->touch(10, 40);
  EXPECT_EQ(users->expire(19), 0u);
  EXPECT_EQ(users->expire(30), 2u);
  EXPECT_EQ(offered, (Uins{20, 30}));
  EXPECT_EQ(present(), (Uins{10, 40}));
  EXPECT_FALSE(users->touch(20, 50));
}

TEST_F(ExpiringTable, OffersAKeptEntryOnce) {
  removes = [](const User& user) { return user.uin == 20; };
  insert({10, 20, 30});
  // Entry 10 is kept and gets stamp 30, which is still due at 100. The loop ends because expire()
  // offers no more entries than there were at its start, here three.
  EXPECT_EQ(users->expire(100), 1u);
  EXPECT_EQ(offered, (Uins{10, 20, 30}));
  EXPECT_EQ(stamp(0), 30u);  // as young as the newest
  EXPECT_EQ(present(), (Uins{10, 30}));
}

TEST_F(ExpiringTable, ExpireEndsWhateverTheTimeOutObjectRemoves) {
  // The first call erases the very entry that is offered, and still answers false. expire() then
  // finds no key 10 to touch and goes on with 20.
  removes = [&](const User&) { return users->erase(10), false; };
  insert({10, 20, 30});
  users->expire(100);
  EXPECT_EQ(offered, (Uins{10, 20, 30}));
  EXPECT_EQ(present(), (Uins{20, 30}));
}

TEST_F(ExpiringTable, TheTimeOutObjectMayRemoveTheEntryItself) {
  // Answers true for an entry that is already gone. remove_oldest() finds nothing to erase, but
  // accepts this because the node is no longer the oldest one.
  removes = [&](const User& user) { return users->erase(user.uin); };
  insert({10, 20, 30});
  users->expire(20);
  EXPECT_EQ(offered, (Uins{10, 20}));
  EXPECT_EQ(present(), Uins{30});
  EXPECT_FALSE(users->damaged());
}

TEST_F(ExpiringTable, MakesRoomByForce) {
  removes = [](const User&) { return false; };  // force_expire() ignores the answer
  insert({10, 20, 30});
  // With a count of 0 there is no last stamp, so `then_expire` has no effect.
  EXPECT_EQ(users->force_expire(0, true), 0u);
  EXPECT_EQ(users->force_expire(2, false), 2u);
  EXPECT_EQ(offered, (Uins{10, 20}));
  EXPECT_EQ(users->force_expire(5, false), 1u);

  removes = [](const User&) { return true; };
  for (const uint32_t uin : {1, 2, 3, 4}) users->insert({uin, 0}, uin < 4 ? 100 : 200);
  EXPECT_EQ(users->force_expire(1, true), 3u);  // two more are as old as the first
  EXPECT_EQ(present(), Uins{4});
}

TEST_F(ExpiringTable, ASecondUserFindsWhatTheFirstLeft) {
  insert({10, 20});
  users.reset();
  // Room for 54 entries takes the next larger node count, 97, which doesn't match the header.
  EXPECT_EQ(Users::initialize(54, block.data(), true), nullptr);
  users = Users::initialize(kNodes, block.data(), true);
  ASSERT_NE(users, nullptr);
  EXPECT_EQ(present(), (Uins{10, 20}));
  EXPECT_EQ(users->expire(10), 1u);
  users->clear();
  EXPECT_EQ(users->free_count(), kNodes);
  EXPECT_EQ(present(), Uins{});
}

TEST_F(ExpiringTable, GivesUpOnLinksThatLeadNowhere) {
  const struct {
    const char* what;
    std::function<void()> damage;
  } kCases[] = {
      {"a chain that loops", [&] { chain(0) = 0; }},
      {"a longer loop", [&] { chain(0) = 1; }},
      {"a chain that leaves the table", [&] { chain(0) = 1 << 30; }},
      {"a bucket that leaves the table", [&] { bucket(1) = -2; }},
      {"a list that leaves the table", [&] { next(0) = 1 << 30; }},
  };
  for (const auto& row : kCases) {
    SCOPED_TRACE(row.what);
    users = Users::initialize(kNodes, block.data());
    insert({1, 54});
    row.damage();
    // Bucket 1 leads to node 1 and from there to node 0. Key 107 belongs to the same bucket, so
    // this search meets the first four kinds of damage. The fifth is in the list, which only the
    // calls below use.
    EXPECT_EQ(users->find(107), users->end());
    users->touch(1, 100);
    users->expire(1000);
    users->force_expire(1000, true);
    EXPECT_TRUE(users->damaged());
  }
}

TEST_F(ExpiringTable, NoticesAListWhoseEndIsOutsideTheTable) {
  insert({1});
  (&next(kNodes))[1] = 1 << 30;  // the oldest entry
  EXPECT_EQ(users->expire(100), 0u);
  EXPECT_TRUE(users->damaged());

  // The damaged mark is kept in the table object, not in the block, so the new object begins
  // without it.
  users = Users::initialize(kNodes, block.data());
  next(kNodes + 1) = 1 << 30;  // the first free node
  EXPECT_EQ(users->insert({1, 0}, 0), std::pair(users->end(), false));
  EXPECT_TRUE(users->damaged());
}

TEST_F(ExpiringTable, AWalkOverAllEntriesEndsWhenLinksLeadInACircle) {
  const struct {
    const char* what;
    uint64_t from;
    int64_t to;
  } kCases[] = {
      {"an entry that leads to itself", 0, 0},
      {"two entries that lead to each other", 0, 1},
      {"a bucket that leads back to the one before", 2, 0},
  };
  for (const auto& row : kCases) {
    SCOPED_TRACE(row.what);
    users = Users::initialize(kNodes, block.data());
    insert({1, 54, 2});  // nodes 0 to 2: one bucket leads to 1 and from there to 0, the next to 2
    // In the third case the circle spans two buckets: after node 0 the walk goes on to bucket 2,
    // whose node 2 now leads back to node 0. Only the count of steps ends it.
    chain(row.from) = row.to;
    uint64_t entries = 0;
    for (auto entry = users->begin(); entry != users->end() && entries <= kNodes; ++entry) {
      ++entries;
    }
    EXPECT_LE(entries, kNodes);
    EXPECT_TRUE(users->damaged());
  }
}

// Another process that shares the block looks for the value in this bucket.
TEST_F(ExpiringTable, PutsAValueInTheBucketOfItsHash) {
  // 0 and 53 share bucket 0. A new entry becomes the head of its bucket, so each check sees its
  // own node.
  for (const uint32_t uin : {0u, 52u, 53u, 1000000007u, 4294967291u, ~0u}) {
    const auto entry = users->insert({uin, 0}, 0).first;
    EXPECT_EQ(bucket(uin % kNodes), entry.node()) << uin;
  }
}

// Does random operations with the table and with a plain list, which has the oldest entry in front.
TEST_F(ExpiringTable, DoesWhatAPlainListDoes) {
  std::list<uint32_t> expected;
  std::mt19937 random(1);
  for (uint64_t now = 1; now < 20000; ++now) {
    const uint32_t uin = random() % 100;
    const auto found = std::find(expected.begin(), expected.end(), uin);
    const bool is_there = found != expected.end();
    switch (random() % 4) {
      case 0:
      case 1: {
        const bool inserted = users->insert({uin, 0}, now).second;
        ASSERT_EQ(inserted, !is_there && expected.size() < kNodes);
        if (inserted) expected.push_back(uin);
        break;
      }
      case 2:
        ASSERT_EQ(users->touch(uin, now), is_there);
        if (is_there) expected.splice(expected.end(), expected, found);
        break;
      case 3:
        ASSERT_EQ(users->erase(uin), is_there);
        if (is_there) expected.erase(found);
        break;
    }
    ASSERT_EQ(users->used_count(), expected.size());
  }
  // Every stamp is below 20000, so all entries are due. `offered` then shows their order, which
  // the checks in the loop don't compare.
  users->expire(20000);
  EXPECT_EQ(offered, Uins(expected.begin(), expected.end()));
}

}  // namespace
}  // namespace QOL_LIB
