// FeaturePlugin: what all small plugins have in common, so that each says only what is its own.
//
//   class KytSdkWlaxPlugin final
//       : public FeaturePlugin<KytSdkWlaxPlugin, KytSdkPluginId::kEventLog, WlaxPluginMsg> {
//     friend FeaturePlugin;
//     KytSdkWlaxPlugin() : FeaturePlugin({50432001, 50432002}) {}
//     int32_t from_game(WlaxPluginMsg& event) override;
//   };
//
// from_game() and from_backend() are only called between init() and finish().
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"

namespace kyt_sdk_impl {

// What a plugin answers, and logs, when it can't even look at a message.
struct PluginRefusals {
  int32_t not_inited;
  int32_t no_message;
  const char* not_inited_text = "need init first";
  const char* no_message_text = "notify data is NULL";
};

template <class Plugin, KytSdkPluginId plugin_id, class PluginMessage>
class FeaturePlugin : public IKytSdkPlugin {
 public:
  static constexpr KytSdkPluginId kId = plugin_id;
  using Message = PluginMessage;  // what ask() may bring

  static Plugin& instance() {
    static Plugin* const plugin = new Plugin;  // threads of the game may always call
    return *plugin;
  }

  int32_t init(void*) override {
    set_inited();
    return 0;
  }

  int32_t on_client_msg(void* message) final {
    if (!is_inited()) return refuse(refusals_.not_inited, refusals_.not_inited_text);
    if (!message) return refuse(refusals_.no_message, refusals_.no_message_text);
    return from_game(*static_cast<Message*>(message));
  }

  int32_t on_server_msg(const ServerMsgFrame& message) final {
    if (!is_inited()) return refuse(refusals_.not_inited, refusals_.not_inited_text);
    return from_backend(*message.frame, *message.account);
  }

  int32_t finish() override {
    set_finished();
    return 0;
  }

 protected:
  explicit FeaturePlugin(PluginRefusals refusals) : IKytSdkPlugin(kId), refusals_(refusals) {}

 private:
  virtual int32_t from_game(Message& message) = 0;
  virtual int32_t from_backend(const Comm_App_Frame&, const AccountRecord&) { return 0; }

  // The name alone: calling_function() would have the parameters of the template in it.
  static int32_t refuse(int32_t result, const char* reason,
                        const char* function = __builtin_FUNCTION()) {
    SDK_LOG_AS_LIMITED(kLogError, function, "%s", reason);
    return result;
  }

  const PluginRefusals refusals_;
};

}  // namespace kyt_sdk_impl
