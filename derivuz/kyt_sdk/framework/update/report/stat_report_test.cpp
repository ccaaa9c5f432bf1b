#include "derivuz/kyt_sdk/framework/update/report/stat_report.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/testing/data_proxy.h"
#include "derivuz/kyt_sdk/framework/update/report/monitor_recorder.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/backend/wire_bytes.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/network/fixed_resolver.h"
#include "testing/network/loopback_tcp.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using std::chrono::seconds;

constexpr uint32_t kGame = 1234;
// Sub id 0 comes out as this number, 2^32 - 2, both in the packages and in the file. It therefore
// sorts behind the real sub ids: the values added for 0 and 3 are expected in the order 3,
// 4294967294.
constexpr uint32_t kNoSubId = 4294967294;
// A multiple of 300: 1,800,000,000 / 300 = 6,000,000.
constexpr uint32_t kBoundary = 1800000000;  // between two cycles of five minutes

// A game that has started a hundred seconds before that boundary.
struct Game {
  // The order matters. The clock must stand at its starting time before begin_cycle() reads it,
  // and the settings must be in place before init_monitor(). With a folder name, the folder is
  // made first, by writing an empty file into it, and the settings then point the monitor there
  // instead of to the default.
  explicit Game(const std::string& monitor_folder = "") {
    clock.set_wall(seconds(kBoundary - 100));
    KytSdkFramework::set_game_id(kGame);
    use_data_proxy(backend.ip());
    const auto settings = default_config();
    settings->monitor_config_.landing_ = 1;
    if (!monitor_folder.empty()) {
      write_files(root.path(), {{monitor_folder + "/made", ""}});
      QOL_LIB::bounded_strcpy(settings->monitor_config_.monitor_path_,
                              ("C:\\" + monitor_folder).c_str());
    }
    set_config(settings);
    EXPECT_EQ(KytSdkFramework::init_monitor(), 0);
    KytSdkReporter::instance().take_values();
    report.begin_cycle();
  }

  static void add(uint32_t id, uint32_t game_id, uint32_t sub_id, uint64_t value) {
    KytSdkReporter::instance().inc_stat(static_cast<KytSdkStatId>(id), game_id, sub_id, value);
  }
  // Time moves by exactly this much, so a test can stop one second before a report is due.
  int32_t report_after(seconds time) {
    clock.advance(time);
    return report.report_stat_data();
  }
  std::string monitor_file(const std::string& folder = "TEMP") const {
    return files_in(root.path())[folder + "/kyt_sdk_monitor.log"];
  }

  // Members are constructed in this order, before the body of the constructor, and destroyed in
  // reverse. The folder and the clock thus outlive the backend and the report.
  const TempRoot root;
  HandMovedClock clock;
  StandInBackend backend;
  KytSdkStatReport report;
};

// Builds the body that the backend should get: a head with the time of the report and the number
// of values, then four numbers for each value. The casts and suffixes fix the type of each number
// that is written. The order of `values` counts, since arrived() compares the bodies as a whole.
std::string package(uint32_t time, const std::vector<StatValue>& values) {
  constexpr uint32_t kOwnAddress = 0x7f000001;
  WireWriter body;
  body.number(uint16_t{2014}).number(time).number(5043u).number(kOwnAddress).number(kOwnAddress);
  body.number(1001u).number(906u).number(static_cast<uint16_t>(values.size()));
  for (const StatValue& each : values) {
    body.number(each.id).number(each.game_id).number(each.sub_id).number(each.value);
  }
  return body.take();
}

// The line holds the process id, so this must be called in the process that writes the file,
// within in_fresh_process().
std::string monitor_line(uint32_t time, const std::string& records) {
  return R"({"game_id":1234,"time":)" + std::to_string(time) + R"(,"pid":)" +
         std::to_string(getpid()) + R"(,"data":[)" + records + "]}\n";
}

// The package with this body, once it has come.
std::optional<WireMessage> arrived(Game& game, const std::string& body) {
  // Looks again and again through the messages that have come so far, because the backend receives
  // them on its own time. Packages may come in any order, since each is looked up by its body. The
  // result is empty if none matches before eventually() gives up.
  std::optional<WireMessage> found;
  eventually([&] {
    for (const WireMessage& message : game.backend.wait_for_messages(0)) {
      if (message.body == body) found = message;
    }
    return found.has_value();
  });
  return found;
}

