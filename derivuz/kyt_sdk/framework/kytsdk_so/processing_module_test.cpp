// All modules belong to the process, and finish() ends them for good. So each test runs in a
// process of its own.
//
// Most of the modules are made of testing/modules/probe.cpp, which also tells what a module with a
// name such as "stubborn" does wrong.
#include "derivuz/kyt_sdk/framework/kytsdk_so/processing_module.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <functional>

#include "commlib/qollib/os/file/drive_root.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/config_loading.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "testing/files/temp_root.h"
#include "testing/log_lines.h"
#include "testing/modules/module_files.h"
#include "testing/process/allocations.h"
#include "testing/process/few_descriptors.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using Events = std::vector<std::string>;
using ProbeMessage = std::function<int32_t(const char* name)>;

constexpr KytSdkModuleId kModule = kPbcModule;

// The process that loads the modules, with an empty configuration folder.
class Host {
 public:
  static void reload_with(const std::vector<ModuleEntry>& modules) {
    put_in_folder({{"kyt_sdk_conf.xml", config_with(modules)}});
    KytSdkFramework::init_conf();
    KytSdkSoMgr::reload();
  }

  // Puts a module into the folder and into the settings, as the backend does it.
  static void install(const std::string& bytes) {
    put_in_folder({{"pbc.so", bytes}});
    reload_with({{"pbc", "pbc.so"}});
  }

  static KytSdkSoMgr::Answer run_inside(ProbeMessage message) {
    return KytSdkSoMgr::proc_client_msg(kModule, &message);
  }

  static std::string who_answers() {
    std::string name = "nobody";
    run_inside([&](const char* own) { return name = own, 0; });
    return name;
  }

  static uint64_t counted(KytSdkStatId id, uint32_t sub_id = kModule) {
    return KytSdkReporter::instance().value(id, 0, sub_id);
  }

  // What the test's modules have logged since the last call. Only they log at level 6, fatal.
  Events events() {
    const auto lines = log_.lines();
    Events events;
    for (; seen_ < lines.size(); ++seen_)
      if (lines[seen_].starts_with("6 ")) events.push_back(lines[seen_].substr(2));
    return events;
  }

  size_t times_logged(const std::string& text) const {
    return std::ranges::count_if(
        log_.lines(), [&](const std::string& line) { return line.find(text) != line.npos; });
  }

 private:
  TempRoot root_;
  LogLines log_;
  size_t seen_ = 0;
};

void with_host(const std::function<void(Host&)>& test) {
  in_fresh_process([&] {
    Host host;
    test(host);
  });
}

TEST(ModuleHost, FollowsTheConfigurationAndTheFiles) {
  with_host([](Host& host) {
    const std::string cfg = QOL_OS::native_path(KytSdkFileUtility::get_file_full_name("a.cfg"));
    const std::vector<ModuleEntry> a = {{"pbc", "a.so", "a.cfg"}};
    const struct {
      const char* behaviour;
      Files files;
      std::vector<ModuleEntry> modules;
      Events events;
      const char* answers;
    } kSteps[] = {
        {"a file that the settings don't name", {{"a.so", probe_named("A")}}, {}, {}, "nobody"},
        {"the settings name it", {}, a, {"A: init " + cfg}, "A"},
        {"a reload with the same file", {}, a, {"A: update_conf " + cfg}, "A"},
        {"a new build of the file",
         {{"a.so", probe_named("B")}},
         a,
         {"A: fini", "B: init " + cfg},
         "B"},
        {"a name without a file", {}, {{"pbc", "none.so"}}, {}, "B"},
        {"a name outside the folder", {}, {{"pbc", "../kytsdk_cfg/a.so"}}, {}, "B"},
        {"switched off", {}, {{"pbc", "a.so", "", false}}, {"B: fini"}, "nobody"},
        {"on again, without settings", {}, {{"pbc", "a.so"}}, {"B: init"}, "B"},
        {"the settings no longer name it", {}, {}, {"B: fini"}, "nobody"},
        {"a name that no feature has", {}, {{"chess", "a.so"}}, {}, "nobody"},
        {"the name of another feature", {}, {{"uidc", "a.so"}}, {"B: init"}, "nobody"},
    };
    for (const auto& step : kSteps) {
      SCOPED_TRACE(step.behaviour);
      put_in_folder(step.files);
      host.reload_with(step.modules);
      EXPECT_EQ(host.events(), step.events);
      EXPECT_EQ(host.who_answers(), step.answers);
    }
    EXPECT_EQ(host.counted(KytSdkStatId::kModuleUpdateFailed), 2u);
    EXPECT_EQ(host.times_logged("invalid so id: -2"), 1u);
    EXPECT_EQ(files_in(kModuleFolder).size(), 3u) << "the module, the settings and the lock";
  });
}

