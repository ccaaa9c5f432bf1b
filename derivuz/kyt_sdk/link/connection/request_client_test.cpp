// What KytSdkLightPlov does with each kind of answer, and how it connects.
#include "derivuz/kyt_sdk/link/connection/request_client.h"

#include <gtest/gtest.h>

#include <chrono>
#include <string>
#include <thread>

#include "commlib/comm/protocol/account.ksb.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/address/proxy_addresses.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/log_lines.h"
#include "testing/network/fixed_resolver.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kQuestion = commands::kConfigQuery;
constexpr uint32_t kAnswer = commands::kConfigQueryReply;
const QOL_Time_Value kLong(10);

AccountId account(const char* name) {
  AccountId id;
  id.construct();
  snprintf(id.account_, sizeof(id.account_), "%s", name);
  return id;
}

std::string packed(AccountId id) {
  std::string bytes(200, '\0');
  size_t used = 0;
  id.pack_to_buffer(bytes.data(), bytes.size(), &used, 0);
  bytes.resize(used);
  return bytes;
}

std::string answer(uint32_t command) {
  return WireMessage{.command = command, .body = packed(account("answer"))}.encode();
}

class BlockingClient : public testing::Test {
 protected:
  // Asks the question. Returns the name in the answer, or the result if there is none.
  std::string ask(bool skip_other = false, const QOL_Time_Value& timeout = kLong) {
    client_.set_svcinfo(backend_.ip().c_str(), backend_.address().port(), {5545, 0},
                        {kDataProxy, 0});
    AccountId question = account("question");
    EXPECT_EQ(client_.send_svc_package({.command = kQuestion}, question, kLong), 0);
    AccountId reply = account("untouched");
    const int32_t result =
        client_.receive_svc_package(kAnswer, reply, timeout, skip_other, &player_);
    return result == 0 ? reply.account_ : std::to_string(result);
  }

  StandInBackend backend_;
  KytSdkLightPlov client_;
  AccountRecord player_{};
};

TEST_F(BlockingClient, ReadsTheAnswerAndNothingElse) {
  const std::string good = answer(kAnswer), other = answer(1);
  const std::string head_alone = std::string("\0\0\0\x32", 4) + std::string(46, '\0');
  const struct {
    const char* behaviour;
    std::string reply;
    bool skip_other;
    std::string result;
  } kCases[] = {
      {"an answer", good, false, "answer"},
      {"an answer without a record", WireMessage{.command = kAnswer}.encode(), false, "untouched"},
      {"another frame", other, false, std::to_string(kUnexpectedReply)},
      {"another frame, passed over", other + good, true, "answer"},
      {"a light head alone", head_alone, false, std::to_string(kUnexpectedReply)},
      {"a light head alone, passed over", head_alone + good, true, "answer"},
      {"a frame that is too long", std::string("\0\1\0\1", 4) + good, false,
       std::to_string(kNoReply)},
      {"a frame that contradicts itself", std::string("\0\0\0\x60", 4) + good.substr(4), false,
       std::to_string(kNoReply)},
  };
  for (const auto& row : kCases) {
    backend_.answer(kQuestion, [&](const WireMessage&) { return row.reply; });
    EXPECT_EQ(ask(row.skip_other), row.result) << row.behaviour;
  }
  const auto messages = backend_.wait_for_messages(1);
  EXPECT_EQ(messages[0].body, packed(account("question")));
  EXPECT_EQ(messages[0].receiver, (WireService{5545, 0}));
  EXPECT_EQ(messages[0].target, (WireService{kDataProxy, 0}));
}

