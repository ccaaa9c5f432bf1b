#include "derivuz/kyt_sdk/framework/update/database/database_source.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <future>
#include <thread>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/config_loading.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "derivuz/kyt_sdk/framework/update/reload.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/modules/module_files.h"
#include "testing/network/database_server.h"
#include "testing/network/fixed_resolver.h"
#include "testing/process/fresh_process.h"

// How often the client library was set up.
static std::atomic<int> set_ups{0};

extern "C" int mysql_server_init(int count, char** arguments, char** groups) {
  static const auto set_up =
      reinterpret_cast<decltype(&mysql_server_init)>(dlsym(RTLD_NEXT, "mysql_server_init"));
  ++set_ups;
  return set_up(count, arguments, groups);
}

namespace kyt_sdk_impl {
namespace {

using enum KytSdkStatId;
using KytSdkFileUtility::kConfigFolder;
using QOL_LIB::bounded_strcpy;

class DatabaseFiles : public testing::Test {
 protected:
  using Change = std::function<void(ConfigItem&)>;

  DatabaseFiles() {
    KytSdkFramework::set_game_id(1234);
    server_.run("create table game.words (gameid int, md5 text, vocabulary text)");
    configure();
  }
  ~DatabaseFiles() override {
    set_config(default_config());
    KytSdkFramework::set_game_id(0);
  }

  void configure(const Change& change = nullptr) {
    const auto settings = default_config();
    settings->config_from_mysql_.cnt_ = 1;
    ConfigItem& entry = settings->config_from_mysql_.config_list_[0];
    entry.construct();
    bounded_strcpy(entry.name_, "words");
    entry.type_ = 1;
    bounded_strcpy(entry.db_config_.hostname_, server_.ip().c_str());
    entry.db_config_.port_ = server_.port();
    bounded_strcpy(entry.db_config_.account_, "game");
    bounded_strcpy(entry.db_config_.password_, "secret");
    bounded_strcpy(entry.db_config_.db_name_, "game");
    bounded_strcpy(entry.db_config_.table_name_, "words");
    if (change) change(entry);
    set_config(settings);
  }

  static Change table(const char* name) {
    return [name](ConfigItem& entry) { bounded_strcpy(entry.db_config_.table_name_, name); };
  }

  void set_rows(const std::string& values) {
    server_.run("delete from game.words; insert game.words values (99, md5('x'), 'x'), " + values);
  }

  // Returns whether the proc loop must reload afterwards.
  bool pass() {
    KytSdkReporter::instance().take_values();
    known_.announce_changes([] {});  // the test itself may have made some
    bool changed = false;
    source_.check_and_build_config_from_db(&known_);
    known_.announce_changes([&] { changed = true; });
    return changed;
  }

  static std::string file() { return files_in(kConfigFolder)["words"]; }
  static uint64_t counted(KytSdkStatId id) { return KytSdkReporter::instance().value(id, 1234); }

