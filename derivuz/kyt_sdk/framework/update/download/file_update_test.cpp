/*
 * Runs whole passes of do_update_cfg_file() on a temporary folder, with local HTTP servers as the
 * download hosts. offered() puts content on a server and describes it as the backend would,
 * apply() packs such files into a reply and runs a pass, and the tests then look at the folder,
 * the ids in KnownFiles and the number of requests. A further KnownFiles plays another process
 * that shares the folder. Configuration and statistics outlive a single test, so the fixture
 * resets them.
 */
#include "derivuz/kyt_sdk/framework/update/download/file_update.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <future>
#include <memory>
#include <optional>

#include "commlib/qollib/install/file_installer.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/text/text.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/update/download/shared_download.h"
#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"
#include "testing/backend/file_announcer.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/files/zip_writer.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkFileUtility;
using enum KytSdkStatId;
using File = FileAnnouncer::File;
using Ids = FileAnnouncer::Ids;

// The constructor drops counts that earlier tests have left, and the destructor undoes
// set_timeout(), which would otherwise go on in the tests that follow.
class FileUpdate : public testing::Test {
 protected:
  FileUpdate() { KytSdkReporter::instance().take_values(); }
  ~FileUpdate() override { set_config(default_config()); }

  static void set_timeout(uint32_t seconds) {
    const auto settings = default_config();
    settings->curl_config_.request_timeout_ = seconds;
    set_config(settings);
  }

  // The id also serves as the path on the server, so two versions of one name have different URLs
  // and can be on offer side by side.
  File offered(const std::string& name, const std::string& content) {
    return {name, id_of(content), web_.serve(id_of(content), content)};
  }

  // The files go through the packed form of a reply, so the passes get what unpacking yields and
  // not a structure filled by hand.
  static std::unique_ptr<ConfigQueryRsp> reply_with(const std::vector<File>& files) {
    auto response = std::make_unique<ConfigQueryRsp>();
    const std::string body = FileAnnouncer::reply_body(0, 0, files);
    EXPECT_EQ(response->unpack_from_buffer(body.data(), body.size(), nullptr), 0);
    return response;
  }

  // Returns whether the proc loop must reload afterwards.
  static bool apply(const std::vector<File>& files, KnownFiles* known) {
    const auto response = reply_with(files);
    bool announced = false;
    do_update_cfg_file(*response, known, [&] { announced = true; });
    return announced;
  }
  bool apply(const std::vector<File>& files) { return apply(files, &known_); }

  // Leaves out the lock file, which the updates themselves create, so that the tests can list just
  // the files they care about.
  static Files folder() {
    Files files = files_in(kConfigFolder);
    files.erase(".cfg.lock");
    return files;
  }

  // The count since the last call.
  static uint64_t counted(KytSdkStatId id, uint32_t sub_id = 0) {
    auto& reporter = KytSdkReporter::instance();
    const uint64_t value = reporter.value(id, KytSdkFramework::get_game_id(), sub_id);
    reporter.take_values();
    return value;
  }

  const TempRoot root_;
  HttpServer web_;
  KnownFiles known_;
};

TEST_F(FileUpdate, FollowsAFileThroughItsLife) {
  EXPECT_TRUE(apply({offered("words", "first")}));
  EXPECT_TRUE(apply({offered("words", "second")}));
  EXPECT_EQ(folder(), (Files{{"words", "second"}, {".words", "first"}}));
  EXPECT_EQ(known_.ids(), (Ids{{"words", id_of("second")}}));

  // Ids are compared without regard to case: the request count stays at 2, one for each version.
  File in_capitals = offered("words", "second");
  QOL_LIB::strupr(in_capitals.id.data());
  EXPECT_FALSE(apply({in_capitals}));
  EXPECT_EQ(web_.requests(), 2);

  std::filesystem::remove(root_.path() + "/TEMP/kytsdk_cfg/words");
  EXPECT_TRUE(apply({offered("words", "second")})) << "it is fetched again";

  // An empty id withdraws the file. The pass reports a change the first time only, and the file
  // itself stays in the folder.
  EXPECT_TRUE(apply({{"words", "", ""}})) << "withdrawn";
  EXPECT_FALSE(apply({{"words", "", ""}})) << "the backend goes on listing it";
  EXPECT_EQ(known_.ids(), Ids{});
  EXPECT_EQ(folder().at("words"), "second");
}

