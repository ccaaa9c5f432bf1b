#include <gtest/gtest.h>

#include <cstring>

#include "commlib/comm/protocol/account.ksb.h"

namespace {

TEST(AccountRecord, PrintsForTheLog) {
  AccountRecord account;
  account.construct();
  std::strcpy(account.account_id_.account_, "u1");
  account.account_id_.account_type_ = 1;
  account.plat_id_ = 2;
  account.role_id_ = 6;
  char text[1024];
  EXPECT_STREQ(account.to_string(text, sizeof text),
               "[account_id_]\n"
               "    [account_]: u1\n"
               "    [account_type_]: 1\n"
               "[plat_id_]: 2\n"
               "[game_id_]: 0\n"
               "[world_id_]: 0\n"
               "[channel_id_]: 0\n"
               "[role_id_]: 6\n"
               "[reserve_buf_][0 : 10]: 0x00 0x00 0x00 0x00 0x00 0x00 0x00 0x00 0x00 0x00 0x00\n");
}

// Frames reserve room for the account behind their data by these figures.
TEST(AccountRecord, TakesFrom40To104Bytes) {
  AccountRecord account;
  account.construct();
  uint8_t bytes[104];
  size_t used = 0;
  EXPECT_EQ(account.pack_to_buffer(bytes, sizeof bytes, &used), 0);
  EXPECT_EQ(used, 40u);
  std::memset(account.account_id_.account_, 'x', sizeof account.account_id_.account_);
  EXPECT_EQ(account.pack_to_buffer(bytes, sizeof bytes, &used), 0);
  EXPECT_EQ(used, 104u);
}

}  // namespace
