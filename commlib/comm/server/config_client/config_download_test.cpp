/*
 * Tests downloads from servers that run inside the test, into a cfg/ below a temporary folder.
 * Most tests put a file on the slave, fetch it over the fixture's link, and compare the result,
 * the whole content of cfg/ and sometimes the log. Comparing the whole folder also shows backups
 * and unfinished files that shouldn't be there. The last test goes through get_config_file_ex()
 * instead, with a master that names the slave.
 */
#include "commlib/comm/server/config_client/config_download.h"

#include <future>

#include "commlib/comm/server/testing/config_client_test.h"
#include "commlib/comm/server/testing/frames.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "testing/files/zip_writer.h"

namespace {

using cfgsvr::Download;
using FileReply = CfgSvrGetConfigFileRsp;

class ConfigDownload : public ConfigClientTest {
 protected:
  ConfigDownload() { link_.init_plov_ex({{2, 17}, slave_.ip(), 9000}); }

  // Puts the content on the slave first, so a second call with the same content meets a current
  // file, and one with another content an update.
  Download download(const std::string& name, const std::string& content) {
    slave_.put_file(name, content);
    return cfgsvr::download(link_, kOwn, name);
  }

  // Leaves out what a download may write: the folder itself, its lock and the report on unpacking.
  // Whatever remains has escaped from cfg/.
  Files files_outside_cfg() const {
    Files files = files_in(folder_.top());
    std::erase_if(files, [](auto& file) { return file.first.starts_with("servers/game/cfg/"); });
    files.erase("servers/game/cfg.lock");
    files.erase("servers/game/log/uncompress.txt");
    return files;
  }

  cfgsvr::ConfigLink link_;
};

TEST_F(ConfigDownload, AFileComesInPiecesAndOnlyWhenItHasChanged) {
  const std::string content = patterned(150000);
  // The pieces have 64000, 64000 and 22000 bytes, hence three requests.
  EXPECT_EQ(download("words.txt", content).length, 150000u);
  ASSERT_EQ(slave_.count(Server::kFile), 3u);
  for (uint32_t i = 0; i < 3; ++i)
    EXPECT_EQ(+slave_.request<CfgSvrGetConfigFileReq>(Server::kFile, i)->recv_len_, i * 64000);

  // The digest of the stored file goes out with the request, so a single reply settles it: the
  // count rises from 3 to 4, and no backup appears.
  const Download again = download("words.txt", content);
  EXPECT_EQ(again.code, 0);
  EXPECT_EQ(again.length, 0u);
  EXPECT_EQ(slave_.count(Server::kFile), 4u);
  EXPECT_EQ(files_in("cfg"), (Files{{"words.txt", content}}));

  download("words.txt", "new");
  EXPECT_EQ(files_in("cfg"), (Files{{"words.txt", "new"}, {".words.txt", content}}));
}

// The name must come back whole in the reply, or take_piece() would refuse it as another file's.
TEST_F(ConfigDownload, ANameMayFillItsField) {
  EXPECT_EQ(download(std::string(127, 'n'), "text").code, 0);
}

TEST_F(ConfigDownload, AWrongReplyLeavesTheOldFile) {
  // The case "no end" claims exactly the largest length, which is allowed. After 819 pieces there
  // are 52416000 bytes, and the 820th makes 52480000, more than the 52428800 claimed.
  const struct {
    const char* behaviour;
    std::function<void(FileReply&)> spoil;
    Download::Step failed_at = Download::kReply;
  } kCases[] = {
      {"a refusal", [](auto& reply) { reply.result_ = 1; }},
      {"another name", [](auto& reply) { reply.cfg_base_info_.cfg_name_[0] = 'A'; }},
      {"another service", [](auto& reply) { reply.cfg_base_info_.svc_id_ = 8; }},
      {"more than the whole", [](auto& reply) { reply.cfg_len_ = 2; }},
      {"no bytes while more are due", [](auto& reply) { reply.data_len_ = 0; }},
      {"no end",
       [](auto& reply) { reply.cfg_len_ = cfgsvr::kLargestFile, reply.data_len_ = 64000; }},
      {"a file that is too large",
       [](auto& reply) { reply.cfg_len_ = cfgsvr::kLargestFile + 1, reply.data_len_ = 64000; }},
      {"a byte now and then",
       [&](auto& reply) {
         // At 4 seconds a reply, the limit of 600 seconds is passed after about 150 of the million
         // bytes.
         reply.cfg_len_ = 1000000, reply.data_len_ = 1;
         clock_.advance(std::chrono::seconds(4));
       }},
      {"another content", [](auto& reply) { reply.data_buf_[0] ^= 1; }, Download::kDigest},
  };
  download("a.txt", "old");
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    slave_.spoil_record(Server::kFile, c.spoil);
    const Download result = download("a.txt", "new");
    EXPECT_EQ(result.code, 5162);
    EXPECT_EQ(result.failed_at, c.failed_at);
    // No backup may appear either. As "old" stays in place, the next case starts from the same
    // state.
    EXPECT_EQ(files_in("cfg"), (Files{{"a.txt", "old"}}));
  }
  // The 0 shows that nothing had been kept when the file was refused.
  EXPECT_EQ(logged("recv file too large, a.txt, recv_len=0, data_len_=64000"), 1u);
}

