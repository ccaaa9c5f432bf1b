#include "include/kyt_sdk/sensitive_operations.h"

#include "derivuz/kyt_sdk/interface/features/testing/feature_road.h"

namespace kyt_sdk_impl {
namespace {

constexpr YufSdkSensitiveInitInfo kGameCallbacks = {
    [](const YufSdkLimitInfo* n) {
      return hear(n->account.account_, "limit", n->seq, n->result, n->url, n->title_len, n->title,
                  n->tip_len, n->tip);
    },
    [](const YufSdkSensitiveVerifyResult* n) {
      return hear(n->account.account_, "result", n->seq, n->result, n->title_len, n->title,
                  n->tip_len, n->tip);
    },
    [](const YufSdkManageUrl* n) {
      return hear(n->account.account_, "page", n->seq, n->result, n->url);
    },
};

// Copies the text into the array without a NUL, and returns its length.
template <class Byte, size_t size>
uint16_t put(const std::string& text, Byte (&field)[size]) {
  return static_cast<uint16_t>(text.copy(reinterpret_cast<char*>(field), size));
}

FEATURE_TEST(SensitiveOperations, TheGetterSucceedsOnce) {
  YufSdkSensitiveInitInfo two_of_three = kGameCallbacks;
  two_of_three.set_manage_url_ = nullptr;
  EXPECT_FALSE(yuf_sdk_get_sensitive_interf(nullptr));
  EXPECT_FALSE(yuf_sdk_get_sensitive_interf(&two_of_three));
  KytSdkFramework::set_init_succ(false);
  EXPECT_FALSE(yuf_sdk_get_sensitive_interf(&kGameCallbacks));
  KytSdkFramework::set_init_succ(true);
  EXPECT_TRUE(kyt_sdk_get_sensitive_interf(&kGameCallbacks));
  EXPECT_FALSE(yuf_sdk_get_sensitive_interf(&kGameCallbacks));
}

FEATURE_TEST(SensitiveOperations, RequestsReachTheBackend) {
  const YufSdkSensitiveInterf& table = *yuf_sdk_get_sensitive_interf(&kGameCallbacks);
  YufSdkLimitQuery query = {kAnn, 1, 2, {}, {}, 3};
  put(std::string(65, 't'), query.verify_title);
  put(std::string(256, 's'), query.action_scene);
  ASSERT_EQ(table.query_limit(&query), 0);
  WireMessage message = sent();
  EXPECT_EQ(way_of(message), "300040 to 5610 through 20040");
  const auto methods = unpacked_record<VerifyMethodReq>(message.body);
  hear(methods.account_info_.account_id_.account_, methods.seq_, methods.op_type_id_,
       methods.interface_type_, methods.op_title_, methods.op_scene_);
  const std::string title(64, 't'), scene(255, 's');
  EXPECT_EQ(heard(), Texts{"Ann 1 2 3 " + title + " " + scene});
  EXPECT_EQ(bill(1101), "req limit info|" + title + "|" + scene + "|0|1|2|0|3|64|255");

  const YufSdkManageUrlRequest request = {kAnn, 4, 5};
  ASSERT_EQ(table.get_manage_url(&request), 0);
  message = sent();
  EXPECT_EQ(way_of(message), "300025 to 5610 through 20040");
  const auto page = unpacked_record<ManageUrlReq>(message.body);
  hear(page.account_info_.account_id_.account_, page.seq_, page.type_);
  EXPECT_EQ(heard(), Texts{"Ann 4 5"});

  EXPECT_EQ(table.query_limit(nullptr), 1);
  EXPECT_EQ(table.get_manage_url(nullptr), 1);
  break_link();
  EXPECT_EQ(table.query_limit(&query), 2);
  EXPECT_EQ(table.get_manage_url(&request), 2);
  EXPECT_EQ(bill(1104), "req manage url|-1|4|5");
}

FEATURE_TEST(SensitiveOperations, TextsOfALimitAreReadByTheirLengths) {
  ASSERT_TRUE(yuf_sdk_get_sensitive_interf(&kGameCallbacks));
  VerifyMethodRsp reply{};
  reply.seq_ = 1;
  reply.option_count_ = 4;
  reply.verify_options_[0].error_code_ = -2;
  for (VerifyOption& option : reply.verify_options_)
    option.url_len_ = put(std::string(2048, 'u'), option.url_);
  reply.title_len_ = put(std::string(1024, 't'), reply.title_);
  reply.tip_len_ = put("a tip", reply.tip_);
  EXPECT_EQ(receive(commands::kVerifyMethodsReply, packed_record(reply), kAnn), 0);
  EXPECT_EQ(heard(), Texts{"Ann limit 1 -2 " + std::string(2047, 'u') + " 1023 " +
                           std::string(1023, 't') + " 5 a tip"});

  reply.option_count_ = 0;
  reply.no_option_reason_ = 7;
  reply.interface_type_ = 8;
  reply.title_len_ = 2;
  game_answer = 9;
  EXPECT_EQ(receive(commands::kVerifyMethodsReply, packed_record(reply), kAnn), 0)
      << "whatever the game answers";
  EXPECT_EQ(heard(), Texts{"Ann limit 1 0  2 tt 5 a tip"}) << "and no text of the reply before";
  EXPECT_EQ(bill(1102), "rsp limit info|tt|a tip|9|1|0|0|7|8|2|5");
}

FEATURE_TEST(SensitiveOperations, ResultsAndPagesReachTheGame) {
  ASSERT_TRUE(yuf_sdk_get_sensitive_interf(&kGameCallbacks));
  // The length of the title counts its NUL, and that of the tip doesn't.
  VerifyResultRsp result = {{}, 0, 0, {}, 1, 2, 3, 6, "title", 3, "tip"};
  ManageUrlRsp page = {{}, 0, 0, {}, 4, -5, 0, {}};
  page.url_len_ = put("http://m", page.url_);
  EXPECT_EQ(receive(commands::kVerifyResult, packed_record(result), kAnn), 0);
  EXPECT_EQ(receive(commands::kManageUrlReply, packed_record(page), kAnn), 0);
  for (const uint32_t command :
       {commands::kVerifyMethodsReply, commands::kVerifyResult, commands::kManageUrlReply})
    EXPECT_NE(receive(command, "short", kAnn), 0);
  EXPECT_EQ(heard(), (Texts{"Ann result 1 2 5 title 3 tip", "Ann page 4 -5 http://m"}));
  EXPECT_EQ(bill(1103), "rsp verify result|title|tip|0|1|2|3|6|3");
  EXPECT_EQ(bill(1105), "rsp manage url|http://m|0|4|-5|8");
}

}  // namespace
}  // namespace kyt_sdk_impl
