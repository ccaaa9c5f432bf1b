#include "derivuz/kyt_sdk/framework/messages/own_messages.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/messages/version_info.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/link/testing/sent_messages.h"
#include "derivuz/kyt_sdk/protocol/sdk_info.ksb.h"
#include "derivuz/kyt_sdk/protocol/ticket.ksb.h"
#include "testing/log_lines.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

class OwnMessages : public testing::Test {
 protected:
  OwnMessages() { KytSdkBusMgr::instance().init(); }
  ~OwnMessages() override { KytSdkBusMgr::instance().fini(); }

  static WireMessage sent() {
    const auto messages = take_sent_messages();
    EXPECT_EQ(messages.size(), 1u);
    return messages.at(0);
  }

  template <class Record>
  static Record body_of(const WireMessage& message) {
    Record record;
    record.construct();
    size_t used = 0;
    EXPECT_EQ(record.unpack_from_buffer(message.body.data(), message.body.size(), &used), 0);
    return record;
  }
};

TEST_F(OwnMessages, SendTheTokenInTheSdksName) {
  KytSdkFramework::set_game_id(20001);
  for (const size_t length : {127, 200, 5}) {
    KytSdkFramework::send_auth_token(std::string(length, 't'));
    const WireMessage message = sent();
    EXPECT_EQ(message.command, 4340001u);
    EXPECT_EQ(message.receiver, (WireService{5500, 0}));
    EXPECT_EQ(message.proxy, (WireService{20039, 0}));
    EXPECT_TRUE(message.player.value().account.starts_with("fake-account-token"));
    const auto report = body_of<AuthTokenReport>(message);
    EXPECT_EQ(report.game_id_, 20001u);
    EXPECT_EQ(report.auth_token_, std::string(std::min<size_t>(length, 127), 't'));
  }
  KytSdkFramework::set_game_id(0);
}

// This token can't be sent. In the same process, it would be owed and sent during other tests.
TEST_F(OwnMessages, LogATokenMasked) {
  in_fresh_process([] {
    KytSdkBusMgr::instance().fini();
    const LogLines log;
    KytSdkFramework::send_auth_token("secret-token");
    ASSERT_FALSE(log.lines().empty());
    for (const std::string& line : log.lines()) EXPECT_EQ(line.find("secret"), line.npos) << line;
  });
}

TEST_F(OwnMessages, ReportTheVersionOfTheFirstInit) {
  EXPECT_EQ(KytSdkFrameworkHelper::get_os_version_info(), "NotInit version 0.0 64bits");
  KytSdkFrameworkHelper::init_sdk_version_info_v3(20001, 3);
  KytSdkFrameworkHelper::init_sdk_version_info_v3(20002, 4);
  KytSdkFrameworkHelper::send_version_report_v3(20002);
  const WireMessage message = sent();
  EXPECT_EQ(message.command, 55050005u);
  EXPECT_EQ(message.uin, 20002u);
  EXPECT_EQ(message.receiver, (WireService{5505, 0}));
  EXPECT_FALSE(message.player.has_value());
  const auto report = body_of<SdkInitInfoV3>(message);
  EXPECT_EQ(report.game_id_, 20001u);
  EXPECT_EQ(report.init_interf_version_, 3);
  EXPECT_EQ(report.sdk_version_info_,
            std::string("derivuz-kyt_sdk-") + KytSdkFrameworkHelper::get_kyt_sdk_version_info());
  EXPECT_EQ(report.windows_version_info_.init_status_, 2);
  EXPECT_EQ(KytSdkFrameworkHelper::get_os_version_info(), "WindowsServer version 0.0 64bits");
}

TEST_F(OwnMessages, SendKeepAlivesOnlyToProxies) {
  KytSdkFrameworkHelper::send_keepalive_pkg(1);
  KytSdkFrameworkHelper::send_keepalive_pkg(kDataProxy);
  EXPECT_EQ(sent().command, 4350001u);
}

}  // namespace
}  // namespace kyt_sdk_impl