TEST_F(ConfigDownload, AFullDiskLeavesTheOldFileAndIsLogged) {
  download("a.txt", "old");
  // One name has an old version and the other has none, so neither a damaged file nor the
  // beginning of a new one may stay behind.
  for (const char* name : {"a.txt", "a_new_one.txt"}) {
    const FullDisk disk(10);
    EXPECT_EQ(download(name, patterned(100000)).failed_at, Download::kStore);
  }
  EXPECT_EQ(files_in("cfg"), (Files{{"a.txt", "old"}}));
  EXPECT_EQ(logged("failed, ret=-1, error: File too large"), 2u);
}

TEST_F(ConfigDownload, WhatReplacesTheFileAtOnceIsNotTakenForIt) {
  QOL_LIB::set_log_sink(
      [](int, const char* format, va_list) {
        // The sink sees the format before its arguments are filled in. This message comes after
        // the file is in place and before download() looks at it again, so the other content
        // arrives just between the two.
        if (std::string_view(format).ends_with("write %s succ"))
          write_files("cfg", {{"a.txt", "another server's"}});
      },
      QOL_LIB::kLogInfo);
  const Download result = download("a.txt", "new");
  ASSERT_TRUE(result.known);
  // If the digest of "new" were remembered, the client would claim a content that is no longer in
  // the folder.
  EXPECT_EQ(result.known->id, cfgsvr::caculate_config_md5("a.txt"));
  EXPECT_EQ(files_in("cfg")["a.txt"], "another server's");
}

TEST_F(ConfigDownload, NoNameLeadsOutOfTheFolderOrRunsAnything) {
  for (const std::string& name :
       std::vector<std::string>{"", folder_.top() + "/x", "../x", "a/../../x", "..", ".", "a/",
                                "..\\x", "a\nb", "a\x7f"})
    EXPECT_EQ(download(name, "text").code, 5162) << name;
  // The names are refused before anything is sent.
  EXPECT_EQ(slave_.count(Server::kFile), 0u);

  // These names are odd but lawful. A shell would run the "touch z" in two of them, and a backup
  // of "./x" with its dot at the wrong place would be "../x".
  for (const char* name : {"./x", "inner/y", "a;touch z;.zip", "$(touch z).zip", "C:x", "-d.zip"}) {
    EXPECT_EQ(download(name, zip({{"1", "1"}})).code, 0) << name;
    EXPECT_EQ(download(name, zip({{"1", "2"}})).code, 0) << name << ", and its backup";
  }
  EXPECT_EQ(files_outside_cfg(), Files{});
  EXPECT_FALSE(files_in("cfg").contains("z"));
}

TEST_F(ConfigDownload, AnArchiveIsUnpackedIntoTheFolderOnly) {
  EXPECT_EQ(download("all.zip", zip({{"a.txt", "a"}, {"inner/b.txt", "b"}})).code, 0);
  EXPECT_EQ(files_in("cfg")["inner/b.txt"], "b");
  EXPECT_EQ(files_in("log")["uncompress.txt"],
            "cfg/all.zip: unpacked\n  ok      a.txt\n  ok      inner/b.txt\n");

  // The entries try four ways out: a path that climbs, an absolute path, a link to the folder
  // above, and a file written through that link.
  const std::string hostile = zip({{"../out", "x"},
                                   {folder_.top() + "/out", "x"},
                                   {"up", "..", ZipEntry::kLink},
                                   {"up/out", "x"}});
  const Download result = download("bad.zip", hostile);
  EXPECT_EQ(result.code, 5162);
  EXPECT_EQ(result.failed_at, Download::kUnpack);
  // The archive is stored although it failed, since another try would unpack no more of it.
  EXPECT_EQ(files_in("cfg")["bad.zip"], hostile);
  EXPECT_TRUE(files_in("log")["uncompress.txt"].starts_with(
      "cfg/bad.zip: NOT unpacked whole\n  failed  ../out\n"));
  EXPECT_EQ(files_outside_cfg(), Files{});
}

TEST_F(ConfigDownload, TheArchiveBeforeIsKept) {
  const std::string old = zip({{"a.txt", "1"}});
  EXPECT_EQ(download("all.zip", old).code, 0);
  EXPECT_EQ(download("all.zip", zip({{"a.txt", "2"}})).code, 0);
  EXPECT_EQ(files_in("cfg")[".all.zip"], old);
  EXPECT_EQ(logged("bak_file file bak and updated, cfg/all.zip->cfg/.all.zip"), 1u);
}

TEST_F(ConfigDownload, AnArchiveThatFoundSomethingInItsWayComesAgain) {
  const std::string archive = zip({{"inner/a.txt", "a"}});
  // A plain file now has the name of the folder that the archive needs.
  write_files("cfg", {{"inner", "in the way"}});
  const Download result = download("all.zip", archive);
  EXPECT_EQ(result.code, 5162);
  EXPECT_EQ(result.failed_at, Download::kUnpack);
  std::filesystem::remove("cfg/inner");
  EXPECT_EQ(download("all.zip", archive).code, 0);
  // A current archive would also give the code 0, so only this file proves that it was fetched and
  // unpacked again.
  EXPECT_EQ(files_in("cfg")["inner/a.txt"], "a");
}

