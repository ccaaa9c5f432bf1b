// Modules that come from the backend while the game runs. All of them are builds of the probe
// (testing/modules/probe.cpp), which aborts the process when it is called at the wrong time.
#include <thread>

#include "derivuz/kyt_sdk/framework/update/download/config_query.h"
#include "derivuz/kyt_sdk/framework/update/download/file_update.h"
#include "derivuz/kyt_sdk/interface/testing/game_with_modules.h"
#include "testing/backend/file_announcer.h"
#include "testing/hand_moved_clock.h"

namespace kyt_sdk_impl {
namespace {

using namespace std::chrono_literals;

const std::vector<ModuleEntry> kModule = {{"pbc", "pbc.so"}};

// Returns the number of the build that answers, or nothing if no module does. A message to the
// probe is a function, which the probe calls with its own name. Here, its name is that number.
KytSdkSoMgr::Answer ask_probe() {
  std::function<int32_t(const char*)> message = [](const char* name) { return atoi(name); };
  return KytSdkSoMgr::proc_client_msg(kPbcModule, &message);
}

// What the configuration thread does every half a minute.
void download(KnownFiles* known) {
  const auto response = std::make_unique<ConfigQueryRsp>();
  ASSERT_TRUE(check_if_need_update_cfg(*known, response.get()));
  do_update_cfg_file(*response, known, [] {});
  KytSdkCfgTask::instance().set_file_update_flags();
}

// Once a second, proc() looks whether a download has brought new files.
bool answers_next_second(int build, GameWithModules& game, HandMovedClock& clock) {
  clock.set_wall(std::chrono::seconds(clock.wall().seconds() + 1));
  game.library->proc();
  return ask_probe() == build;
}

// The library puts the replacement off while a call stays inside the module, as when the system has
// paused that thread. So this may take more than one second of the clock.
bool comes_to_answer(int build, GameWithModules& game, HandMovedClock& clock) {
  return eventually([&] { return answers_next_second(build, game, clock); });
}

class ModuleDownload : public testing::TestWithParam<const char*> {};

// The probe aborts if its fini() is called while a thread is inside, or if a call comes after that.
TEST_P(ModuleDownload, ReplacesItFiftyTimesWhileEightThreadsCallIt) {
  in_fresh_process([] {
    HandMovedClock clock;
    GameWithModules game({{"pbc.so", probe_named("0", GetParam())}}, kModule);
    HttpServer web;
    FileAnnouncer files(game.backend, web);

    std::atomic<int> in_force{0};
    std::atomic<int> last_answer{-1};
    std::vector<std::jthread> callers;
    for (int i = 0; i < 8; ++i) {
      callers.emplace_back([&](std::stop_token stop) {
        for (; !stop.stop_requested(); std::this_thread::yield()) {
          const int oldest = in_force;
          const auto build = ask_probe();
          if (!build) continue;
          ASSERT_TRUE(build >= oldest && build <= in_force + 1) << *build << " after " << oldest;
          last_answer = *build;
        }
      });
    }

    KnownFiles known;
    for (int build = 1; build <= 50; ++build) {
      files.announce("pbc.so", probe_named(std::to_string(build), GetParam()));
      download(&known);
      ASSERT_TRUE(comes_to_answer(build, game, clock)) << build;
      in_force = build;
      ASSERT_TRUE(eventually([&] { return last_answer == build; }));
    }
    EXPECT_EQ(files_in(kModuleFolder).size(), 4u) << "two builds, the settings, the lock";

    callers.clear();
    files.announce("pbc.so", probe_named("51", GetParam()));
    download(&known);
    EXPECT_TRUE(answers_next_second(51, game, clock)) << "with nobody inside";
  });
}

INSTANTIATE_TEST_SUITE_P(Of, ModuleDownload, testing::Values("probe", "resident_probe"),
                         [](const auto& info) { return std::string(info.param); });

// Static objects are destroyed in the reverse order of their construction, so those of a module
// that is loaded late are destroyed first. The probe aborts if that happens before its fini().
TEST(LateModule, IsEndedBeforeItsStaticObjectsWhenTheGameExitsWithoutARelease) {
  in_fresh_process([] {
    static HandMovedClock clock;
    static GameWithModules game({}, {});  // its destructor releases the library, but comes too late
    HttpServer web;
    FileAnnouncer files(game.backend, web);
    files.announce("pbc.so", probe_named("7"));
    files.announce("kyt_sdk_conf.xml", config_with(kModule));
    clock.advance(5s);  // the configuration thread looks for files for the first time by then
    EXPECT_TRUE(comes_to_answer(7, game, clock));
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
