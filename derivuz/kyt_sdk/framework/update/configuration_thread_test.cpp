#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <thread>

#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/connection/connection_table.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/link/testing/sent_messages.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/eventually.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/network/fixed_resolver.h"
#include "testing/network/loopback_tcp.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using std::chrono::seconds;

// The version reports that wait to be sent.
size_t version_reports() {
  const auto messages = take_sent_messages();
  return std::ranges::count(messages, commands::kVersionReport, &WireMessage::command);
}

// Whether a pass begins within `patience`. Each pass counts kVocabularyKind after it has sent its
// reports, and before it looks for files.
bool works_within(std::chrono::milliseconds patience) {
  auto& reporter = KytSdkReporter::instance();
  for (int i = 0; i < patience.count(); ++i) {
    if (reporter.value(KytSdkStatId::kVocabularyKind, 0, 2) > 0) {
      reporter.take_values();
      return true;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return false;
}

seconds first_wait(const LogLines& log) {
  constexpr std::string_view kText = "wait time: ";
  std::string text;
  EXPECT_TRUE(eventually([&] { return (text = log.text()).find(kText) != text.npos; }));
  return seconds(atoi(text.c_str() + text.find(kText) + kText.size()));
}

// Starts the thread, and waits for its first pass.
void start_and_work(HandMovedClock& clock) {
  const LogLines log(QOL_LIB::kLogInfo);
  EXPECT_EQ(KytSdkCfgTask::instance().start_task(), 0);
  clock.advance(first_wait(log));
  EXPECT_TRUE(works_within(seconds(100)));
}

void end_thread() {
  // On a busy machine, the thread may need longer than fini() waits.
  while (KytSdkCfgTask::instance().fini() != 0) {
  }
}

TEST(CfgTask, WorksEveryHalfMinuteUntilItEnds) {
  in_fresh_process([] {
    const ProxyDomains domains = {"127.0.0.1", "", "", ""};
    KytSdkEnvironmentControler::instance().set_customized_domain_and_network(domains, 1);
    KytSdkBusMgr::instance().init();
    // Each look at this clock moves it on a little, so no wait for the backend can last for ever.
    HandMovedClock clock(std::chrono::microseconds(1));
    const LogLines log(QOL_LIB::kLogInfo);
    const auto settings = default_config();
    settings->base_config_.report_version_interval_ = UINT32_MAX;  // still, the first report comes
    set_config(settings);
    auto& task = KytSdkCfgTask::instance();
    EXPECT_EQ(task.start_task(), 0);

    struct Case {
      const char* behaviour;
      seconds after;
      bool works;
      size_t version_reports;
    };
    const Case kCases[] = {
        {"the first pass comes after the few seconds that the log tells", first_wait(log), true, 1},
        {"then the thread waits", seconds(29), false, 0},
        {"the next pass comes after half a minute", seconds(1), true, 0},
        {"a day later, the version is reported again", seconds(86400), true, 1},
    };
    for (const Case& c : kCases) {
      clock.advance(c.after);
      // The short patience is only for the case in which no pass may come.
      EXPECT_EQ(works_within(seconds(c.works ? 100 : 1)), c.works) << c.behaviour;
      EXPECT_EQ(version_reports(), c.version_reports) << c.behaviour;
      set_config(default_config());
    }

    end_thread();
    EXPECT_EQ(task.start_task(), 0) << "once in a process: nothing starts";
    EXPECT_EQ(task.fini(), 0);
  });
}

// The backend may have moved, or the name server may be ready later than the game.
TEST(CfgTask, LooksForTheBackendEveryFiveSecondsWhileItIsNotConnected) {
  in_fresh_process([] {
    static std::atomic<int> look_ups;
    const FixedResolver unknown(FixedResolver::Names{}, [] { ++look_ups; });
    const ProxyDomains domains = {"data.test", "", "", ""};
    KytSdkEnvironmentControler::instance().set_customized_domain_and_network(domains, 1);
    KytSdkBusMgr::instance().init();
    set_config(default_config());
    HandMovedClock clock(std::chrono::microseconds(1));
    start_and_work(clock);
    int before = look_ups;
    clock.advance(seconds(5));
    EXPECT_FALSE(works_within(seconds(1)));
    EXPECT_EQ(look_ups, before) << "no connection is broken";

    KytSdkEventHandlerMgr::instance().init_connect();  // in vain, since no address is known
    EXPECT_FALSE(works_within(seconds(1)));
    EXPECT_EQ(look_ups, before) << "all games lose a backend at once, but don't ask at once";
    for (int look = 0; look < 3; ++look) {
      before = look_ups;
      clock.advance(seconds(5));
      EXPECT_TRUE(eventually([&] { return look_ups > before; }));
    }
    EXPECT_FALSE(works_within(seconds(1))) << "there is nobody to ask for new files";

    const FixedResolver known(FixedResolver::Names{{"data.test", {"127.0.0.1"}}});
    clock.advance(seconds(5));
    EXPECT_TRUE(works_within(seconds(100)));
    end_thread();
  });
}

// A game that names no proxies has two names to try: one for each network.
TEST(CfgTask, LooksForTheBackendInBothNetworks) {
  in_fresh_process([] {
    const FixedResolver unknown{FixedResolver::Names{}};
    KytSdkBusMgr::instance().init();
    set_config(default_config());
    HandMovedClock clock(std::chrono::microseconds(1));
    start_and_work(clock);
    KytSdkEventHandlerMgr::instance().init_connect();  // in vain, since no address is known
    const LoopbackListener proxy(9000);
    const FixedResolver known({{"data.net.invalid", {proxy.address().ip_text()}}});
    clock.advance(seconds(5));
    EXPECT_TRUE(works_within(seconds(100)));
    end_thread();
  });
}

// A reply may bring several files, one after the other, and each of them sets the flag.
TEST(CfgTask, TellsOnceThatAReloadIsDue) {
  auto& task = KytSdkCfgTask::instance();
  auto& reporter = KytSdkReporter::instance();
  reporter.take_values();
  const LogLines log(QOL_LIB::kLogInfo);
  for (int file = 0; file < 3; ++file) task.set_file_update_flags();
  EXPECT_EQ(log.lines().size(), 1u) << log.text();
  EXPECT_EQ(reporter.value(KytSdkStatId::kFileUpdateFlag, 0, 1), 1u);
  EXPECT_TRUE(task.get_file_update_flag());
  task.clear_file_update_flags(task.file_updates());
  EXPECT_FALSE(task.get_file_update_flag());
}

}  // namespace
}  // namespace kyt_sdk_impl