TEST(ModuleHost, TreatsARenamedFileAsANewOne) {
  with_host([](Host& host) {
    host.install(probe_named("A"));
    const std::filesystem::path folder = QOL_OS::native_path(kModuleFolder);
    std::filesystem::rename(folder / "pbc.so", folder / "new.so");
    host.reload_with({{"pbc", "new.so"}});
    EXPECT_EQ(host.events(), (Events{"A: init", "A: fini", "A: init"}));
  });
}

TEST(ModuleHost, DoesWithoutABadFileAndTakesAGoodOneAfterwards) {
  std::string without_entry = probe_named("A");
  without_entry.replace(without_entry.find("init_so"), 7, "init_no");
  const struct {
    const char* behaviour;
    Files files;
    const char* result;
    uint64_t load_failures;
    Events events;
  } kCases[] = {
      {"missing", {}, "50431250", 0, {}},
      {"empty", {{"pbc.so", ""}}, "50431256", kModule, {}},
      {"not a library", {{"pbc.so", "<html>"}}, "50431256", kModule, {}},
      {"no init_so", {{"pbc.so", without_entry}}, "50431257", 0, {}},
      {"init_so returns null", {{"pbc.so", probe_named("null")}}, "50431257", 0, {}},
      {"init refuses",
       {{"pbc.so", probe_named("refuses")}},
       "50431251",
       0,
       {"refuses: init", "refuses: fini"}},
      {"init throws",
       {{"pbc.so", probe_named("throws")}},
       "50431251",
       0,
       {"throws: init", "throws: fini"}},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    with_host([&](Host& host) {
      put_in_folder(c.files);
      host.reload_with({{"pbc", "pbc.so"}});
      EXPECT_EQ(host.who_answers(), "nobody");
      EXPECT_EQ(host.events(), c.events);
      EXPECT_EQ(host.times_logged(std::string("id: 2, name: pbc.so, ret: ") + c.result), 1u);
      EXPECT_EQ(host.counted(KytSdkStatId::kModuleInitFailed), 1u);
      EXPECT_EQ(host.counted(KytSdkStatId::kModuleLoadFailed, 0), c.load_failures);
      host.install(probe_named("good"));
      EXPECT_EQ(host.who_answers(), "good");
    });
  }
}

TEST(ModuleHost, EndsTheOldModuleBeforeItTriesTheNew) {
  with_host([](Host& host) {
    host.install(probe_named("stubborn"));
    KytSdkSoMgr::reload();
    EXPECT_EQ(host.counted(KytSdkStatId::kModuleConfigurationRefused, 0), 1u);
    EXPECT_EQ(host.who_answers(), "stubborn");

    host.install("no library");
    EXPECT_EQ(host.times_logged("so fini fail"), 1u);
    EXPECT_EQ(host.counted(KytSdkStatId::kModuleUpdateFailed), 2u);
    EXPECT_EQ(host.who_answers(), "nobody");
  });
}

TEST(ModuleHost, GivesEachVersionThePluginsData) {
  with_host([](Host& host) {
    char data[] = "data";
    EXPECT_EQ(KytSdkSoMgr::proc_init(kModule, data), std::nullopt);
    host.install(probe_named("A"));
    KytSdkSoMgr::reload();
    EXPECT_EQ(host.events(), (Events{"A: init", "A: plugin_init data", "A: update_conf"}));

    host.install(probe_named("picky"));
    EXPECT_EQ(host.times_logged("so init() result: 5"), 1u);
    EXPECT_EQ(KytSdkSoMgr::proc_init(kModule, nullptr), 5);
    EXPECT_EQ(host.events(), (Events{"A: fini", "picky: init", "picky: plugin_init data",
                                     "picky: plugin_init data"}));
  });
}

TEST(ModuleHost, PutsAReloadOffWhileACallStaysInside) {
  with_host([](Host& host) {
    host.install(probe_named("A"));
    host.run_inside([&](const char*) {
      host.install(probe_named("B"));
      EXPECT_EQ(host.who_answers(), "nobody");
      return 0;
    });
    EXPECT_EQ(host.events(), (Events{"A: init"}));
    KytSdkSoMgr::catch_up();
    KytSdkSoMgr::catch_up();
    EXPECT_EQ(host.events(), (Events{"A: fini", "B: init"}));
    EXPECT_EQ(host.who_answers(), "B");
  });
}

