#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"

#include <gtest/gtest.h>

#include <list>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/testing/recording_plugin.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

KytSdkPluginMgr& manager() { return KytSdkPluginMgr::instance(); }

TEST(PluginRegistration, IsCheckedForIdsThatAreInvalidOrRepeated) {
  struct Case {
    const char* behaviour;
    std::vector<uint32_t> ids;
    int32_t result;
    const char* line;
  };
  const Case kCases[] = {
      {"all is well", {1, 7, 20}, 0, "the count of registered plugins is: 3"},
      {"none at all", {}, kPluginNotRegistered, "no plugin registered"},
      {"one id twice", {7, 3, 7}, kPluginIdRepeated, "the repeated plugin ids are 7|"},
      {"ids that don't exist", {0, 21, 7, 7}, kPluginIdInvalid, "the invalid plugin ids are 0|21|"},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    std::list<RecordingPlugin> plugins;
    for (const uint32_t id : c.ids) plugins.emplace_back(id);
    const LogLines log;
    EXPECT_EQ(manager().check_plugins(), c.result);
    EXPECT_NE(log.lines().at(0).find(c.line), std::string::npos) << log.lines().at(0);
  }
}

int32_t first_callback(void*) { return 1; }
int32_t second_callback(void*) { return 2; }

TEST(PluginActivation, CallsInitEachTimeAndKeepsTheCallback) {
  RecordingPlugin plugin(KytSdkPluginId::kPbc);
  EXPECT_EQ(manager().get_active_plugin(5), nullptr);

  EXPECT_EQ(manager().activate_plugin(5, first_callback, nullptr), 0);
  EXPECT_EQ(manager().get_active_plugin(5), &plugin);
  EXPECT_EQ(manager().activate_plugin(5, nullptr, nullptr), 0);
  EXPECT_EQ(plugin.callback(), first_callback);

  plugin.result = 9;
  EXPECT_EQ(manager().activate_plugin(5, second_callback, nullptr), kPluginInitFailed);
  EXPECT_EQ(manager().get_active_plugin(5), &plugin) << "it was active before";
  EXPECT_EQ(plugin.callback(), second_callback);
  EXPECT_EQ(plugin.calls(), (Calls{"init", "init", "init"}));
}

TEST(PluginActivation, RefusesWhatIsNotThere) {
  const RecordingPlugin plugin(KytSdkPluginId::kPbc);
  EXPECT_EQ(manager().activate_plugin(0, nullptr, nullptr), kPluginIdInvalid);
  EXPECT_EQ(manager().activate_plugin(21, nullptr, nullptr), kPluginIdInvalid);
  EXPECT_EQ(manager().activate_plugin(6, nullptr, nullptr), kPluginNotRegistered);
  for (const int32_t id : {-2, 0, 6, 21}) EXPECT_EQ(manager().get_active_plugin(id), nullptr);
}

TEST(PluginActivation, IsTakenBackWhenTheReleaseCameMeanwhile) {
  for (const bool release_is_over : {true, false}) {
    RecordingPlugin plugin(KytSdkPluginId::kPbc);
    plugin.on_init = [=] {
      manager().stop();
      if (release_is_over) manager().finish();
    };
    EXPECT_EQ(manager().activate_plugin(5, nullptr, nullptr), kPluginNotRegistered);
    EXPECT_EQ(manager().get_active_plugin(5), nullptr);
    EXPECT_EQ(plugin.calls(), (Calls{"init", "stop"}));
  }
}

TEST(Plugins, AreCalledWhileTheyAreActive) {
  RecordingPlugin active(KytSdkPluginId::kPbc);
  RecordingPlugin unused(KytSdkPluginId::kTicket);
  manager().activate_plugin(5, nullptr, nullptr);
  const LogLines log(QOL_LIB::kLogInfo);
  manager().reload();
  ASSERT_EQ(log.lines().size(), 1u);
  EXPECT_TRUE(log.lines()[0].ends_with("skip no-active plugin(20) when reload")) << log.text();
  manager().stop();
  EXPECT_EQ(active.calls(), (Calls{"init", "update_conf", "stop"}));

  manager().finish();
  manager().reload();
  EXPECT_EQ(manager().get_active_plugin(5), nullptr);
  EXPECT_EQ(manager().activate_plugin(5, nullptr, nullptr), kPluginNotRegistered);
  EXPECT_EQ(active.calls(), Calls{});
  EXPECT_EQ(unused.calls(), Calls{});
}

TEST(PluginProc, RunsAsOftenAsTheConfigurationSays) {
  struct Case {
    const char* behaviour;
    uint32_t interval;
    std::vector<int> passes;  // when they come, in milliseconds
    size_t calls;
  };
  const Case kCases[] = {
      {"every pass is late enough", 1, {0, 1, 2, 3}, 4},
      {"about every third pass", 10, {0, 4, 8, 12, 16, 20, 24}, 3},
      {"never", 0, {0, 100, 200}, 0},
      {"the clock goes back", 10, {5000, 10, 15, 20}, 3},
  };
  int32_t start = 1797066193;
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    auto settings = default_config();
    settings->base_config_.plugin_proc_interval_ = c.interval;
    set_config(settings);
    RecordingPlugin plugin(KytSdkPluginId::kPbc);
    manager().activate_plugin(5, nullptr, nullptr);
    plugin.calls();

    for (const int pass : c.passes)
      manager().proc(QOL_Time_Value(start) + QOL_Time_Value(std::chrono::milliseconds(pass)));
    EXPECT_EQ(plugin.calls().size(), c.calls);
    start += 1000;
  }
  set_config(default_config());
}

}  // namespace
}  // namespace kyt_sdk_impl
