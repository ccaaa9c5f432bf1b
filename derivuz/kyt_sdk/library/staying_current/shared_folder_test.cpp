// Four games update the same folder, and three of them are killed meanwhile.
#include <gtest/gtest.h>

#include <fstream>
#include <list>
#include <random>
#include <set>

#include "commlib/qollib/install/file_installer.h"
#include "commlib/qollib/os/file/drive_root.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/library/staying_current/running_game.h"
#include "testing/backend/file_announcer.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/files/zip_writer.h"
#include "testing/process/child_process.h"

namespace {

using namespace std::chrono_literals;
using kyt_sdk_impl::KytSdkFileUtility::kConfigFolder;

constexpr int kRounds = 4;
constexpr int kEntries = 6;

// The files of a round: the words, an archive, and the files that are in the archive.
Files version(int round) {
  const auto text = [round](size_t size) {
    return std::string(size, static_cast<char>('a' + round));
  };
  Files files = {{"words", text(500000)}};
  std::vector<ZipEntry> entries;
  for (int i = 0; i < kEntries; ++i) {
    entries.push_back({"inner/" + std::to_string(i), text(100000 + i)});
    files[entries.back().name] = entries.back().content;
  }
  files["all.zip"] = zip(entries);
  return files;
}

// Sleeps until its round begins: then a file appears that holds the backend's address. From then on
// the game's time runs fifty times as fast as ours, until the game is killed.
int game_of_round(int round) {
  const std::string signal = QOL_OS::native_path("C:\\round " + std::to_string(round));
  std::string backend;
  while (!(std::ifstream(signal) >> backend)) std::this_thread::sleep_for(10ms);
  for (RunningGame game(backend);; std::this_thread::sleep_for(1ms)) game.tick(50ms);
}

// Checks again and again that each file in the folder is a whole file of one of the rounds. It
// doesn't take the folder's lock.
class Watcher {
 public:
  Watcher() {
    for (int round = 0; round <= kRounds; ++round) {
      for (const auto& [name, content] : version(round)) whole_[name].insert(id_of(content));
    }
    whole_["all.zip"].insert("");  // the archive is missing while the next one is unpacked
    thread_ = std::jthread([this](std::stop_token end) {
      while (!end.stop_requested()) look();
    });
  }

 private:
  void look() const {
    for (const auto& [name, ids] : whole_) {
      EXPECT_TRUE(ids.contains(QOL_LIB::file_id(kConfigFolder + name))) << name;
    }
  }

  std::map<std::string, std::set<std::string>> whole_;
  std::jthread thread_;
};

TEST(SharedFolder, HoldsWholeFilesWhoeverIsKilled) {
  const TempRoot root;
  write_files(kConfigFolder, version(0));
  std::list<ChildProcess> games;  // made before this process has threads
  for (int i = 0; i < 4 * kRounds; ++i)
    games.emplace_back([i] { return game_of_round(1 + i / 4); });

  StandInBackend backend;
  HttpServer web;
  FileAnnouncer announcer(backend, web);
  const Watcher watcher;
  std::random_device random;
  for (int round = 1; round <= kRounds; ++round) {
    const Files files = version(round);
    for (const char* name : {"all.zip", "words"}) announcer.announce(name, files.at(name));
    const int requests_before = web.requests();
    write_files(root.path(), {{"round " + std::to_string(round), backend.ip()}});

    ASSERT_TRUE(eventually([&] { return web.requests() > requests_before; }));
    for (int killed = 0; killed < 3; ++killed) {
      std::this_thread::sleep_for(std::chrono::microseconds(random() % 15000));
      games.pop_front();
    }
    for (const auto& [name, content] : files)
      EXPECT_TRUE(eventually([&] { return content_of(kConfigFolder + name) == content; })) << name;
    games.pop_front();
  }
}

}  // namespace
