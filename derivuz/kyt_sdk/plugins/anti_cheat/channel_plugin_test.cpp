#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_plugin.h"

#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/plugins/testing/anti_cheat_road.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

// This runs in a process of its own: a plugin keeps its callback, so an earlier test's would be
// called.
TEST(ChannelPluginAlone, FailsWithoutACallback) {
  in_fresh_process([] {
    auto& plugin = KytSdkChannelPlugin::instance();
    plugin.init(nullptr);
    SendToClientMsg message{};
    message.message_id_ = SendToClientMsg::kId;
    EXPECT_EQ(plugin.on_client_msg(&message), kGameRefusedData);
  });
}

class ChannelPlugin : public AntiCheatRoad {};

TEST_F(ChannelPlugin, GivesTheGameWhatIsForItsClients) {
  const struct {
    const char* what;
    uint32_t message_id;
    int32_t game_answer;
    int32_t result;
    Packets at_client;
    uint64_t counted;
    uint64_t failures;
  } kCases[] = {
      {"data for a client", SendToClientMsg::kId, 0, 0, {"hello"}, 1, 0},
      {"data that the game refuses", SendToClientMsg::kId, 7, kGameRefusedData, {"hello"}, 1, 1},
      {"another message", SendToClientMsg::kId + 1, 0, kChannelMessageUnknown, {}, 0, 0},
  };
  auto& plugin = KytSdkChannelPlugin::instance();
  auto& reporter = KytSdkReporter::instance();
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.what);
    reporter.take_values();
    game_answer = c.game_answer;
    SendToClientMsg message = {c.message_id, {0, mobile_player(), "hello", 5}};
    EXPECT_EQ(plugin.on_client_msg(&message), c.result);
    EXPECT_EQ(at_client(), c.at_client);
    EXPECT_EQ(reporter.value(KytSdkStatId::kChannelMessages, 0), c.counted);
    EXPECT_EQ(reporter.value(KytSdkStatId::kChannelMessagesFailed, 0), c.failures);
  }
  EXPECT_EQ(plugin.on_client_msg(nullptr), kNoChannelMessage);
  plugin.finish();
  SendToClientMsg message = {.data_ = {0, mobile_player(), "hello", 5}};
  EXPECT_EQ(plugin.on_client_msg(&message), kPluginNotInited);
}

}  // namespace
}  // namespace kyt_sdk_impl
