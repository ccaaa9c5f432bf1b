// Files that the backend announces, and words in a database, come into force while the game runs.
#include <gtest/gtest.h>

#include <algorithm>
#include <optional>

#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/library/staying_current/running_game.h"
#include "derivuz/kyt_sdk/uic/uic_plugin.h"
#include "testing/backend/file_announcer.h"
#include "testing/files/disk_without_locks.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"
#include "testing/files/zip_writer.h"
#include "testing/network/database_server.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

using namespace std::chrono_literals;
using KytSdkFileUtility::kConfigFolder;

// Each test makes this before its RunningGame, so the library is released while the folder and the
// servers still exist. The order of the members matters, too: `files` is built from `backend` and
// `web`.
struct Servers {
  explicit Servers(HttpServer::Scheme scheme = HttpServer::kHttp) : web(scheme) {}

  // Returns the files that the game's next query lists.
  FileAnnouncer::Ids next_query(RunningGame& game) {
    // The queries are counted before the clock moves, so an older one can't pass for the new one.
    // If none comes in time, the result is a pair that no test expects, so back() isn't called on
    // an empty list.
    const size_t before = files.queries().size();
    game.begin_pass();
    if (!eventually([&] { return files.queries().size() > before; })) return {{"no", "query"}};
    return files.queries().back();
  }

  const TempRoot root;
  StandInBackend backend;
  HttpServer web;
  FileAnnouncer files{backend, web};
};

std::string settings_with(const DatabaseServer& server, const std::string& password) {
  return "<Config><config_from_mysql_><cnt_>1</cnt_><config_list_><name_>vocabulary.txt</name_>"
         "<type_>1</type_><db_config_><hostname_>" +
         server.ip() + "</hostname_><port_>" + std::to_string(server.port()) +
         "</port_><account_>game</account_><password_>" + password +
         "</password_><db_name_>game</db_name_><table_name_>words</table_name_></db_config_>"
         "</config_list_></config_from_mysql_></Config>";
}

TEST(NewFiles, AreInForceTheSecondAfterTheirDownload) {
  for (const auto scheme : {HttpServer::kHttp, HttpServer::kHttps}) {
    in_fresh_process([scheme] {
      Servers servers(scheme);
      servers.web.trust();
      write_test_keys();
      write_vocabulary("vocabulary.txt", "12 old 1\n");
      RunningGame game(servers.backend.ip());
      EXPECT_TRUE(game.comes_to_mask("old new", "*** new"));

      // The files depend on each other: the settings name more/signs.txt, which comes out of
      // more.zip, and its sign is tried within the word a1, which is in the new vocabulary.
      const Files files = {
          {"vocabulary.enc.txt", encrypt_vocabulary("12 new 1\n12 a1 1\n")},
          {"kyt_sdk_conf.xml",
           "<Config><uic_config_><special_words_path_>more/signs.txt</special_words_path_>"
           "</uic_config_></Config>"},
          {"more.zip", zip({{"more/signs.txt", "★\n"}})}};
      FileAnnouncer::Ids ids;
      for (const auto& [name, content] : files) {
        servers.files.announce(name, content);
        ids[name] = id_of(content);
      }
      game.take_new_files();
      // This must stay before the next check: it waits for the load, whereas masked() asks only
      // once. The star in a★1 takes three bytes, but its mask only one, so five bytes become
      // three.
      EXPECT_TRUE(game.comes_to_mask("old new", "old ***"));
      EXPECT_EQ(game.masked("a★1"), "***") << "by the archive's file, which the settings name";
      // The query must list exactly the three announced names, so neither the first vocabulary.txt
      // nor the unpacked more/signs.txt may appear in it.
      EXPECT_EQ(servers.next_query(game), ids);
    });
  }
}

TEST(NewFiles, WaitForThoseBehindThemButTenSecondsAtMost) {
  in_fresh_process([] {
    Servers servers;
    write_files(kConfigFolder,  // a download may take as long as it likes
                {{"kyt_sdk_conf.xml",
                  "<Config><curl_config_><request_timeout_>0</request_timeout_></curl_config_>"
                  "</Config>"}});
    write_test_keys();
    write_vocabulary("vocabulary.txt", "12 old 1\n");
    RunningGame game(servers.backend.ip());
    servers.files.announce("vocabulary.enc.txt", encrypt_vocabulary("12 new 1\n"));
    servers.files.announce({"words", id_of("never"), servers.web.stall("words")});
    game.begin_pass();
    // Both requests must be under way before the clock moves. Then 9 s are too few, and the tenth
    // second, 9 + 1, must bring the new words although the other file never arrives.
    ASSERT_TRUE(eventually([&] { return servers.web.requests() == 2; }));
    game.tick(9s);
    EXPECT_FALSE(RunningGame::has_to_reload());
    game.tick(1s);
    EXPECT_TRUE(game.comes_to_mask("old new", "old ***"));
  });
}

