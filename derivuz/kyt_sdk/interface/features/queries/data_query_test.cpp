/*
 * Follows a question from the game's record to the bytes on the wire, and an answer from the
 * backend's record to the game's callback. The question travels in two frames, one inside the
 * other, so the test first steps over the outer fields and then reads the inner frame and the
 * record behind it. For answers, it feeds a packed record to the receiving side and compares what
 * the callback noted, together with the counters.
 */
#include "include/kyt_sdk/data_query.h"

#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/interface/features/testing/feature_road.h"
#include "derivuz/kyt_sdk/protocol/service/player_query.ksb.h"

namespace kyt_sdk_impl {
namespace {

// The query's info is bytes with a length, so the text is built from that range and not up to a
// NUL.
constexpr KytSdkDataQueryInitInfo kGameCallbacks = {[](const KytSdkQueryUserDataResult* answer) {
  return hear(answer->account.account_, answer->query_type, answer->query_result,
              answer->query_value,
              std::string(answer->query_info, answer->query_info + answer->query_info_len));
}};

FEATURE_TEST(DataQuery, AsksTheQueryServiceInAFrameOfItsOwn) {
  const auto ask = kyt_sdk_get_user_data_query_interf(&kGameCallbacks)->query_user_info;
  // Longer than the field on the wire, which keeps the first 255 characters.
  const std::string name(300, 'n');
  DataQueryRequest question = {kAnn, 1, 2, name.c_str(), 3, 4};
  ASSERT_EQ(ask(&question), 0);
  const WireMessage message = sent();
  EXPECT_EQ(way_of(message), "313005 to 5500 through 20039");
  constexpr size_t kInnerFrame = 6;  // behind the channel, the world and the length
  constexpr size_t kQuestion = kInnerFrame + sizeof(Comm_App_Frame);
  const auto* const inner = reinterpret_cast<const Comm_App_Frame*>(&message.body.at(kInnerFrame));
  EXPECT_EQ(uint32_t{inner->frame_command_}, commands::kDataQuery);
  EXPECT_EQ(uint16_t{inner->recv_service_.services_type_}, 5097);
  const auto query = unpacked_record<GameQueryReq>(message.body.substr(kQuestion));
  hear(query.account_info_.account_id_.account_, query.client_version_, query.client_ip_,
       query.query_type_, query.game_event_, query.world_id_, query.player_name_);
  EXPECT_EQ(heard(), Texts{"Ann 1 2 3 4 70000 " + std::string(255, 'n')});

  // A null name is allowed and leaves as an empty one.
  question.role_name = nullptr;
  ASSERT_EQ(ask(&question), 0);
  EXPECT_EQ(unpacked_record<GameQueryReq>(sent().body.substr(kQuestion)).player_name_[0], 0);

  EXPECT_EQ(ask(nullptr), 1);
  close_interface(kInterfaceUserQuery);
  // The same question was accepted above, so the closed interface alone causes the 3.
  EXPECT_EQ(ask(&question), 3) << "so that the game waits for no answer";
  EXPECT_TRUE(nothing_sent());
}

// The getter refuses a missing callback, and these refusals don't count as the first call. The
// getter with `second` succeeds as well, but "second" is never heard.
FEATURE_TEST(DataQuery, AnswersGoToTheFirstCallback) {
  const KytSdkDataQueryInitInfo none = {}, second = {[](auto*) { return hear("second"); }};
  EXPECT_FALSE(kyt_sdk_get_user_data_query_interf(nullptr));
  EXPECT_FALSE(kyt_sdk_get_user_data_query_interf(&none));
  EXPECT_TRUE(kyt_sdk_get_user_data_query_interf(&kGameCallbacks));
  EXPECT_TRUE(kyt_sdk_get_user_data_query_interf(&second));

  GameQueryRsp reply{};
  strcpy(reply.account_info_.account_id_.account_, "ignored: the frame's account counts");
  reply.query_type_ = 3;
  reply.query_result_ = 4;
  reply.query_value_ = 5;
  reply.query_info_len_ = 2;
  memcpy(reply.query_info_, "ok", 2);
  const std::string body = packed_record(reply);
  EXPECT_EQ(receive(commands::kDataQueryReply, body, kAnn), 0);
  EXPECT_EQ(heard(), Texts{"Ann 3 4 5 ok"});

  // One byte short, the record can't be unpacked, and the game isn't called.
  EXPECT_NE(receive(commands::kDataQueryReply, body.substr(0, body.size() - 1), kAnn), 0);
  EXPECT_EQ(heard(), Texts{});
  // From here on the game's callback returns 7, and the complete record now fails too, as the
  // game's error is passed on to the receiving side.
  game_answer = 7;
  EXPECT_NE(receive(commands::kDataQueryReply, body, kAnn), 0);
  // Three replies came in: the good one, the cut one and the one that the game refused. The last
  // two count as failed.
  EXPECT_EQ(counted(KytSdkStatId::kQueryReplies, commands::kDataQueryReply), 3u);
  EXPECT_EQ(counted(KytSdkStatId::kQueryRepliesFailed, commands::kDataQueryReply), 2u);
}

}  // namespace
}  // namespace kyt_sdk_impl
