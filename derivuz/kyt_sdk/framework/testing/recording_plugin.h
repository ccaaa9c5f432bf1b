// RecordingPlugin: a plugin for tests, which records its calls.
//
//   RecordingPlugin plugin(KytSdkPluginId::kPbc);
//   ...
//   EXPECT_EQ(plugin.calls(), (Calls{"init", "proc"}));
//
// When a RecordingPlugin is destroyed, the plugin manager forgets all plugins.
#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "commlib/comm/frame/app_frame.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"

namespace kyt_sdk_impl {

using Calls = std::vector<std::string>;

class RecordingPlugin : public IKytSdkPlugin {
 public:
  explicit RecordingPlugin(KytSdkPluginId id) : IKytSdkPlugin(id) {}
  explicit RecordingPlugin(uint32_t id) : RecordingPlugin(static_cast<KytSdkPluginId>(id)) {}
  ~RecordingPlugin() override { KytSdkPluginMgr::instance().finish(); }

  int32_t result = 0;             // what the calls return
  std::function<void()> on_proc;  // stands for a callback of the game
  std::function<void(const ServerMsgFrame&)> on_frame;
  std::function<void()> on_update_conf;
  std::function<void()> on_init;

  // The calls since calls() was last called.
  Calls calls() {
    const std::lock_guard guard(mutex_);
    return std::exchange(calls_, {});
  }

  int32_t init(void*) override {
    if (on_init) on_init();
    return note("init");
  }
  int32_t on_client_msg(void* message) override {
    return note("client " + std::string(static_cast<const char*>(message)));
  }
  int32_t on_server_msg(const ServerMsgFrame& message) override {
    if (on_frame) on_frame(message);
    const auto body = message.frame->appdata();
    return note("server " + std::to_string(message.frame->frame_command_) + " " +
                std::string(body.begin(), body.end()));
  }
  int32_t update_conf() override {
    if (on_update_conf) on_update_conf();
    return note("update_conf");
  }
  void proc() override {
    note("proc");
    if (on_proc) on_proc();
  }
  int32_t stop() override { return note("stop"); }
  int32_t finish() override { return note("finish"); }

 private:
  int32_t note(std::string call) {
    const std::lock_guard guard(mutex_);
    calls_.push_back(std::move(call));
    return result;
  }

  std::mutex mutex_;
  Calls calls_;
};

}  // namespace kyt_sdk_impl