TEST(NewFiles, ComeAlsoToADiskWithoutLocks) {
  in_fresh_process([] {
    const DiskWithoutLocks disk;
    Servers servers;
    write_vocabulary("vocabulary.txt", "12 old 1\n");
    RunningGame game(servers.backend.ip());
    EXPECT_TRUE(game.comes_to_mask("old new", "*** new"));

    servers.files.announce("vocabulary.txt", "12 new 1\n");
    game.take_new_files();
    EXPECT_TRUE(game.comes_to_mask("old new", "old ***"));
  });
}

TEST(NewFiles, AreTriedAgainByTheNextPass) {
  in_fresh_process([] {
    Servers servers;
    write_vocabulary("vocabulary.txt", "12 old 1\n");
    RunningGame game(servers.backend.ip());
    const std::string words = "12 new 1\n";
    // The address is known, but nothing is served there yet, so the first download can't bring the
    // words.
    servers.files.announce({"vocabulary.txt", id_of(words), servers.web.url("words")});
    game.begin_pass();
    ASSERT_TRUE(eventually([&] { return servers.web.requests() == 1; }));
    game.tick(1s);
    EXPECT_TRUE(game.comes_to_mask("old new", "*** new"));

    // Now the same address has the content that fits the announced id. The announcement hasn't
    // changed, so the game must ask again for a file that it has already tried.
    servers.web.serve("words", words);
    game.take_new_files();
    EXPECT_TRUE(game.comes_to_mask("old new", "old ***"));
  });
}

// While this game waits for another file, a second server replaces the vocabulary, so this game
// loads the new words. Then the second server puts the old file back. In its next pass, this game
// must load that file, although it has the id that this game knew before.
TEST(NewFiles, AreInForceAgainWhenAnotherServerHadReplacedThemForAMoment) {
  in_fresh_process([] {
    Servers servers;
    write_files(kConfigFolder,
                {{"kyt_sdk_conf.xml",
                  "<Config><curl_config_><request_timeout_>1</request_timeout_></curl_config_>"
                  "</Config>"}});
    write_vocabulary("vocabulary.txt", "12 old 1\n");
    RunningGame game(servers.backend.ip());
    // These bytes are in the folder already, so they needn't be fetched: the one request that the
    // test waits for is the one for `words`.
    servers.files.announce("vocabulary.txt", "12 old 1\n");
    servers.files.announce({"words", id_of("never"), servers.web.stall("words")});
    game.begin_pass();
    ASSERT_TRUE(eventually([&] { return servers.web.requests() == 1; }));
    write_vocabulary("vocabulary.txt", "12 new 1\n");
    // The clock stands still here: the game must notice the changed file without a further pass.
    ASSERT_TRUE(eventually(RunningGame::has_to_reload));
    game.tick(1s);
    ASSERT_TRUE(game.comes_to_mask("old new", "old ***"));

    write_vocabulary("vocabulary.txt", "12 old 1\n");
    game.take_new_files();
    EXPECT_TRUE(game.comes_to_mask("old new", "*** new"));
  });
}

TEST(NewFiles, AreNotLostWhenTheyComeDuringALoad) {
  in_fresh_process([] {
    const Servers servers;
    write_files(kConfigFolder, {{"vocabulary.txt", "12 old 1\n"}, {"b", "12 new 1\n"}});
    SlowVocabulary slow("a");
    RunningGame game(servers.backend.ip());
    ASSERT_TRUE(game.comes_to_mask("old mid new", "*** mid new"));

    const auto load = [](const char* file) {
      const auto settings = default_config();
      strcpy(settings->uic_config_.vocabulary_path_, file);
      set_config(settings);
      KytSdkUicPlugin::instance().update_conf();
    };
    load("a");
    // The test goes on only when `a` is being read, as otherwise the two loads wouldn't overlap.
    // The ticks keep the game's loop running meanwhile.
    ASSERT_TRUE(eventually([&] {
      game.tick(10ms);
      return slow.has_reader();
    }));
    // Asks for `b` while the load of `a` still waits for its text. The words of `a` arrive after
    // this request, but they must not have the last word: the end is "old mid ***", not "old ***
    // new".
    load("b");
    slow.write("12 mid 1\n");
    EXPECT_TRUE(eventually([&] {
      game.tick(10ms);
      return game.masked("old mid new") == "old mid ***";
    }));
  });
}

