/*
 * Tests profile requests and category checks through the public table, as a game uses it. `ask`
 * makes a request, `reply` plays the backend's answer, and the callback set in `profiles` passes
 * what it gets to `hear`, so that `heard` lists the deliveries in order. Requests are numbered
 * from 1 in each test, and the tests refer to them by these numbers. A request without an answer
 * times out after 300 ms, which the tests reach with `wait`.
 */
#include "include/kyt_sdk/user_profile.h"

#include "derivuz/kyt_sdk/interface/features/testing/feature_road.h"
#include "derivuz/kyt_sdk/interface/testing/game_with_modules.h"
#include "derivuz/kyt_sdk/protocol/service/player_query.ksb.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;

// Passes its callback on each call, but the first one set in a test stays. A test that needs
// another callback must therefore call kyt_sdk_get_uidc_interf itself before its first `ask`.
const KytSdkUidcInterf& profiles() {
  static constexpr KytSdkUidcInitInfo kCallbacks = {[](const UidcUserProfileResult* profile) {
    // Both lengths are explicit, so a NUL inside the data is heard too, as at the end of
    // `kTimeOut`.
    return hear(
        std::string(static_cast<const char*>(profile->callback_data), profile->callback_data_len),
        std::string(profile->data, profile->data_len));
  }};
  return *kyt_sdk_get_uidc_interf(&kCallbacks);
}

// A literal passed as `callback_data` lives only until the statement ends. Hearing it again later
// shows that the request keeps a copy.
int32_t ask(const std::string& callback_data, const KytSdkAccount& player = kAnn) {
  const UidcGetUserProfileReq request = {player, static_cast<uint16_t>(callback_data.size()),
                                         callback_data.data(), 0, 0};
  return profiles().get_user_profile(&request);
}

// Fills the whole data array but claims `length` bytes, which may be more than the array holds.
// The result is 0 even for a reply that matches no waiting request.
void reply(uint32_t seq, const KytSdkAccount& player = kAnn, uint32_t length = 4) {
  AppCmdRsp reply{};
  reply.head_.seq_id_ = seq;
  memset(reply.body_.data_, 'p', sizeof(reply.body_.data_));
  reply.body_.data_len_ = length;
  EXPECT_EQ(RunningFeatures::receive(commands::kProfileReply, packed_record(reply), player), 0);
}

const std::string kTimeOut = R"({"err_code":408,"err_msg":"req timeout","account":"Ann"})"s + '\0';

FEATURE_TEST(UserProfile, RepliesFindTheirRequestsByNumber) {
  ASSERT_EQ(ask("first"), 0);
  const WireMessage message = sent();
  EXPECT_EQ(way_of(message), "20140033 to 2014 through 20040");
  EXPECT_EQ(message.player, kAnnOnWire);
  // \3\xE9 is 1001 in big-endian order, the number that the bill below shows as well.
  EXPECT_EQ(message.body, "\0\0\0\0\0\0\3\xE9\0\0\0\1\0\0\0\1\0"s);
  EXPECT_EQ(bill(50433004), "send get user profile req succ|1001|1");

  ASSERT_EQ(ask("second"), 0);
  // Answered in reverse order, so a match by order of arrival would swap the two callback data.
  reply(2);
  // Claims 1000 bytes. The game gets the 256 that the array holds, while the bill keeps the
  // claimed 1000.
  reply(1, kAnn, 1000);
  EXPECT_EQ(heard(), (Texts{"second pppp", "first " + std::string(256, 'p')}));
  EXPECT_EQ(bill(50433005), "recv src user profile data|1|1000");
}

FEATURE_TEST(UserProfile, EachRequestGetsOneCallback) {
  KytSdkAccount bob = kAnn, other_type = kAnn;
  strcpy(bob.account_, "Bob");
  other_type.account_type_ = KYT_SDK_ACCOUNT_NUMBER;
  for (const char* name : {"once", "twice", "late", "another's"}) ASSERT_EQ(ask(name), 0);
  // One millisecond before the time-out, so these replies still count. The wait(1ms) below
  // completes the 300.
  wait(299ms);
  for (const uint32_t seq : {1, 2, 2}) reply(seq);
  // Request 4 was made for Ann. The right number with another name or another account type doesn't
  // answer it, so it times out like request 3.
  reply(4, bob);
  reply(4, other_type);
  EXPECT_EQ(heard(), (Texts{"once pppp", "twice pppp"}));
  wait(1ms);
  reply(3);
  wait(1h);
  EXPECT_EQ(heard(), (Texts{"late " + kTimeOut, "another's " + kTimeOut}));
  // The second reply to 2, the two for 4 from other accounts, and the one to 3 after its time-out.
  EXPECT_EQ(counted(KytSdkStatId::kProfileRepliesLate), 4u);
  // The last request to time out is number 4, and its text has 57 bytes: 56 of JSON and the NUL.
  EXPECT_EQ(bill(50433006), "get user profile timeout|4|57");
}

FEATURE_TEST(UserProfile, TheTimeOutIsJsonWhateverTheAccount) {
  KytSdkAccount player = kAnn;
  // Fills the array to its end, so the name has no NUL and only the array's size ends it.
  memset(player.account_, '\1', sizeof(player.account_));
  player.account_[0] = '"';
  ASSERT_EQ(ask("", player), 0);
  wait(300ms);
  std::string escaped = "\\\"";
  // The quote takes two characters and each of the 63 control characters six, 380 in all for a
  // name of 64.
  for (int i = 1; i < 64; ++i) escaped += "\\u0001";
  // The text starts with a space because `hear` puts one between the empty callback data and the
  // profile.
  EXPECT_EQ(heard(),
            Texts{R"( {"err_code":408,"err_msg":"req timeout","account":")" + escaped + "\"}\0"s});
}