TEST_F(FileUpdate, AdoptsWhatIsThereAlready) {
  write_files(kConfigFolder, {{"words", "first"}});
  EXPECT_TRUE(apply({offered("words", "first")}));
  write_files(kConfigFolder, {{"words", "by another process"}});
  EXPECT_TRUE(apply({offered("words", "by another process")}));
  EXPECT_EQ(known_.ids(), (Ids{{"words", id_of("by another process")}}));
  // Both versions were put there by hand with the right content, so adopt() accepts them and no
  // server is asked.
  EXPECT_EQ(web_.requests(), 0);
}

// This process may have reloaded in between for another reason, and have read the second version.
TEST_F(FileUpdate, ReloadsAFileThatAnotherProcessHasReplacedAndPutBack) {
  const std::vector<File> first = {offered("words", "first")},
                          second = {offered("words", "second")};
  KnownFiles other;
  apply(first);
  apply(second, &other);
  apply(first, &other);
  EXPECT_EQ(known_.ids(), (Ids{{"words", ""}})) << "so the backend lists it again";
  EXPECT_TRUE(apply(first));
  EXPECT_FALSE(apply(first));
  // The three requests are the first version for known_, then the second and again the first for
  // `other`. The last two passes adopt the file that lies there.
  EXPECT_EQ(web_.requests(), 3);
}

TEST_F(FileUpdate, ReplacesAnOldVersionThatALateProcessHasPutBack) {
  const std::vector<File> first = {offered("words", "first")},
                          second = {offered("words", "second")};
  KnownFiles late;
  apply(second);
  apply(first, &late);  // by an older reply of the backend
  EXPECT_TRUE(apply(second));
  // The backup is the version that the late process put back, as known_ has replaced it by a third
  // download. After that, `late` adopts the second version without a request.
  EXPECT_EQ(folder(), (Files{{"words", "second"}, {".words", "first"}}));
  EXPECT_TRUE(apply(second, &late));
  EXPECT_EQ(web_.requests(), 3);
}

TEST_F(FileUpdate, LeavesTheOldFileWhenAnythingGoesWrong) {
  set_timeout(1);
  // One server has a certificate that nobody trusts yet. The other's is trusted, but the server
  // runs on another address than the certificate is for.
  HttpServer unknown(HttpServer::kHttps), impostor(HttpServer::kHttps, "127.0.0.2");
  impostor.trust();
  const LoopbackAddress nobody;
  const std::string content(10000, 'n'), id = id_of(content), url = web_.serve("new", content);
  write_files(root_.path(), {{"secret", content}});

  // The cases fall into two groups. If a reply arrives in full, even a 404 or a redirect, which
  // isn't followed, its body is refused for its id. If the transfer or the writing fails, it
  // counts as a failed download. The content has 10000 bytes, so a room of 9999 fails at the very
  // last one.
  const struct {
    const char* behaviour;
    std::string id, url;
    KytSdkStatId counted;
    size_t room = 1 << 30;
  } kCases[] = {
      {"a wrong MD5", id_of("other"), url, kWrongFileIds},
      {"the beginning of the old id", id_of("old").substr(0, 1), url, kWrongFileIds},
      {"the beginning of the new id", id.substr(0, 1), url, kWrongFileIds},
      {"404", id, web_.url("missing"), kWrongFileIds},
      {"a redirect", id, web_.redirect("moved", url), kWrongFileIds},
      {"no server", id, "http://" + nobody.address().ip_text() + ":1/", kDownloadsFailed},
      {"a stalled server", id, web_.stall("slow"), kDownloadsFailed},
      {"an unknown certificate", id, unknown.serve("new", content), kDownloadsFailed},
      {"the certificate of another host", id, impostor.serve("new", content), kDownloadsFailed},
      {"another scheme", id, "file://" + root_.path() + "/secret", kDownloadsFailed},
      {"no URL", id, "", kDownloadsFailed},
      {"a full disk", id, url, kDownloadsFailed, 100},
      {"a disk that is full at the end", id, url, kDownloadsFailed, 9999},
  };
  write_files(kConfigFolder, {{"words", "old"}});
  // This pass adopts the old file, so that the cases start with a known id that must survive them.
  apply({offered("words", "old")});
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    // The lambda ends the full disk before the checks below.
    const bool changed = [&] {
      const FullDisk disk(c.room);
      return apply({{"words", c.id, c.url}});
    }();
    EXPECT_FALSE(changed);
    EXPECT_EQ(counted(c.counted), 1u);
    // The missing ".words" shows that a failure comes before the old file is touched, and that no
    // half-written file remains.
    EXPECT_EQ(folder(), (Files{{"words", "old"}}));
    EXPECT_EQ(known_.ids(), (Ids{{"words", id_of("old")}}));
  }
  unknown.trust();
  EXPECT_TRUE(apply({{"words", id, unknown.url("new")}})) << "when all is well again";
  EXPECT_EQ(folder().at("words"), content);
}

