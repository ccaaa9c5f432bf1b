#include "derivuz/kyt_sdk/interface/anti_cheat/game_channel.h"

#include <gtest/gtest.h>

#include <string>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/proto_proc_plugin.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

std::string received;
int32_t game_answer = 0;

template <char kName>
int32_t game(const KytSdkAntiSendDataInfo* packet) {
  received = std::string(1, kName) + " " + packet->account.account_ + " " +
             std::string(reinterpret_cast<const char*>(packet->anti_data), packet->anti_data_len);
  return game_answer;
}

// Sends data to a client in the same way as the plugins do.
int32_t send() {
  AccountRecord account;
  account.construct();
  strcpy(account.account_id_.account_, "Ann");
  constexpr uint32_t kBusinessType = 0;  // is only logged
  return KytSdkCommSvc::send_data_to_client(kBusinessType, account, "data", 4);
}

TEST(GameChannel, KeepsTheFirstCallbackThatWorks) {
  in_fresh_process([] {
    KytSdkChannelPlugin::instance();  // registers the plugin
    KytSdkProtoProcPlugin::instance();
    EXPECT_EQ(kyt_sdk_gs_channel_init(nullptr), kInvalidCall);
    KytSdkFramework::set_init_succ(false);
    EXPECT_EQ(kyt_sdk_gs_channel_init(game<'A'>), kCallFailed) << "the library doesn't run";
    EXPECT_NE(send(), 0);

    KytSdkFramework::set_init_succ(true);
    EXPECT_EQ(kyt_sdk_gs_channel_init(game<'B'>), 0);
    EXPECT_EQ(kyt_sdk_gs_channel_init(game<'C'>), 0);
    EXPECT_EQ(send(), 0);
    EXPECT_EQ(received, "B Ann data");

    game_answer = 7;
    EXPECT_NE(send(), 0);
    EXPECT_EQ(KytSdkReporter::instance().value(KytSdkStatId::kSendToClientFailed, 0), 1u);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