TEST_F(BlockingClient, WaitsNoLongerThanItMay) {
  const QOL_Time_Value moment(0, 20'000);
  EXPECT_EQ(ask(false, moment), std::to_string(kNoReply));
  backend_.answer(kQuestion, [](const WireMessage&) { return answer(kAnswer).substr(0, 70); });
  EXPECT_EQ(ask(false, moment), std::to_string(kNoReply));
}

TEST_F(BlockingClient, TellsWhomTheAnswerNames) {
  const WirePlayer ann{.account = "ann", .world_id = 7};
  backend_.answer(kQuestion, [&](const WireMessage&) {
    return WireMessage{.command = kAnswer, .body = packed(account("answer")), .player = ann}
        .encode();
  });
  EXPECT_EQ(ask(), "answer");
  EXPECT_STREQ(player_.account_id_.account_, "ann");
  EXPECT_EQ(+player_.world_id_, 7u);
  EXPECT_EQ(client_.peer().ip_text(), backend_.ip());

  backend_.answer(kQuestion, [](const WireMessage&) { return answer(kAnswer); });
  EXPECT_EQ(ask(), "answer");
  EXPECT_STREQ(player_.account_id_.account_, "");
}

TEST_F(BlockingClient, LogsWhatBecameOfAnAnswer) {
  const std::string good = answer(kAnswer);
  const struct {
    std::string reply;
    bool closes;
    const char* line;
  } kCases[] = {
      {"", true, "link is disconnect, error: 0|"},
      {good.substr(0, 70), true, "Link is disconnect, ret: 0, error: 0|"},
      {good.substr(0, 70), false,  // 10060 is QOL_OS::kTimedOut
       "recv app frame data error or time out, ret: -1, error: 10060|"},
      {std::string("\0\1\0\1", 4) + good, false, "recv light frame head len(65537) error"},
      {WireMessage{.command = kAnswer, .body = "x"}.encode(), false,
       "fail to decode app frame data"},
  };
  LoopbackListener proxy(9000);
  client_.set_svcinfo(proxy.address().ip_text().c_str(), 9000, {}, {});
  for (const auto& row : kCases) {
    ASSERT_EQ(client_.connect_plov_server(), 0);
    LoopbackSocket peer = proxy.accept();
    peer.send_n(row.reply.data(), row.reply.size());
    const LogLines log(kLogInfo);
    const std::jthread closing([&] {
      std::this_thread::sleep_for(std::chrono::milliseconds(20));  // the client already waits
      if (row.closes) peer.close();
    });
    AccountId reply;
    const QOL_Time_Value timeout = row.closes ? kLong : QOL_Time_Value(0, 200'000);
    EXPECT_NE(client_.receive_svc_package(kAnswer, reply, timeout), 0);
    EXPECT_TRUE(log.text().find(row.line) != std::string::npos) << log.text();
  }
}

TEST_F(BlockingClient, ConnectsAgainAfterAFailure) {
  backend_.answer(kQuestion, [](const WireMessage&) { return answer(1); });
  ask();
  backend_.answer(kQuestion, [](const WireMessage&) { return answer(kAnswer); });
  EXPECT_EQ(ask(), "answer");
  EXPECT_EQ(ask(), "answer");
  EXPECT_EQ(backend_.wait_for_messages(3).back().connection, 1);
}

TEST_F(BlockingClient, AsksAnotherHostOfTheProxyAfterARefusal) {
  const LoopbackAddress refusing(9000);
  const FixedResolver names({{"data.test", {refusing.address().ip_text(), backend_.ip()}}});
  KytSdkEnvironmentControler::instance().set_customized_domain_and_network(
      {"data.test", "", nullptr, nullptr}, 1);
  ASSERT_EQ(KytSdkProxyAddresses::instance().update_proxy_ip_info(kDataProxy), 0);
  for (int i = 0; i < 20; ++i) {  // about ten of them draw the host that refuses
    KytSdkLightPlov client;
    EXPECT_EQ(client.connect_to_data_proxy({5545, 0}, kLong), 0);
  }
}

TEST_F(BlockingClient, SaysWhyItIsNotConnected) {
  EXPECT_EQ(client_.set_svcinfo("a.host.name", 9000, {}, {}), kPeerAddressInvalid);
  client_.set_svcinfo(backend_.ip().c_str(), 9000, {}, {});
  backend_.stop();
  EXPECT_EQ(client_.connect_plov_server(), kConnectFailed);
  backend_.start();
  EXPECT_EQ(client_.connect_plov_server(), 0);
  EXPECT_EQ(client_.get_local_addr().ip_text().substr(0, 4), "127.");
}

}  // namespace
}  // namespace kyt_sdk_impl
