// A plugin that calls the game back in every pass of the proc loop. So a test that loads the
// library can try anything inside of a callback.
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"

namespace kyt_sdk_impl {
namespace {

struct CallbackPlugin : IKytSdkPlugin {
  static constexpr auto kUnusedId = static_cast<KytSdkPluginId>(12);

  CallbackPlugin() : IKytSdkPlugin(kUnusedId) {}
  int32_t init(void*) override { return 0; }
  int32_t on_client_msg(void*) override { return 0; }
  int32_t on_server_msg(const ServerMsgFrame&) override { return 0; }
  void proc() override {
    if (const Callback call_game = callback()) call_game(nullptr);
  }
  int32_t finish() override { return 0; }
};

}  // namespace

IKytSdkPlugin* callback_plugin = new CallbackPlugin;

}  // namespace kyt_sdk_impl