TEST(ModuleHost, PutsAReloadOffWhileTheFolderIsLocked) {
  with_host([](Host& host) {
    host.install(probe_named("A"));
    put_in_folder({{"pbc.so", probe_named("B")}});
    QOL_File_Lock lock;
    ASSERT_EQ(lock.open(KytSdkFileUtility::kLockFile, O_RDWR, 0), 0);
    lock.lock_write();
    KytSdkSoMgr::reload();
    EXPECT_EQ(host.who_answers(), "A");
    lock.unlock();
    KytSdkSoMgr::catch_up();
    EXPECT_EQ(host.who_answers(), "B");
  });
}

TEST(ModuleHost, TriesAgainAfterALackOfDescriptors) {
  for (const int left : {0, 1, 2}) {
    with_host([left](Host& host) {
      host.reload_with({{"pbc", "pbc.so"}});
      put_in_folder({{"pbc.so", probe_named("A")}});
      {
        const FewDescriptors few(left);
        KytSdkSoMgr::reload();
      }
      EXPECT_EQ(host.who_answers(), "nobody") << left;
      KytSdkSoMgr::catch_up();
      EXPECT_EQ(host.who_answers(), "A");
    });
  }
}

TEST(ModuleHost, TriesAModuleAgainThatFoundNoMemory) {
  with_host([](Host& host) {
    host.install(probe_named("hungry"));
    host.events();
    KytSdkSoMgr::catch_up();
    EXPECT_EQ(host.events(), (Events{"hungry: init", "hungry: fini"}));
    host.install(probe_named("throws"));
    host.events();
    KytSdkSoMgr::catch_up();
    EXPECT_EQ(host.events(), Events{});
  });
}

TEST(ModuleHost, TakesAnExceptionForNoAnswer) {
  with_host([](Host& host) {
    host.install(probe_named("A"));
    for (int i = 0; i < 3; ++i)
      EXPECT_EQ(host.run_inside([](const char*) -> int32_t { throw 7; }), std::nullopt);
    EXPECT_EQ(host.times_logged("not a std::exception"), 1u);
    host.install(probe_named("B"));
    EXPECT_EQ(host.who_answers(), "B");
  });
}

TEST(ModuleHost, PassesACallWithoutAllocating) {
  with_host([](Host& host) {
    host.install(probe_named("A"));
    ProbeMessage message = [](const char*) { return 42; };
    KytSdkSoMgr::proc_client_msg(kModule, &message);
    const int before = allocations();
    const KytSdkSoMgr::Answer answer = KytSdkSoMgr::proc_client_msg(kModule, &message);
    EXPECT_EQ(allocations(), before);
    EXPECT_EQ(answer, 42);
  });
}

TEST(ModuleHost, BeginsAnewAfterAStartThatFailed) {
  with_host([](Host& host) {
    host.install(probe_named("A"));
    KytSdkSoMgr::unload_all();
    KytSdkSoMgr::reload();
    EXPECT_EQ(host.events(), (Events{"A: init", "A: fini", "A: init"}));
  });
}

TEST(ModuleHost, EndsAModuleOnceAndForGood) {
  with_host([](Host& host) {
    host.install(probe_named("stubborn"));
    EXPECT_EQ(KytSdkSoMgr::proc_finish(kModule), 3);
    EXPECT_EQ(KytSdkSoMgr::proc_finish(kModule), std::nullopt);
    KytSdkSoMgr::finish();
    host.install(probe_named("B"));
    EXPECT_EQ(KytSdkSoMgr::proc_init(kModule, nullptr), std::nullopt);
    EXPECT_EQ(host.who_answers(), "nobody");
    EXPECT_EQ(host.events(), (Events{"stubborn: init", "stubborn: fini"}));
  });
}

TEST(ModuleHost, EndsAModuleWhenTheCallThatAskedForItReturns) {
  with_host([](Host& host) {
    host.install(probe_named("A"));
    host.run_inside([&](const char*) {
      KytSdkSoMgr::finish();
      EXPECT_EQ(host.events(), (Events{"A: init"}));
      return 0;
    });
    EXPECT_EQ(host.events(), (Events{"A: fini"}));
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