FEATURE_TEST(UserProfile, ACallbackMayAskAgain) {
  const KytSdkUidcInitInfo first = {[](auto*) { return hear(ask("again")); }};
  ASSERT_TRUE(kyt_sdk_get_uidc_interf(&first));
  ASSERT_EQ(ask("once"), 0);
  wait(300ms);  // the time-out calls the callback, which makes the second request
  // Answers the request made inside the first callback. This runs the callback again, whose own
  // request, the third, stays open.
  reply(2);
  EXPECT_EQ(heard(), (Texts{"0", "0"})) << "the results of the requests in the two callbacks";
}

FEATURE_TEST(UserProfile, TellsNothingMoreOnceAReleaseHasBegun) {
  const KytSdkUidcInitInfo releasing = {[](auto*) {
    // Another thread would do this first in a release, and then wait for this callback to return.
    KytSdkFramework::set_init_succ(false);
    return hear("told");
  }};
  ASSERT_TRUE(kyt_sdk_get_uidc_interf(&releasing));
  // All three fall due in the same wait. The first callback ends the initialised state, so the
  // other two must not reach the game.
  for (int i = 0; i < 3; ++i) ASSERT_EQ(ask(""), 0);
  wait(300ms);
  EXPECT_EQ(heard(), Texts{"told"});
}

FEATURE_TEST(UserProfile, Refusals) {
  const KytSdkUidcInitInfo none = {};
  EXPECT_FALSE(kyt_sdk_get_uidc_interf(nullptr));
  EXPECT_FALSE(kyt_sdk_get_uidc_interf(&none));
  EXPECT_EQ(profiles().get_user_profile(nullptr), 1);
  EXPECT_EQ(ask(std::string(1025, 'c')), 1);

  break_link();
  EXPECT_EQ(ask(std::string(1024, 'c')), 3);
  // The result 3 above didn't remove the request: it still waits and ends in a callback.
  wait(300ms);
  EXPECT_EQ(heard(), Texts{std::string(1024, 'c') + " " + kTimeOut}) << "taken, but not sent";

  constexpr int kMostWaiting = 6151;  // as in uidc_plugin.cpp
  // One request more than fit. The counter shows a single refusal, and exactly 6151 callbacks
  // follow.
  for (int i = 0; i < kMostWaiting + 1; ++i) ask("");
  EXPECT_EQ(counted(KytSdkStatId::kPendingProfilesFull), 1u);
  wait(300ms);
  EXPECT_EQ(heard().size(), size_t{kMostWaiting});

  // A release drops waiting requests without a callback, even long after their time-out.
  ask("dropped");
  release();
  wait(1h);
  EXPECT_EQ(heard(), Texts{});
}

FEATURE_TEST(UserProfile, WithoutAModuleTheCategoryIsThatOfTheGame) {
  const LogLines log;
  const std::vector<char> profile = {'n', 'o', 'N', 'U', 'L'};  // without a NUL
  const auto category = [](uint32_t proposed, uint32_t length, const char* data) {
    const auto result = profiles().check_category(proposed, 1, nullptr, 2, length, data, 3);
    // -1 can't be a category of 8 bits, so a code other than 0 makes the comparison fail.
    return result.code == 0 ? result.category : -1;
  };
  // 0x102 is 258: the game gets the low 8 bits, 2, while the log keeps 258. Only four of the five
  // bytes are passed, so the log must show noNU.
  EXPECT_EQ(category(0x102, 4, profile.data()), 2);
  EXPECT_EQ(counted(KytSdkStatId::kCategories, 2), 1u);
  EXPECT_EQ(counted(KytSdkStatId::kCategoriesWithoutModule), 1u);
  EXPECT_TRUE(std::ranges::any_of(log.lines(), [](const std::string& line) {
    return line.ends_with(
        ": noNU,data len: 4,scene id: 2, evil_type: 1, evil_desc: , check_ret: 258");
  }));

  EXPECT_EQ(category(5, 0, profile.data()), 5);
  EXPECT_EQ(category(5, 4, nullptr), 5);
  EXPECT_EQ(counted(KytSdkStatId::kCategoriesWithoutProfile, 5), 2u);

  // With the module switched off in the settings, the game's category comes back and kCategories
  // isn't counted.
  configure([](Config& settings) { settings.uidc_config_.uidc_so_in_use_ = 0; });
  EXPECT_EQ(category(6, 4, profile.data()), 6);
  EXPECT_EQ(counted(KytSdkStatId::kCategories, 6), 0u);

  release();
  // After a release the plugin can't be asked, so the game's proposal is returned and counted as a
  // failure.
  EXPECT_EQ(category(7, 4, profile.data()), 7);
  EXPECT_EQ(counted(KytSdkStatId::kCategoriesFailed, 7), 1u);
}

// The module returns the scene, plus 1 for the profile "cheater". The game gets the lowest 8 bits.
TEST(UserProfile, AModuleDecidesTheCategory) {
  const Files files = {{"uidc.so", built_module("user_profile")}};
  play(files, {{"uidc", "uidc.so"}}, [](GameWithModules& game) {
    KytSdkUidcPlugin::instance();  // registers the plugin
    // The length 7 makes "cheater" out of "cheaters", so the module returns 0x104 + 1 = 0x105, of
    // which 8 bits are 5. Without the module, below, the proposed 9 returns.
    EXPECT_EQ(profiles().check_category(9, 0, "", 0x104, 7, "cheaters", 0).category, 5);
    game.change({});
    EXPECT_EQ(profiles().check_category(9, 0, "", 0x104, 7, "cheaters", 0).category, 9);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