TEST(NewFiles, ComeFromADatabaseAlsoAfterItsRestartWithAnotherPassword) {
  in_fresh_process([] {
    Servers servers;
    DatabaseServer database;
    // The gameid is the 1234 with which RunningGame starts the library. The md5 is the id under
    // which the first query must list vocabulary.txt.
    database.run(
        "create table game.words select 1234 gameid, md5('12 old 1') md5, '12 old 1' vocabulary");
    write_files(kConfigFolder, {{"kyt_sdk_conf.xml", settings_with(database, "secret")}});
    RunningGame game(servers.backend.ip());
    game.take_new_files();
    EXPECT_TRUE(game.comes_to_mask("old new", "*** new"));
    ASSERT_TRUE(eventually([&] { return !servers.files.queries().empty(); }));
    EXPECT_EQ(servers.files.queries().at(0).at("vocabulary.txt"), id_of("12 old 1"));

    database.stop();
    database.start();
    database.run(
        "alter user game identified by 'top secret';"
        "update game.words set md5 = md5('12 new 1'), vocabulary = '12 new 1'");
    // The new password comes from the backend, not from the database. So one pass brings the
    // settings, and only the next one can log in with them and read the new row.
    servers.files.announce("kyt_sdk_conf.xml", settings_with(database, "top secret"));
    game.take_new_files();
    EXPECT_EQ(game.masked("old new"), "*** new") << "so far, it has only got the password";
    game.take_new_files();
    EXPECT_TRUE(game.comes_to_mask("old new", "old ***"));
    // Both passwords contain this word, so one search covers both. at() throws if there is no log,
    // so a missing log can't pass.
    EXPECT_EQ(files_in("C:\\TEMP").at("kyt_sdk.log").find("secret"), std::string::npos);
  });
}

TEST(NewFiles, AreGivenUpAtOnceByARelease) {
  enum Wait { kForTheReply, kForTheFile, kForTheLock, kForTheRow };
  for (const Wait wait : {kForTheReply, kForTheFile, kForTheLock, kForTheRow}) {
    SCOPED_TRACE(wait);
    in_fresh_process([wait] {
      Servers servers;
      std::optional<DatabaseServer> database;
      if (wait == kForTheRow) {
        // Whoever reads this view waits 60 s for its row, far longer than the release may take.
        database.emplace().run("create view game.words as select 1234 gameid, sleep(60) md5");
        write_files(kConfigFolder, {{"kyt_sdk_conf.xml", settings_with(*database, "secret")}});
      }
      servers.backend.hold_answers(wait == kForTheReply);
      servers.files.announce(
          {"words", id_of("new"),
           wait == kForTheFile ? servers.web.stall("words") : servers.web.serve("words", "new")});
      RunningGame game(servers.backend.ip());
      QOL_File_Lock reader;
      // This is opened without O_CREAT, so the lock file must exist already: the game has to start
      // first. The read lock is held in all four cases, but in kForTheLock it is the only thing
      // that holds the game up.
      reader.open(KytSdkFileUtility::kLockFile, O_RDWR, 0);
      reader.lock_read();

      game.begin_pass();
      // Each wait shows itself in another place: the backend has got the query, the database lists
      // the sleeping reader, or the web server has got the request.
      ASSERT_TRUE(eventually([&] {
        if (wait == kForTheReply) return !servers.files.queries().empty();
        if (wait == kForTheRow)
          return database->run("show processlist").find("User sleep") != std::string::npos;
        return servers.web.requests() == 1;
      }));
      const auto start = std::chrono::steady_clock::now();
      // The destructor of `game` calls this a second time, so the library must put up with a
      // release after a release.
      kyt_sdk_release_busi_interf();
      EXPECT_LT(std::chrono::steady_clock::now() - start, allowed(1s));
      // The release waits only for a moment. If the disk is slow, the thread ends after it.
      EXPECT_TRUE(eventually([] { return KytSdkCfgTask::instance().fini() == 0; }));
      // Only kForTheRow has written settings; in the other cases erase() does nothing. Neither
      // `words` nor a part of it may be left.
      Files left = files_in(kConfigFolder);
      left.erase("kyt_sdk_conf.xml");
      EXPECT_EQ(left, (Files{{".cfg.lock", ""}}));
    });
  }
}

TEST(Statistics, AreReportedWhenTheFiveMinutesOfTheStartHaveEnded) {
  in_fresh_process([] {
    Servers servers;
    write_files(kConfigFolder,
                {{"kyt_sdk_conf.xml",
                  "<Config><monitor_config_><landing_>1</landing_></monitor_config_></Config>"}});
    RunningGame game(servers.backend.ip());
    const auto has_report = [&] {
      return std::ranges::count(servers.backend.wait_for_messages(0), 30001u,
                                &WireMessage::command) > 0;
    };
    // The pass at 30 s must have sent its query before the clock goes on. Then 30 s + 270 s = 300
    // s, the five minutes.
    servers.next_query(game);
    EXPECT_FALSE(has_report());
    game.begin_pass(270s);
    EXPECT_TRUE(eventually(has_report));
    // The count is 1 because only the constructor's tick() has called proc(): next_query() and
    // begin_pass() just move the clock. Another tick in this test would change it.
    const std::string one_proc_call = R"({"feature_id":504371100,"feature_count":1,)";
    EXPECT_TRUE(eventually([&] {
      return files_in("C:\\TEMP")["kyt_sdk_monitor.log"].find(one_proc_call) != std::string::npos;
    }));
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
