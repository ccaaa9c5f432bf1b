#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"

#include <gtest/gtest.h>

#include <exception>
#include <string>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

std::string sent;    // what came last, as "BUSINESS_TYPE: DATA"
int32_t answer = 0;  // of the game's callback

int32_t take(ClientData* data) {
  sent = std::to_string(data->business_type_) + ": " +
         std::string(static_cast<const char*>(data->data_), data->length_);
  return answer;
}

class ChannelPlugin : public IKytSdkPlugin {
 public:
  ChannelPlugin() : IKytSdkPlugin(KytSdkPluginId::kChannel) {}
  ~ChannelPlugin() override { KytSdkPluginMgr::instance().finish(); }
  int32_t init(void*) override { return 0; }
  int32_t on_server_msg(const ServerMsgFrame&) override { return 0; }
  int32_t finish() override { return 0; }
  int32_t on_client_msg(void* message) override {
    auto* to_client = static_cast<SendToClientMsg*>(message);
    EXPECT_EQ(to_client->message_id_, 2u);
    return take(&to_client->data_);
  }
};

TEST(ClientSending, TakesTheChannelPluginOrTheGamesCallback) {
  const struct {
    decltype(&KytSdkCommSvc::send_data_to_client) send;
    bool has_receiver;
    int32_t answer;
    int32_t result;
    const char* sent;
  } kCases[] = {
      {KytSdkCommSvc::send_data_to_client, false, 0, kNoChannelPlugin, ""},
      {KytSdkCommSvc::send_data_to_client, true, 0, 0, "7: hello"},
      {KytSdkCommSvc::send_data_to_client, true, 5, kChannelPluginFailed, "7: hello"},
      {KytSdkCommSvc::send_data_to_client_directly, false, 0, 3, ""},
      {KytSdkCommSvc::send_data_to_client_directly, true, 0, 0, "7: hello"},
      {KytSdkCommSvc::send_data_to_client_directly, true, 5, 5, "7: hello"},
  };
  AccountRecord account;
  account.construct();
  for (const auto& c : kCases) {
    sent.clear();
    answer = c.answer;
    ChannelPlugin plugin;
    if (c.has_receiver) KytSdkPluginMgr::instance().activate_plugin(1, nullptr, nullptr);
    KytSdkCommSvc::set_client_callback(c.has_receiver ? take : nullptr, true);
    EXPECT_EQ(c.send(7, account, "hello", 5), c.result);
    EXPECT_EQ(sent, c.sent);
  }
}

TEST(ClientSending, KeepsWhatTheLibraryTellsForThePass) {
  AccountRecord account;
  account.construct();
  const auto tell = [&](const std::string& data) {
    return KytSdkCommSvc::send_data_to_client_directly(7, account, data.data(),
                                                       static_cast<uint16_t>(data.size()));
  };
  sent.clear();
  answer = 5;  // nobody learns it
  KytSdkCommSvc::set_client_callback(take, false);
  EXPECT_EQ(tell("one"), 0);
  EXPECT_EQ(tell("two"), 0);
  EXPECT_EQ(sent, "");
  for (const char* expected : {"7: one", "7: two"}) {
    EXPECT_TRUE(KytSdkCommSvc::send_waiting_data());
    EXPECT_EQ(sent, expected);
  }
  EXPECT_FALSE(KytSdkCommSvc::send_waiting_data());

  KytSdkCommSvc::set_client_callback([](ClientData*) -> int32_t { throw std::exception(); }, false);
  EXPECT_EQ(tell("three"), 0);
  EXPECT_TRUE(KytSdkCommSvc::send_waiting_data()) << "the pass goes on";
  KytSdkCommSvc::set_client_callback(take, false);

  const std::string longest(65535, 'x');
  fail_allocation(1);
  EXPECT_EQ(tell(longest), 4);
  for (int i = 0; i < 15; ++i) EXPECT_EQ(tell(longest), 0);
  EXPECT_EQ(tell(longest), 4) << "a MiB waits";
  for (int i = 0; i < 15; ++i) EXPECT_TRUE(KytSdkCommSvc::send_waiting_data());
  EXPECT_FALSE(KytSdkCommSvc::send_waiting_data());
  EXPECT_EQ(tell("four"), 0);
  EXPECT_TRUE(KytSdkCommSvc::send_waiting_data());
}

}  // namespace
}  // namespace kyt_sdk_impl