// Follows two cycles: the first with values, the second without new ones.
TEST(StatReport, SendsEachStatisticOnceInFiveMinutesAndWritesItToTheFile) {
  in_fresh_process([] {
    Game game;
    game.add(7, kGame, 0, 1);
    // Needs more than 32 bits. With the 1 above, the file must show the sum 2^40 + 1 =
    // 1099511627777.
    game.add(7, kGame, 3, 1ull << 40);
    game.add(7, 99, 3, 0);
    // Of 200 texts that waited for a verdict, 50 have timed out. The report adds their ratio, 2500
    // of 10,000, as statistic 50431033.
    game.add(50431031, kGame, 0, 200);
    game.add(50431032, kGame, 0, 50);
    // The clock is now at kBoundary - 1, so nothing is due, and that counts as success.
    EXPECT_EQ(game.report_after(seconds(99)), 0);
    EXPECT_EQ(game.monitor_file(), "");

    EXPECT_EQ(game.report_after(seconds(1)), 0);
    const auto first =
        arrived(game, package(kBoundary, {{7, kGame, 3, 1ull << 40}, {7, kGame, kNoSubId, 1}}));
    ASSERT_TRUE(first);
    EXPECT_EQ(first->command, 30001u);
    EXPECT_EQ(first->receiver, (WireService{20012, 0}));
    EXPECT_EQ(first->proxy.type, 20039);
    EXPECT_EQ(first->app_id, kGame);
    // A value of 0 goes to the backend, but the line of the file below has no record for it.
    EXPECT_TRUE(arrived(game, package(kBoundary, {{7, 99, 3, 0}})));
    EXPECT_TRUE(arrived(game, package(kBoundary, {{50431033, kGame, kNoSubId, 2500}})));
    const std::string line = monitor_line(
        kBoundary,
        R"({"feature_id":7,"feature_count":1099511627777,"classify_id_list":[3,4294967294],)"
        R"("classify_id_count":[1099511627776,1]},)"
        R"({"feature_id":50431031,"feature_count":200,"classify_id_list":[4294967294],)"
        R"("classify_id_count":[200]},)"
        R"({"feature_id":50431032,"feature_count":50,"classify_id_list":[4294967294],)"
        R"("classify_id_count":[50]},)"
        R"({"feature_id":50431033,"feature_count":2500,"classify_id_list":[4294967294],)"
        R"("classify_id_count":[2500]})");
    EXPECT_EQ(game.monitor_file(), line);

    // The report at kBoundary + 299 must do nothing. If it sent something, the file would get a
    // line with that time, and the comparison at the end would fail.
    game.report_after(seconds(299));
    game.report_after(seconds(1));
    // Statistics that were reported once are sent again with 0 when nothing has been added since.
    // In the file, such a cycle leaves a line with an empty list.
    EXPECT_TRUE(
        arrived(game, package(kBoundary + 300, {{7, kGame, 3, 0}, {7, kGame, kNoSubId, 0}})));
    EXPECT_EQ(game.monitor_file(), line + monitor_line(kBoundary + 300, ""));
  });
}

// One statistic with 5000 sub ids is too large for one package and for one record of the file, and
// each has its own limit.
TEST(StatReport, DividesAStatisticOfManyValues) {
  in_fresh_process([] {
    Game game("elsewhere");
    std::vector<StatValue> values;
    for (uint32_t sub_id = 1; sub_id <= 5000; ++sub_id) {
      game.add(7, kGame, sub_id, 1);
      values.push_back({7, kGame, sub_id, 1});
    }
    game.report_after(seconds(100));
    // Packages hold up to 2048 values: 2048 + 2048 + 904 = 5000.
    for (const auto& [from, to] : {std::pair(0, 2048), {2048, 4096}, {4096, 5000}}) {
      EXPECT_TRUE(arrived(game, package(kBoundary, {values.begin() + from, values.begin() + to})))
          << from;
    }
    const std::string line = game.monitor_file("elsewhere");
    // One brace opens the line and one opens each record. 5000 values make 39 full records of 128,
    // which is 4992, and a last one with the 8 values from 4993 to 5000. That is why the line ends
    // with eight ones.
    EXPECT_EQ(std::ranges::count(line, '{'), 1 + 40) << "records of 128";
    EXPECT_TRUE(line.ends_with(R"(4999,5000],"classify_id_count":[1,1,1,1,1,1,1,1]}]})"
                               "\n"));
  });
}

TEST(StatReport, ComesThroughThoughAHostOfTheProxyIsDead) {
  in_fresh_process([] {
    Game game;
    const LoopbackAddress dead(9000);
    // The name stands for both hosts, the dead one and the backend. The resolver must live as long
    // as the reports are sent.
    const FixedResolver names({{"data.test", {dead.address().ip_text(), game.backend.ip()}}});
    use_data_proxy("data.test");
    // Each report begins with a random host: nearly always, some of the ten meet the dead one.
    for (uint32_t i = 0; i < 10; ++i) {
      EXPECT_EQ(game.report_after(seconds(300)), 0) << i;
    }
  });
}

TEST(StatReport, TriesTwiceForABackendThatIsGoneAndThenNoMore) {
  in_fresh_process([] {
    Game game;
    game.backend.stop();
    game.add(7, kGame, 1, 5);
    game.add(8, kGame, 1, 0);
    // Collects from here on, so that the lines counted below come from this one report.
    const LogLines log(QOL_LIB::kLogError);
    EXPECT_EQ(game.report_after(seconds(100)), kConnectFailed);
    EXPECT_EQ(
        std::ranges::count_if(
            log.lines(), [](const auto& line) { return line.find("connect to") != line.npos; }),
        2);
    // Statistic 8 has the value 0 and is left out of the file, even though statistic 7 of the same
    // cycle is written.
    EXPECT_EQ(game.monitor_file(),
              monitor_line(kBoundary, R"({"feature_id":7,"feature_count":5,)"
                                      R"("classify_id_list":[1],"classify_id_count":[5]})"));

    game.backend.start();
    EXPECT_EQ(game.report_after(seconds(300)), 0);
    EXPECT_TRUE(arrived(game, package(kBoundary + 300, {{7, kGame, 1, 0}})))
        << "the value 5 is lost";
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
