#include "derivuz/kyt_sdk/interface/features/security/safe_mode.h"

#include <fstream>

#include "derivuz/kyt_sdk/base/settings/extra_config.h"
#include "derivuz/kyt_sdk/interface/features/testing/feature_road.h"

namespace kyt_sdk_impl {
namespace {

using namespace std::string_literals;

template <class Notice>
std::string who(const Notice* notice) {
  if constexpr (requires { notice->uin; })
    return "uin " + std::to_string(notice->uin);
  else
    return notice->account.account_;
}

// The callbacks of a game. There are two kinds of games: in one, players are accounts, and in the
// other, numbers.
template <class Callbacks>
constexpr Callbacks kGameCallbacks = {
    [](auto* n) { return hear(who(n), "stands", n->stat_level, n->event_type, n->safe_code); },
    [](auto* n) { return hear(who(n), "goes to", n->url, n->trace_id, n->scene, n->result); },
    [](auto* n) { return hear(who(n), "is through", n->trace_id, n->scene, n->result); },
};

void receive_all_notices(const KytSdkAccount& player) {
  RspSafemodeStatus status = {{}, 0, 0, 1, 2, 3, 4, {}, {}};
  memcpy(status.safe_code_, "0123456789", 10);
  RunningFeatures::receive(commands::kSafeModeStatus, packed_record(status), player);
  RunningFeatures::receive(
      commands::kSafeModePageReply,
      packed_record(SafemodeVerifyUrlRsp{{}, 1, 2, 3, "trace", 4, 5, "http://v", {}}), player);
  RunningFeatures::receive(commands::kSafeModeResult,
                           packed_record(SafemodeVerifyResultRsp{{}, 1, 2, 3, "trace", 5, 6, {}}),
                           player);
}

FEATURE_TEST(SafeMode, NoticesReachTheGameAndLeaveBills) {
  ASSERT_TRUE(yuf_sdk_get_safemode_interf(&kGameCallbacks<SafemodeInitData>));
  game_answer = 9;
  receive_all_notices(kAnn);
  EXPECT_EQ(heard(), (Texts{"Ann stands 2 4 012345678", "Ann goes to http://v trace 5 4",
                            "Ann is through trace 5 6"}));
  // After the texts come the result of the callback, the number of the notice, and its members.
  EXPECT_EQ(bill(1001), "safemode update|012345678|9|18|1|2|3|4");
  EXPECT_EQ(bill(1003), "verify url rsp|trace|http://v|9|31|1|2|3|4|5");
  EXPECT_EQ(bill(1004), "verify result|trace|9|32|1|2|3|5|6");

  for (const uint32_t command :
       {commands::kSafeModeStatus, commands::kSafeModePageReply, commands::kSafeModeResult})
    EXPECT_NE(receive(command, "short", kAnn), 0);
  EXPECT_EQ(heard(), Texts{});
}

FEATURE_TEST(SafeMode, EachGetterCallReplacesTheCallbacks) {
  const SafemodeInitData none = {}, updates_only = {[](auto*) { return hear("later"); }, {}, {}};
  EXPECT_FALSE(yuf_sdk_get_safemode_interf(nullptr));
  EXPECT_FALSE(yuf_sdk_get_safemode_interf(&none));
  EXPECT_TRUE(yuf_sdk_get_safemode_interf(&kGameCallbacks<SafemodeInitData>));
  EXPECT_TRUE(yuf_sdk_get_safemode_interf(&updates_only));
  receive_all_notices(kAnn);
  EXPECT_EQ(heard(), Texts{"later"});
}

FEATURE_TEST(SafeMode, AsksForAPage) {
  const auto ask = yuf_sdk_get_safemode_interf(&kGameCallbacks<SafemodeInitData>)->get_verify_url;
  const std::string trace(200, 't');
  YufSdkVerifyUrlRequest request = {kAnn, trace.c_str(), 0x105, {}};
  ASSERT_EQ(ask(&request), 0);
  const WireMessage message = sent();
  EXPECT_EQ(way_of(message), "300013 to 5610 through 20040");
  EXPECT_EQ(message.player, kAnnOnWire);
  EXPECT_EQ(message.body,
            "\0\0\0\0\0\0\0\0\0\0\0\x80"s + trace.substr(0, 127) + "\0\5\0\0\0\0\0\0\0\0"s);

  break_link();
  request.trace_id = "trace";
  EXPECT_EQ(ask(&request), 2);
  EXPECT_EQ(bill(1002), "verify url req|trace|-1|30|5");
  request.trace_id = nullptr;
  EXPECT_EQ(ask(&request), 1);
  EXPECT_EQ(ask(nullptr), 1);
}

FEATURE_TEST(SafeMode, AsksHowFarASessionsPlayerIsRestricted) {
  ASSERT_EQ(yuf_sdk_safemode_init_new(&kGameCallbacks<SafemodeInitData>), 0);
  const auto ask = yuf_sdk_server_get_safe_mode_update_info_v1;
  SafemodeUpdateRequest request = {kAnn, "192.0.2.7", 1024, {}, "rest"};
  const std::string session(1024, 's');
  memcpy(request.session, session.data(), session.size());
  ASSERT_EQ(ask(&request), 0);
  const WireMessage message = sent();
  EXPECT_EQ(way_of(message), "300042 to 12004 through 20040");
  EXPECT_EQ(message.body,
            "\0\0\x11\x70\0\0\0\0\0\0\0\x0A"
            "192.0.2.7\0\0\0\4\0"s +
                session + "rest" + std::string(1020, '\0'));
  EXPECT_EQ(bill(1005), session + "|req safemode update|192.0.2.7|0|33|0|4464|0|1024");

  request.session_len = 1025;
  EXPECT_EQ(ask(&request), 1);
  EXPECT_EQ(ask(nullptr), 1);
  EXPECT_TRUE(nothing_sent());
  break_link();
  request.session_len = 2;
  EXPECT_EQ(ask(&request), 2);
  EXPECT_EQ(bill(1005), "ss|req safemode update|192.0.2.7|-1|33|0|4464|0|2");
}

FEATURE_TEST(SafeMode, ServesGamesWhosePlayersAreNumbers) {
  EXPECT_FALSE(kyt_sdk_get_safemode_interf(nullptr));
  const auto* table = kyt_sdk_get_safemode_interf(&kGameCallbacks<KytSdkSafemodeInitInfo>);
  const KytSdkVerifyUrlRequest request = {4000000000, "trace", 5, {}};
  ASSERT_EQ(table->get_verify_url(&request), 0);
  EXPECT_EQ(sent().player, (WirePlayer{"4000000000", KYT_SDK_ACCOUNT_NUMBER, 3, kGame, 0, 0, 0}));
  EXPECT_EQ(table->get_verify_url(nullptr), 1);

  std::ofstream(root_.path() + "/kytsdk_extra_info.txt") << "world_id = 7\n";
  KytSdkFramework::load_extra_cfg();
  ASSERT_EQ(table->get_verify_url(&request), 0);
  EXPECT_EQ(sent().player.value().world_id, 7u) << "the one that the operator names";

  const KytSdkAccount player = {"4000000000", KYT_SDK_ACCOUNT_NUMBER, 3, kGame, 0, 0, 0, {}};
  receive_all_notices(player);
  EXPECT_EQ(heard(), (Texts{"uin 4000000000 stands 2 4 012345678",
                            "uin 4000000000 goes to http://v trace 5 4",
                            "uin 4000000000 is through trace 5 6"}));
  for (const char* openid : {"Ann", "", "12ab", "4294967297"}) {
    KytSdkAccount other = player;
    strcpy(other.account_, openid);
    receive_all_notices(other);
    EXPECT_EQ(heard(), Texts{}) << openid;
  }

  const KytSdkSafemodeInitInfo none = {};
  ASSERT_TRUE(kyt_sdk_get_safemode_interf(&none));
  receive_all_notices(player);
  EXPECT_EQ(bill(1004), "verify result|trace|3|32|1|2|3|5|6");
}

}  // namespace
}  // namespace kyt_sdk_impl
