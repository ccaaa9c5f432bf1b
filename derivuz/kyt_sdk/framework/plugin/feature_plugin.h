// FeaturePlugin: the base of the small plugins. A plugin adds only how it handles its messages.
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

// What a plugin returns and logs when it is not initialised, or gets no message.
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
  using Message = PluginMessage;  // ask() (plugin_calls.h) takes only this type

  static Plugin& instance() {
    static Plugin* const plugin = new Plugin;  // never destroyed: the game may still call at exit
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

  // Logs the function's plain name. calling_function() would add the parameters of the template.
  static int32_t refuse(int32_t result, const char* reason,
                        const char* function = __builtin_FUNCTION()) {
    SDK_LOG_AS_LIMITED(kLogError, function, "%s", reason);
    return result;
  }

  const PluginRefusals refusals_;
};

}  // namespace kyt_sdk_impl
