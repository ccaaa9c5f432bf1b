// Eight threads call one feature at the same time, each for its own player. No player's data may
// get into the messages of another one.
#include <atomic>
#include <fstream>
#include <functional>
#include <map>
#include <thread>

#include "commlib/cipher/ky_local.h"
#include "derivuz/kyt_sdk/interface/features/reports/data_transfer.h"
#include "derivuz/kyt_sdk/interface/features/testing/feature_road.h"
#include "derivuz/kyt_sdk/protocol/service/player_query.ksb.h"
#include "derivuz/kyt_sdk/protocol/ticket.ksb.h"
#include "include/kyt_sdk/event_log.h"
#include "include/kyt_sdk/safe_mode.h"
#include "include/kyt_sdk/sensitive_operations.h"

namespace kyt_sdk_impl {
namespace {

constexpr int kThreads = 8;
constexpr int kCallsOfEach = 50;
// The length of "player-0" to "player-7". With more than ten threads the names would differ in
// length, and "player-1" would also be the start of "player-10".
constexpr uint16_t kNameLength = 8;

// A call that puts the player's name into what it sends.
using Call = std::function<int32_t(const KytSdkAccount& player)>;

const uint8_t* name_bytes(const KytSdkAccount& player) {
  return reinterpret_cast<const uint8_t*>(player.account_);
}

// Calls `take` with each message that is sent, while the threads are still at work.
void run_crowd(const Call& call, const std::function<void(const WireMessage&)>& take) {
  // Declared before the threads, which use it by reference: they are joined when `threads` is
  // destroyed, and that happens before this counter goes.
  std::atomic<int> working = kThreads;
  std::vector<std::jthread> threads;
  for (int i = 0; i < kThreads; ++i) {
    // `i` is captured by value, because the loop changes it while the thread may not yet have read
    // it.
    threads.emplace_back([&, i] {
      KytSdkAccount player = kAnn;
      snprintf(player.account_, sizeof(player.account_), "player-%d", i);
      for (int n = 0; n < kCallsOfEach; ++n) EXPECT_EQ(call(player), 0);
      --working;
    });
  }
  std::map<std::string, int> messages;
  for (bool last = false; !last; std::this_thread::yield()) {
    // Has to be read before the messages are taken. If it were read afterwards, a thread could
    // send its last message after the taking and then finish, and the loop would end without that
    // message. This way a zero is always followed by one more round.
    last = working == 0;
    for (const WireMessage& message : take_sent_messages()) {
      ++messages[message.player->account];
      take(message);
    }
  }
  EXPECT_EQ(messages.size(), size_t{kThreads});
  // With eight players and 50 calls each, 400 messages are expected. A message sent under the
  // wrong account makes one count too high and another too low.
  for (const auto& [player, count] : messages) EXPECT_EQ(count, kCallsOfEach) << player;
}

// Expects that the bytes name this player, and no other one.
void expect_only(const std::string& player, const std::string& bytes) {
  // The first search must succeed, or bytes without any name would pass unnoticed. The loop then
  // compares each further place where a name begins.
  size_t at = bytes.find("player-");
  EXPECT_NE(at, std::string::npos);
  for (; at != std::string::npos; at = bytes.find("player-", at + 1))
    EXPECT_EQ(bytes.substr(at, kNameLength), player);
}

FEATURE_TEST(Crowd, EachRequestLeavesUnderItsOwnAccount) {
  const auto ignore = [](auto*) { return 0; };
  const KytSdkDataQueryInitInfo query_callbacks = {ignore};
  const SafemodeInitData safe_mode_callbacks = {ignore, ignore, ignore};
  const YufSdkSensitiveInitInfo sensitive_callbacks = {ignore, ignore, ignore};
  // This getter is called once, before the threads start. Most of the other calls below go through
  // their getter each time, so that the threads also compete for the activation.
  const auto* const sensitive = yuf_sdk_get_sensitive_interf(&sensitive_callbacks);
  const std::map<std::string, Call> kCalls = {
      {"event",
       [](const KytSdkAccount& player) {
         const WlaxEventInfo event = {player, player.account_, player.account_, nullptr};
         return kyt_sdk_get_wlax_interf(nullptr)->send_wlax(&event);
       }},
      {"session",
       [](const KytSdkAccount& player) {
         GameSessionInfo report = {player, {}, kNameLength, {}, 0, {}};
         // Exactly kNameLength bytes are copied, without a NUL, as the record carries the length
         // itself.
         memcpy(report.session, player.account_, kNameLength);
         return yuf_sdk_get_game_session_interf()->report_session(&report);
       }},
      {"direct transfer",
       [](const KytSdkAccount& player) {
         constexpr uint32_t kFirstMessageId = 0x01390001;  // direct_transfer.h
         const DirectTransMsg message = {kFirstMessageId, player, kNameLength, name_bytes(player)};
         return kyt_sdk_get_trans_data_interf(nullptr)->trans_data(&message);
       }},
      {"forwarded data",
       [](const KytSdkAccount& player) {
         const ForwardData data = {KytSdkAccountAdapter::from_public(player), kNameLength,
                                   name_bytes(player)};
         // Adds the result of the activation to that of the sending, so that a failure of either
         // one makes the sum differ from 0.
         return kyt_sdk_data_trans_plugin_init() + forward_gamesvr_data(&data, 1);
       }},
      {"query",
       [&](const KytSdkAccount& player) {
         const DataQueryRequest question = {player, 0, 0, player.account_, 0, 0};
         return kyt_sdk_get_user_data_query_interf(&query_callbacks)->query_user_info(&question);
       }},
      {"safe mode",
       [&](const KytSdkAccount& player) {
         const YufSdkVerifyUrlRequest request = {player, player.account_, 0, {}};
         return yuf_sdk_get_safemode_interf(&safe_mode_callbacks)->get_verify_url(&request);
       }},
      {"sensitive operation",
       [&](const KytSdkAccount& player) {
         YufSdkLimitQuery query = {player, 0, 0, {}, {}, 0};
         memcpy(query.verify_title, player.account_, kNameLength);
         return sensitive->query_limit(&query);
       }},
  };
  for (const auto& [feature, call] : kCalls) {
    SCOPED_TRACE(feature);
    run_crowd(call, [](const WireMessage& sent) { expect_only(sent.player->account, sent.body); });
  }
}

// The player's name can't be searched for in the message as it is sent, since the ticket's content
// is enciphered. The copy carries its key along, and the content is deciphered in place in a
// string of its own before the search.
FEATURE_TEST(Crowd, EachTicketIsItsPlayers) {
  std::ofstream(root_.path() + "/kytsdk_keys.txt") << "ticket_mask 00\n";
  run_crowd(
      [](const KytSdkAccount& player) {
        YufSdkTicket ticket;
        return kyt_sdk_get_ticket_interf(nullptr)->get_ticket(&player, &ticket);
      },
      [](const WireMessage& copy) {
        auto ticket = unpacked_record<TicketData>(copy.body);
        std::string content(ticket.ticket_, ticket.ticket_ + ticket.ticket_len_);
        ky_local_rc6_crypt(reinterpret_cast<const char*>(ticket.ticket_key_), kDecipher,
                           content.data(), content.size());
        expect_only(copy.player->account, content);
      });
}

// Expects the callback data of the player whom the answer names.
constexpr auto kHearOfOwnData = [](auto* answer) {
  // Both are compared up to their NUL, so the library has to end its copy of the callback data
  // with one. The parameter is generic because profiles and verdicts come in different records.
  EXPECT_STREQ(static_cast<const char*>(answer->callback_data), answer->account.account_);
  return hear("once");
};

// Starts from kAnn, as the threads do, so that the reply's account differs from the asking one in
// nothing but what the message doesn't repeat.
KytSdkAccount player_of(const WireMessage& message) {
  KytSdkAccount player = kAnn;
  strcpy(player.account_, message.player->account.c_str());
  return player;
}

// The replies are fed in from this thread while the others are still asking, so requests are
// entered and settled at the same time.
FEATURE_TEST(Crowd, EachProfileComesBackWithItsOwnData) {
  const KytSdkUidcInitInfo callbacks = {kHearOfOwnData};
  run_crowd(
      [&](const KytSdkAccount& player) {
        const UidcGetUserProfileReq request = {player, kNameLength, player.account_, 0, 0};
        return kyt_sdk_get_uidc_interf(&callbacks)->get_user_profile(&request);
      },
      [](const WireMessage& asked) {
        // The request's head goes back unchanged, because the waiting request is found by the
        // number in it.
        const AppCmdRsp reply = {{}, unpacked_record<AppCmdReq>(asked.body).head_, {}};
        receive(commands::kProfileReply, packed_record(reply), player_of(asked));
      });
  // One callback for each of the 8 * 50 calls. No waiting is needed, as every reply has been
  // received by the time run_crowd returns.
  EXPECT_EQ(heard().size(), size_t{kThreads * kCallsOfEach});
}

FEATURE_TEST(Crowd, EachVerdictComesBackWithItsOwnData) {
  const KytSdkPictureCheckInitInfo callbacks = {kHearOfOwnData};
  run_crowd(
      [&](const KytSdkAccount& player) {
        KytSdkPictureCheckInfo picture = {};
        picture.account = player;
        // The name also serves as the address of the picture, so that it appears in the request's
        // body, where expect_only looks for it.
        picture.callback_data = picture.pic_url = player.account_;
        picture.callback_data_len = kNameLength;
        return kyt_sdk_get_picture_check_interf(&callbacks)->check_picture(&picture);
      },
      [](const WireMessage& asked) {
        expect_only(asked.player->account, asked.body);
        UicCheckBatchRsp reply{};
        // The key is handed back as it came. If two requests shared a key, a verdict would reach
        // the wrong player's data, and the comparison in the callback would fail.
        strcpy(reply.callbackdata_,
               unpacked_record<UicCheckReq>(asked.body).other_data_.callbackdata_);
        reply.pic_result_cnt_ = 1;
        receive(commands::kPictureReply, packed_record(reply), player_of(asked));
      });
  EXPECT_EQ(heard().size(), size_t{kThreads * kCallsOfEach});
}

}  // namespace
}  // namespace kyt_sdk_impl