TEST_F(ConfigDownload, AnOldArchiveIsUnpackedAgainWhenTheServersReturnToIt) {
  const std::string old = zip({{"a.txt", "1"}});
  EXPECT_EQ(download("all.zip", old).code, 0);
  write_files("cfg", {{"inner", "in the way"}});
  // The second archive fails at inner/b.txt, but its a.txt is already in place.
  EXPECT_EQ(download("all.zip", zip({{"a.txt", "2"}, {"inner/b.txt", "2"}})).code, 5162);
  EXPECT_EQ(files_in("cfg")["a.txt"], "2");
  // The old archive must no longer lie in cfg/ by now. Otherwise the slave would call it current,
  // and a.txt would remain at "2".
  EXPECT_EQ(download("all.zip", old).code, 0);
  EXPECT_EQ(files_in("cfg")["a.txt"], "1");
}

TEST_F(ConfigDownload, AnArchiveThatWasLeftHalfUnpackedComesAgain) {
  const std::string archive = zip({{"a.txt", "a"}, {"b.txt", "b"}});
  // It is static so that the sink can use it without a capture.
  static std::atomic<bool> ending;
  {
    ending = false;
    const QOL_OS::InterruptibleScope scope(ending);
    // Each entry is logged. Once the first file is there, the process is told to end.
    QOL_LIB::set_log_sink(
        [](int, const char*, va_list) { ending = std::filesystem::exists("cfg/a.txt"); },
        QOL_LIB::kLogInfo);
    EXPECT_EQ(download("all.zip", archive).code, 5162);
  }
  // Neither b.txt nor the archive is there. A stored archive would count as current, and b.txt
  // would never come.
  EXPECT_EQ(files_in("cfg"), (Files{{"a.txt", "a"}}));
  EXPECT_EQ(download("all.zip", archive).code, 0);
  EXPECT_TRUE(std::filesystem::remove("cfg/b.txt"));
  // This unpacks what lies in the folder without asking the slave, which shows that the archive
  // was stored this time.
  EXPECT_EQ(cfgsvr::uncompress_file("all.zip"), 0);
  EXPECT_EQ(files_in("cfg")["b.txt"], "b");
}

TEST_F(ConfigDownload, WaitsWhileAnotherProcessHoldsTheLock) {
  download("a.txt", "old");
  QOL_File_Lock others;
  ASSERT_TRUE(cfgsvr::lock_folder(others));
  EXPECT_EQ(cfgsvr::write_local_file_no_lock("a.txt", "the other's"), 0);
  auto waiting = std::async([&] { return download("a.txt", "new").code; });
  // The 200 milliseconds are far below the ten seconds that a writer waits for the lock, so the
  // download must still be waiting.
  EXPECT_EQ(waiting.wait_for(std::chrono::milliseconds(200)), std::future_status::timeout);
  others.unlock();
  EXPECT_EQ(waiting.get(), 0);
  // The backup has the other's text and not "old", so it was made from the file that was there
  // once the lock was free.
  EXPECT_EQ(files_in("cfg"), (Files{{"a.txt", "new"}, {".a.txt", "the other's"}}));
}

TEST_F(ConfigDownload, AToolFetchesOneFileByWayOfAMaster) {
  const auto fetch = [](const char* name = "a.txt") {
    return cfgsvr::get_config_file_ex(kOwn, name);
  };
  slave_.put_file("a.txt", "text");
  EXPECT_EQ(fetch(), -1);
  write_files("cfg", {{"master_ip", ""}});
  EXPECT_EQ(fetch(), -2);

  // Only the first line counts, without the spaces around it.
  write_files("cfg", {{"master_ip", " " + master_.ip() + " \nmore"}});
  EXPECT_EQ(fetch(), 4);
  EXPECT_EQ(files_in("cfg")["slave_ip"], slave_.ip() + " 9000 2 17\n");
  EXPECT_EQ(fetch(), 0);
  EXPECT_EQ(fetch("missing"), -6);
  EXPECT_EQ(master_.count(Server::kSlaveByService), 1u) << "the slave is noted";

  slave_.kill();
  // The noted slave is dead, and the master still names the same one, so the second link fails
  // too.
  EXPECT_EQ(fetch(), -4);
  Server next;
  next.put_file("a.txt", "newer");
  master_.assign(next, 18);
  // The note still names the dead slave. The master is asked again, and the result is the length
  // of "newer".
  EXPECT_EQ(fetch(), 5);
  EXPECT_EQ(files_in("cfg")["slave_ip"], next.ip() + " 9000 2 18\n");
  next.kill();
  master_.kill();
  // The noted slave fails first, and then there is no master to name another. That gives -3 and
  // not -4.
  EXPECT_EQ(fetch(), -3);
}

}  // namespace
