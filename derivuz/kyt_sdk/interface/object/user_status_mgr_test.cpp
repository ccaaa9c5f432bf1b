#include "derivuz/kyt_sdk/interface/object/user_status_mgr.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "testing/hand_moved_clock.h"

namespace kyt_sdk_impl {
namespace {

using namespace std::chrono_literals;

class UserStatus : public testing::Test {
 protected:
  HandMovedClock clock_;
  const std::unique_ptr<AntibotUserStatusMgr> users_ = AntibotUserStatusMgr::make();
};

TEST_F(UserStatus, KeepsAPlayersKeyAndTheNewestId) {
  const int32_t key = users_->add(1000, 77);
  EXPECT_EQ(users_->user_id_of(1000), 77u);
  EXPECT_EQ(users_->add(1000, 78), key);
  EXPECT_EQ(users_->user_id_of(1000), 78u);
  EXPECT_EQ(users_->add(1000, AntibotUserStatusMgr::kNoUserId), key);
  EXPECT_EQ(users_->user_id_of(1000), 1000u);
}

TEST_F(UserStatus, HasAKeyForEachOf101051Players) {
  constexpr int32_t kMost = 101051;
  std::vector<int32_t> keys;
  for (uint32_t uin = 0; uin < kMost; ++uin) keys.push_back(users_->add(uin, 7));
  EXPECT_EQ(users_->add(kMost, 7), -1);
  EXPECT_EQ(users_->add(5, 8), keys[5]);
  users_->remove(5);
  EXPECT_EQ(users_->add(kMost, 7), keys[5]);

  std::ranges::sort(keys);
  EXPECT_EQ(keys.front(), 1);
  EXPECT_EQ(keys.back(), kMost);
  EXPECT_EQ(std::ranges::adjacent_find(keys), keys.end());
}

TEST_F(UserStatus, ForgetsWhoWasSilentForMoreThanADay) {
  for (const uint32_t uin : {1, 2, 3}) users_->add(uin, 77);
  clock_.set_wall(2000000000s);  // the wall clock doesn't count
  clock_.advance(24h);
  users_->expire();
  EXPECT_EQ(users_->size(), 3u);

  users_->touch(1);
  users_->add(2, 77);
  clock_.advance(1s);
  users_->expire();
  users_->touch(3);
  EXPECT_EQ(users_->size(), 2u);
  EXPECT_EQ(users_->user_id_of(3), 3u);
}

}  // namespace
}  // namespace kyt_sdk_impl