  const TempRoot root_;
  DatabaseServer server_;
  DatabaseSource source_;
  KnownFiles known_;
};

TEST_F(DatabaseFiles, FollowTheRowOfTheGame) {
  write_files(kConfigFolder, {{"words", "first"}});
  set_rows("(1234, upper(md5('first')), 'not even fetched')");
  EXPECT_TRUE(pass()) << "what is there already counts once";
  EXPECT_FALSE(pass());
  EXPECT_EQ(file(), "first");

  set_rows("(1234, md5('坏 😀'), '坏 😀')");
  {
    const FullDisk full(1);
    EXPECT_FALSE(pass());
  }
  EXPECT_TRUE(pass()) << "a write that failed is repeated";
  EXPECT_EQ(files_in(kConfigFolder), (Files{{".cfg.lock", ""}, {"words", "坏 😀"}}));
  EXPECT_EQ(known_.ids().at("words"), id_of("坏 😀"));

  server_.run("create view game.`odd one` as select 1234 gameid, md5('odd') md5, 'odd' vocabulary");
  configure(table("`odd one`"));
  EXPECT_TRUE(pass());
  EXPECT_EQ(file(), "odd");
}

TEST_F(DatabaseFiles, StayAsTheyAreWhenAnythingIsWrong) {
  // turn() gives 1 in the first query of a connection, and 2 in the second.
  server_.run(
      "use game;"
      "create function turn() returns int return @turn := ifnull(@turn, 0) + 1;"
      "create view counting as select turn() n limit 1;"
      "create view changing as select 1234 gameid, md5(n) md5, n vocabulary from counting;"
      "create view vanishing as select n + 1233 gameid, md5('a') md5, 'a' vocabulary from "
      "counting");
  const std::string good = "(1234, md5('new'), 'new')";
  const auto name = [](const char* text) -> Change {
    return [text](ConfigItem& entry) { bounded_strcpy(entry.name_, text); };
  };
  const struct {
    const char* behaviour;
    std::string rows;
    Change change;
    const char* logged;
    std::optional<KytSdkStatId> counted = {};
  } kCases[] = {
      {"no row", "(1, '', '')", {}, "do not need update"},
      {"two rows", good + "," + good, {}, "get md5 result error", kDatabaseQueriesFailed},
      {"no table", good, table("none"), "fail to process sql", kDatabaseQueriesFailed},
      {"a wrong MD5", "(1234, md5('other'), 'new')", {}, "md5 not match", kWrongFileIds},
      {"no MD5", "(1234, null, 'new')", {}, "md5 not match", kWrongFileIds},
      {"the beginning of an MD5", "(1234, left(md5('old'), 1), 'new')", {}, "md5 not match"},
      {"a row that changes meanwhile", good, table("changing"), "ret: 50431219",
       kDatabaseFilesFailed},
      {"a row that vanishes meanwhile", good, table("vanishing"), "ret: 50431218",
       kDatabaseFilesFailed},
      {"SQL for a name", good, table("words where gameid=1234 -- "), "fail to generate select sql"},
      {"SQL between backticks", good, table("`words` `w`"), "fail to generate select sql"},
      {"no name", good, table(""), "fail to generate select sql"},
      {"SQL for a database", good,
       [](ConfigItem& entry) { bounded_strcpy(entry.db_config_.db_name_, "/**/game"); },
       "fail to generate select sql"},
      {"a file elsewhere", good, name("inner/../words"), "fail to get full name"},
      {"the lock file", good, name(".cfg.lock"), "fail to get full name"},
      {"another kind of file", good, [](ConfigItem& entry) { entry.type_ = 2; },
       "unknow file type 2"},
      {"a wrong password", good,
       [](ConfigItem& entry) { bounded_strcpy(entry.db_config_.password_, "secret?"); },
       "Access denied", kDatabaseNotConnected},
  };
  write_files(kConfigFolder, {{"words", "old"}, {".cfg.lock", ""}});
  known_.adopt("words", id_of("old"));
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    set_rows(c.rows);
    configure(c.change);
    const LogLines log;
    EXPECT_FALSE(pass());
    EXPECT_EQ(files_in(kConfigFolder), (Files{{".cfg.lock", ""}, {"words", "old"}}));
    EXPECT_NE(log.text().find(c.logged), std::string::npos) << log.text();
    EXPECT_EQ(log.text().find("secret"), std::string::npos);
    EXPECT_TRUE(!c.counted || counted(*c.counted) == 1);
  }
  configure();
  EXPECT_TRUE(pass());
}

TEST_F(DatabaseFiles, ReadNoMoreRowsAndBytesThanTheyNeed) {
  server_.run(
      "set global max_allowed_packet = 1 << 30; use game;"
      "create view slow as select 1234 gameid, repeat('x', 20000) md5, '' vocabulary "
      "from seq_1_to_100 where sleep(0.2) = 0;"
      "create view large as select 1234 gameid, repeat('x', 65 << 20) md5, '' vocabulary");
  for (const char* name : {"slow", "large"}) {
    configure(table(name));
    const auto start = std::chrono::steady_clock::now();
    EXPECT_FALSE(pass());
    EXPECT_EQ(counted(kDatabaseQueriesFailed), 1u) << name;
    EXPECT_LT(std::chrono::steady_clock::now() - start, allowed(std::chrono::seconds(10))) << name;
  }
}

TEST_F(DatabaseFiles, AreGivenUpWhenTheirTimeIsOverThoughTheServerStillSends) {
  const struct {
    const char* behaviour;
    uint32_t request_timeout;
    int seconds;
  } kCases[] = {
      {"as much as a download", 15, 15},
      {"but at least ten seconds", 5, 10},
      {"ten seconds also if downloads have no limit", 0, 10},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    HandMovedClock clock;
    LoopbackListener listener;
    configure([&](ConfigItem& entry) {
      bounded_strcpy(entry.db_config_.hostname_, listener.address().ip_text().c_str());
      entry.db_config_.port_ = listener.address().port();
    });
    const auto settings = std::make_shared<Config>(*config());
    settings->curl_config_.request_timeout_ = c.request_timeout;
    set_config(settings);
    std::future<bool> passed;
    std::atomic<int> said{0};
    const std::jthread server([&](std::stop_token stop) {
      LoopbackSocket client = listener.accept();
      client.send_n("\xa0\x86\x01", 4);  // a greeting of 100,000 bytes begins
      while (!stop.stop_requested() && client.send_n("x", 1) == 1) {
        ++said;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
    });
    passed = std::async(std::launch::async, [this] { return pass(); });
    for (int second = 1; second <= c.seconds; ++second) {
      EXPECT_TRUE(eventually([&] { return said >= 10 * second; }));
      clock.advance(std::chrono::seconds(1));
    }
    EXPECT_EQ(passed.wait_for(kTestPatience), std::future_status::ready);
  }
}

TEST_F(DatabaseFiles, FollowTheHostToAnotherAddress) {
  HandMovedClock clock;
  set_rows("(1234, md5('new'), 'new')");
  configure([](ConfigItem& entry) {
    bounded_strcpy(entry.db_config_.hostname_, "db.test");
    entry.db_config_.host_name_resolve_tm_ = 60;
  });
  {
    const FixedResolver before(
        FixedResolver::Names{{"db.test", {LoopbackAddress().address().ip_text()}}});
    EXPECT_FALSE(pass());
    EXPECT_EQ(check_mysql_connect(), -1);
  }
  const FixedResolver after(FixedResolver::Names{{"db.test", {server_.ip()}}});
  EXPECT_EQ(check_mysql_connect(), 0);
  EXPECT_FALSE(pass());
  clock.advance(std::chrono::seconds(61));
  EXPECT_TRUE(pass());
}

TEST(Databases, AreSetUpWhenSettingsNameThemAndNotAtTheFirstConnection) {
  const char* const kSettings =
      "<Config><config_from_mysql_><cnt_>1</cnt_><config_list_><name_>words</name_>"
      "</config_list_></config_from_mysql_></Config>";
  for (const bool at_the_start : {true, false}) {
    in_fresh_process([&] {
      const TempRoot root;
      const HandMovedClock clock;  // stands still, so the configuration thread begins no pass
      if (at_the_start) put_in_folder({{"kyt_sdk_conf.xml", kSettings}});
      KytSdkFramework::init_conf();
      auto& files = KytSdkCfgTask::instance();
      EXPECT_EQ(files.start_task(), 0);
      EXPECT_EQ(set_ups, at_the_start ? 1 : 0);

      put_in_folder({{"kyt_sdk_conf.xml", kSettings}});
      files.set_file_update_flags();
      KytSdkFramework::reload_changed_files();
      EXPECT_EQ(set_ups, 1);
      files.fini();
    });
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
