#include "derivuz/kyt_sdk/uic/request/text_result.h"

#include <gtest/gtest.h>

#include <memory>

namespace kyt_sdk_impl {
namespace {

TEST(TextResult, OfAnEarlierReplyIsNoFinding) {
  const auto reply = std::make_unique<UicCheckBatchRsp>();
  reply->text_result_cnt_ = 1;
  reply->text_result_list_[0].check_ret_ = 1;
  EXPECT_EQ(text_result(*reply).check_ret_, 1u);
  reply->text_result_cnt_ = 0;
  EXPECT_EQ(text_result(*reply).check_ret_, 0u);
}

}  // namespace
}  // namespace kyt_sdk_impl
