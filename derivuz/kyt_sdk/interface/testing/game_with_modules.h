// play() runs a game in a process of its own, with a backend. The library finds the given files in
// its configuration folder, and the given modules in its settings. It has no thread for proc(): the
// test calls library->proc().
//
//   play({{"pbc.so", built_module("pbc")}}, {{"pbc", "pbc.so"}}, [](GameWithModules& game) {
//     EXPECT_EQ(kyt_sdk_get_pbc_interf(nullptr)->trans_proto_data(&data), 0);
//   });
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>

#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "derivuz/kyt_sdk/framework/update/reload.h"
#include "derivuz/kyt_sdk/plugins/by_module/light_feature_plugin.h"
#include "derivuz/kyt_sdk/plugins/by_module/pbc_plugin.h"
#include "derivuz/kyt_sdk/uic/uic_plugin.h"
#include "include/kyt_sdk/kyt_sdk.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/eventually.h"
#include "testing/files/temp_root.h"
#include "testing/modules/module_files.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {

class GameWithModules {
 public:
  static constexpr uint32_t kGameId = 1234;
  static constexpr KytSdkAccount kAnn = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, kGameId, 5, 0, 6, {}};

  GameWithModules(const Files& files, const std::vector<ModuleEntry>& modules) {
    KytSdkPbcPlugin::instance();  // the first call of each instance() registers the plugin
    KytSdkLightFeaturePlugin::instance();
    KytSdkUicPlugin::instance();
    put_in_folder(files);
    configure(modules, "");
    const KytSdkInitInfo game = {nullptr, kGameId, "token"};
    const std::string ip = backend.ip();
    const KytSdkProxyDomainInfo domains = {ip.c_str(), ip.c_str(), nullptr, nullptr};
    library = kyt_sdk_init_with_domain_and_proc_interf(&game, &domains);
  }
  ~GameWithModules() { kyt_sdk_release_busi_interf(); }

  // Writes new settings, and loads them as after a download. `more` is XML with further settings.
  static void change(const std::vector<ModuleEntry>& modules, const std::string& more = "") {
    configure(modules, more);
    KytSdkCfgTask::instance().set_file_update_flags();
    KytSdkFramework::reload_changed_files();
  }

  // Each waits until the text stands in the log or in the bills. Returns false if it doesn't come.
  static bool has_logged(const std::string& text) { return comes_to_hold("kyt_sdk.log", text); }
  static bool has_billed(const std::string& text) { return comes_to_hold("kyt_sdk_bill", text); }

  static uint64_t counted(KytSdkStatId id, uint32_t sub_id = 0) {
    return KytSdkReporter::instance().value(id, kGameId, sub_id);
  }

  // Waits for a message with this command, and returns the first one. Returns an empty message if
  // none comes.
  WireMessage at_backend(uint32_t command) {
    WireMessage found;
    eventually([&] {
      const auto all = backend.wait_for_messages(0);
      const auto first = std::ranges::find(all, command, &WireMessage::command);
      if (first != all.end()) found = *first;
      return first != all.end();
    });
    return found;
  }

  TempRoot root;
  StandInBackend backend;
  const KytSdkCommInterf* library;

 private:
  static void configure(const std::vector<ModuleEntry>& modules, const std::string& more) {
    // Logs information and errors, and writes the bills into a file.
    const std::string log =
        "<log_config_><log_level_>3</log_level_><bill_output_>2</bill_output_></log_config_>";
    put_in_folder({{"kyt_sdk_conf.xml", config_with(modules, log + more)}});
  }

  // Looks in all files whose names begin with `file`. C:\TEMP is a folder in `root`.
  static bool comes_to_hold(const std::string& file, const std::string& text) {
    return eventually([&] {
      return std::ranges::any_of(files_in("C:\\TEMP"), [&](const auto& other) {
        return other.first.starts_with(file) && other.second.find(text) != std::string::npos;
      });
    });
  }
};

inline void play(const Files& files, const std::vector<ModuleEntry>& modules,
                 const std::function<void(GameWithModules&)>& test) {
  in_fresh_process([&] {
    GameWithModules game(files, modules);
    ASSERT_NE(game.library, nullptr);
    // Ends the configuration thread: its reports would set the counters to 0.
    KytSdkCfgTask::instance().fini();
    test(game);
  });
}

}  // namespace kyt_sdk_impl