TEST_F(FileUpdate, WaitsForASilentServerOnceAPassAndForgetsNoneOfItsFiles) {
  set_timeout(1);
  HttpServer other;
  const std::vector<File> files = {{"a", id_of("a"), web_.stall("a")},
                                   {"b", id_of("b"), web_.stall("b")},
                                   offered("c", "c"),
                                   {"d", id_of("d"), other.serve("d", "d")}};
  // Pass 1 waits for a, leaves out b and c, and gets d from the other server. Pass 2 starts after
  // a, waits for b and leaves out c and a. Pass 3 starts after b, fetches c, then waits for a and
  // leaves out b. That makes 1, 2 and 4 requests to the first server.
  const struct {
    int requests;  // since the test began
    Files folder;
  } kPasses[] = {{1, {{"d", "d"}}}, {2, {{"d", "d"}}}, {4, {{"c", "c"}, {"d", "d"}}}};
  for (const auto& pass : kPasses) {
    apply(files);
    EXPECT_EQ(web_.requests(), pass.requests);
    EXPECT_EQ(folder(), pass.folder);
  }
}

TEST_F(FileUpdate, GivesUpASilentServerAfterAMinuteOrTheTimeLimitIfThatIsLonger) {
  // A limit of 0 means none, so the minute applies; with 600 seconds the limit is longer than a
  // minute and applies itself.
  for (const auto& [limit, patience] : {std::pair{0, 60}, {600, 600}}) {
    SCOPED_TRACE(limit);
    set_timeout(limit);
    HandMovedClock clock;
    std::future<void> pass;
    HttpServer silent;  // its end would also end the pass
    const File file = {"words", id_of("words"), silent.stall("words")};
    pass = std::async(std::launch::async, [&] { apply({file}); });
    EXPECT_TRUE(eventually([&] { return silent.requests() == 1; }));
    // The two steps add up to one second less than the patience, and the pass must still be
    // waiting. The clock then moves on second by second until it ends.
    for (const int seconds : {1, patience - 2}) {
      clock.advance(std::chrono::seconds(seconds));
      EXPECT_EQ(pass.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
    }
    EXPECT_TRUE(eventually([&] {
      clock.advance(std::chrono::seconds(1));
      return pass.wait_for(std::chrono::milliseconds(1)) == std::future_status::ready;
    }));
  }
}

TEST_F(FileUpdate, DownloadsOnceForAllWhoShareTheFolderAlsoBesideASilentServer) {
  set_timeout(1);
  HttpServer silent;
  const File in_vain = {"in vain", id_of("in vain"), silent.stall("words")};
  const File common = offered("common", "common");
  Files all = {{"common", "common"}};
  // Each thread has its own KnownFiles and so stands for a process.
  std::vector<std::future<void>> processes;
  for (const char* name : {"a", "b", "c", "d", "e", "f"}) {
    const std::vector<File> files = {in_vain, common, offered(name, name)};
    all[name] = name;
    processes.push_back(std::async(std::launch::async, [files] {
      KnownFiles known;
      apply(files, &known);
    }));
  }
  for (auto& process : processes) process.get();
  EXPECT_EQ(folder(), all);
  // The common file is fetched once and the six files of their own once each, which makes 7.
  // Requests for the file in vain go to the other server and don't count here.
  EXPECT_EQ(web_.requests(), 7);
}

TEST_F(FileUpdate, RefusesHostileNamesAndGoesOn) {
  // "cfg.lock" is refused although it looks harmless, since its backup would be named ".cfg.lock"
  // and take the place of the lock file.
  EXPECT_TRUE(
      apply({offered("../out", "evil"), offered("inner/file", "evil"), offered("cfg.lock", "evil"),
             offered(".cfg.lock", "evil"), offered("", "evil"), offered("good", "text")}));
  // This lists the whole root and not just the configuration folder, so a file that had got out
  // through "../out" would show.
  EXPECT_EQ(files_in(root_.path()),
            (Files{{"TEMP/kytsdk_cfg/.cfg.lock", ""}, {"TEMP/kytsdk_cfg/good", "text"}}));
  EXPECT_EQ(known_.ids(), (Ids{{"good", id_of("text")}}));
}

TEST_F(FileUpdate, GoesOnAfterAFileThatFoundNoMemory) {
  bool was_short = true;
  // Round n lets the n-th allocation of a pass fail, until a pass gets by without a failure. Both
  // files lie there with new content each round, so at least one of them must be adopted, wherever
  // the memory ran out. The URLs are empty, as nothing needs to be fetched.
  for (int failing = 1; was_short; ++failing) {
    const std::string content = std::to_string(failing), id = id_of(content);
    write_files(kConfigFolder, {{"a", content}, {"b", content}});
    const auto response = reply_with({{"a", id, ""}, {"b", id, ""}});
    // Armed after the reply is built, so that the count begins with the update, and disarmed
    // before ids() is called.
    fail_allocation(failing);
    guarded([&] { do_update_cfg_file(*response, &known_, [] {}); });
    was_short = fail_allocation(0) == 0;  // it returns 0 if an allocation has failed
    const Ids ids = known_.ids();
    EXPECT_GE(std::ranges::count(ids, id, &Ids::value_type::second), 1) << failing;
  }
}

TEST_F(FileUpdate, UnpacksArchivesIfTheirNamesEndInSmallLetters) {
  const std::string archive = zip({{"inner/a", "1"}}), other = zip({{"b", "2"}});
  EXPECT_TRUE(apply({offered("all.zip", archive), offered("other.ZIP", other)}));
  EXPECT_EQ(folder(), (Files{{"all.zip", archive}, {"inner/a", "1"}, {"other.ZIP", other}}));
}

TEST_F(FileUpdate, TriesAnArchiveAgainOnceNothingIsInItsWay) {
  const std::string archive = zip({{"a", "1"}, {"inner/b", "2"}});
  // A plain file named "inner" keeps the folder for inner/b from being made.
  write_files(kConfigFolder, {{"inner", "in the way"}});
  EXPECT_TRUE(apply({offered("all.zip", archive)})) << "its good entry counts";
  EXPECT_EQ(counted(kArchivesNotUnpacked), 1u);
  EXPECT_EQ(folder(), (Files{{"a", "1"}, {"inner", "in the way"}}));
  // The id is known although the archive itself is gone from the folder. That, with the recorded
  // obstacle, spares a second download while the file is in the way.
  EXPECT_EQ(known_.ids(), (Ids{{"all.zip", id_of(archive)}}));
  EXPECT_FALSE(apply({offered("all.zip", archive)})) << "the file is still in the way";
  EXPECT_EQ(web_.requests(), 1);

  std::filesystem::remove(root_.path() + "/TEMP/kytsdk_cfg/inner");
  EXPECT_TRUE(apply({offered("all.zip", archive)}));
  EXPECT_EQ(folder(), (Files{{"a", "1"}, {"all.zip", archive}, {"inner/b", "2"}}));
}

TEST_F(FileUpdate, TriesAnArchiveAgainAfterTenMinutesThoughNothingSeemsToHaveChanged) {
  HandMovedClock clock;
  const File archive = offered("all.zip", zip({{"inner/a", "1"}, {"other/b", "2"}}));
  write_files(kConfigFolder, {{"inner", "in the way"}, {"other", "in the way, too"}});
  apply({archive});
  std::filesystem::remove(root_.path() + "/TEMP/kytsdk_cfg/other");
  EXPECT_FALSE(apply({archive})) << "only the first obstacle is watched";
  clock.advance(std::chrono::minutes(10));
  EXPECT_TRUE(apply({archive}));
  // "inner" still blocks its entry, so the archive is again not kept, but the entry that could now
  // be installed counts as a change.
  EXPECT_EQ(folder(), (Files{{"inner", "in the way"}, {"other/b", "2"}}));
}

// The new archive is unpacked only in part, since a file has the name of its folder. Before that,
// the old archive is removed. If it stayed, it would still count as unpacked.
TEST_F(FileUpdate, UnpacksTheOldArchiveAgainWhenTheBackendReturnsToIt) {
  const File old = offered("all.zip", zip({{"a", "1"}}));
  write_files(kConfigFolder, {{"inner", "in the way"}});
  apply({old});
  apply({offered("all.zip", zip({{"a", "2"}, {"inner/b", "2"}}))});
  EXPECT_EQ(folder().at("a"), "2");
  EXPECT_TRUE(apply({old}));
  EXPECT_EQ(folder().at("a"), "1");
}

TEST_F(FileUpdate, FetchesABadArchiveOnce) {
  const std::string good = zip({{"a", "1"}});
  // The first two archives have an entry that must be refused, one aimed at the lock file and one
  // without a name. The third is cut in half, and the last is no archive at all.
  const std::string kBad[] = {zip({{"a", "1"}, {".cfg.lock", "evil"}}),
                              zip({{"a", "1"}, {"", "evil"}}), good.substr(0, good.size() / 2),
                              "<html>"};
  for (const std::string& bad : kBad) {
    EXPECT_TRUE(apply({offered("all.zip", bad)})) << "its good entries count";
    EXPECT_FALSE(apply({offered("all.zip", bad)})) << "it gets no better";
  }
  EXPECT_EQ(web_.requests(), 4);
  // Bad archives are kept like good ones, so the last lies there with the one before it as its
  // backup. The lock file is still empty, so the entry aimed at it was not written.
  EXPECT_EQ(folder(), (Files{{"a", "1"}, {"all.zip", "<html>"}, {".all.zip", kBad[2]}}));
  EXPECT_EQ(files_in(kConfigFolder).at(".cfg.lock"), "");
}

TEST_F(FileUpdate, GivesWayToAProcessThatWasFaster) {
  set_timeout(1);
  auto changed = std::async(std::launch::async, [&] {
    return apply({{"words", id_of("new"), web_.stall("slow")}});
  });
  // Once the request has arrived, the pass is beyond its first look at the folder. The file
  // written now is found only after the download has timed out, which gives sub-id 1.
  ASSERT_TRUE(eventually([&] { return web_.requests() == 1; }));
  write_files(kConfigFolder, {{"words", "new"}});
  EXPECT_TRUE(changed.get());
  EXPECT_EQ(counted(kDownloadsOvertaken, 1), 1u);
  EXPECT_EQ(folder(), (Files{{"words", "new"}}));
}

TEST_F(FileUpdate, WaitsWhileAnotherProcessDownloadsTheFile) {
  const struct {
    const char* behaviour;
    const char* comes;
    bool is_known;
    int requests;  // since the test began
  } kCases[] = {
      {"the other process brings the file", "new", true, 1},
      {"it brings another version, which stays until the backend is asked again", "newer", false,
       2},
      {"it fails", nullptr, true, 4},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    const TempRoot root;
    const std::string target = get_file_full_name("words");
    // Held by the test, this stands for another process that is busy with the file.
    std::optional<SharedDownload> others("words");
    const LogLines log;
    KnownFiles known;
    const auto pass = std::async(std::launch::async, [&] {
      apply({offered("words", "new"), offered("other", "other")}, &known);
    });
    // update_file() logs this line shortly before it turns to the shared download, so the short
    // wait that follows shows that the pass is held up there.
    EXPECT_TRUE(eventually([&] { return log.text().find("recv new") != std::string::npos; }));
    EXPECT_EQ(pass.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
    if (c.comes) {
      QOL_LIB::FileInstaller file(target);
      file.write(c.comes);
      file.install({});
    }
    others.reset();
    pass.wait();
    EXPECT_EQ(folder(), (Files{{"words", c.comes ? c.comes : "new"}, {"other", "other"}}));
    // Another version than the listed one is left in place but not adopted, so KnownFiles doesn't
    // contain it.
    EXPECT_EQ(known.contains("words"), c.is_known);
    EXPECT_EQ(web_.requests(), c.requests) << "the other file is fetched in the same pass";
  }
}

// Until the new vocabulary has come, the text check must load the old one. Without words, it would
// take every text for dirty.
TEST_F(FileUpdate, ChangesTheKindOfVocabularyOnceItIsThere) {
  using namespace KytSdkVocabularyChoice;
  write_files(kConfigFolder, {{"vocabulary.enc.txt", "old"}, {"vocabulary.txt", "older"}});
  set_is_use_enc_by_local_file();
  // The missing file gives a 404, so the plain vocabulary on disk stays the old one and the
  // encrypted kind remains in use.
  apply({{"vocabulary.txt", id_of("new"), web_.url("missing")}});
  EXPECT_TRUE(is_use_enc_vocabulary());
  apply({offered("vocabulary.txt", "new")});
  EXPECT_FALSE(is_use_enc_vocabulary());
}

TEST_F(FileUpdate, ReloadsForTheOtherKindOfVocabularyThoughNoFileIsNew) {
  const File plain = offered("vocabulary.txt", "plain"),
             encrypted = offered("vocabulary.enc.txt", "encrypted");
  EXPECT_TRUE(apply({plain, encrypted}));
  // Both files lie there already; what changes is that the backend now lists the plain one alone.
  // The third pass finds the choice made and has nothing to announce.
  EXPECT_TRUE(apply({plain}));
  EXPECT_FALSE(apply({plain}));
}

TEST_F(FileUpdate, LogsNoPassword) {
  const LogLines log;
  const std::string url = web_.serve("new", "new").insert(strlen("http://"), "ann:secret@");
  // In the second URL the password has a slash, so the login must be cut at the last '@'. In the
  // third the first colon isn't that of "://", so everything before the '@' is hidden.
  apply({{"good", id_of("new"), url},
         {"malformed", id_of("new"), "http://ann:secret/@host/new"},
         {"without a scheme", id_of("new"), "ann:secret://@[/new"}});
  EXPECT_EQ(folder(), (Files{{"good", "new"}}));
  const std::string lines = log.text();
  EXPECT_NE(lines.find("from http://***@host/new"), lines.npos);
  EXPECT_EQ(lines.find("secret"), lines.npos) << lines;
}

}  // namespace
}  // namespace kyt_sdk_impl
