// The shared library itself: its exports, its plugins, and how a game with it begins and ends.
#include <gtest/gtest.h>
#include <stdio.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <string>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"

namespace {

std::set<std::string> listed_exports() {
  std::ifstream file(EXPORTS);
  std::set<std::string> names;
  for (std::string word; file >> word;)
    if (word.ends_with(';') && word != "*;" && word != "};")
      names.insert(word.substr(0, word.size() - 1));
  return names;
}

std::set<std::string> shown_exports() {
  std::set<std::string> names;
  FILE* const nm = popen("nm --dynamic --defined-only --format=posix " LIBRARY, "r");
  char name[256];
  while (fscanf(nm, "%255s%*[^\n]", name) == 1) names.insert(name);
  pclose(nm);
  return names;
}

TEST(Library, ShowsItsExportsAndNothingElse) {
  EXPECT_FALSE(listed_exports().empty());
  EXPECT_EQ(shown_exports(), listed_exports());
}

TEST(Library, CarriesNothingThatOnlyAServerNeeds) {
  const std::string needs = run_game({"readelf --dynamic", LIBRARY}).output;
  EXPECT_NE(needs.find("libprotobuf"), std::string::npos);
  EXPECT_EQ(needs.find("prometheus"), std::string::npos);

  const std::string symbols = run_game({"nm --demangle", LIBRARY}).output;
  EXPECT_NE(symbols.find("Comm_App_Frame::"), std::string::npos) << "it shows no classes at all";
  std::set<std::string> classes{"prometheus", "QOL_Mmap_File", "QOL_Timer_Queue", "BuddyAlloc"};
  for (const auto& file : std::filesystem::recursive_directory_iterator(SERVER_SOURCES)) {
    if (file.path().extension() != ".h") continue;
    std::ifstream header(file.path());
    for (std::string line; std::getline(header, line);) {
      char name[64];
      const bool defines = line.starts_with("class ") && !line.ends_with(';');
      if (defines && sscanf(line.c_str(), "class %63s", name) == 1) classes.insert(name);
    }
  }
  EXPECT_TRUE(classes.contains("Comm_Stat_Monitor"));
  for (const auto& name : classes) {
    EXPECT_EQ(symbols.find(" " + name + "::"), std::string::npos) << name;
  }
}

// With this level, the library logs all that it does, and also sends these lines to the backend.
void log_everything(const std::string& root) {
  const std::string folder = root + "/TEMP/kytsdk_cfg";
  std::filesystem::create_directories(folder);
  std::ofstream(folder + "/kyt_sdk_conf.xml")
      << "<Config><log_config_><log_level_>1</log_level_></log_config_></Config>";
}

// The library logs this count when a game asks for its first plugin. If two plugins had the same
// id, the count would be lower.
TEST(Library, RegistersAllItsPluginsWhenItIsLoaded) {
  const TempRoot root;
  log_everything(root.path());
  const StandInBackend backend;
  EXPECT_EQ(run_game({LOADING_GAME, LIBRARY, backend.ip(), "never"}).exit_code, 6)
      << "the plugin that this game asks for is not among them";
  const std::string log = files_in("C:\\TEMP")["kyt_sdk.log"];
  EXPECT_NE(log.find("the count of registered plugins is: 17"), log.npos) << log;
}

TEST(Library, SaysTheVersionThatItsFileBears) {
  const TempRoot root;
  const StandInBackend backend;
  run_game({LOADING_GAME, LIBRARY, backend.ip(), "never"});
  const std::string file = LIBRARY;  // libkyt_sdk.so.1.20.10
  const std::string version = "derivuz-kyt_sdk-" + file.substr(file.rfind(".so.") + 4);
  const std::string record = files_in("C:\\TEMP")["kyt_sdk_init.log"];
  EXPECT_NE(record.find("\"sdk_version\":\"" + version + "\""), record.npos) << record;
}

class LibraryLife : public testing::TestWithParam<const char*> {};

TEST_P(LibraryLife, EndsWellAHundredTimesInARow) {
  const TempRoot root;
  log_everything(root.path());
  const StandInBackend backend;
  for (int i = 0; i < 100; ++i) {
    // The address sanitiser's search for leaks takes as long as the game, so only every tenth game
    // is searched.
    const char* const before = i % 10 == 0 ? "" : "export ASAN_OPTIONS=detect_leaks=0; ";
    const GameRun run = run_game({LOADING_GAME, TESTED_LIBRARY, backend.ip(), GetParam()}, before);
    ASSERT_EQ(run.exit_code, 0) << "game " << i;
  }
  EXPECT_EQ(backend.faults(), std::vector<std::string>{});
}

INSTANTIATE_TEST_SUITE_P(ReleasedBy, LibraryLife, testing::Values("release", "callback", "never"),
                         [](const auto& info) { return std::string(info.param); });

TEST(Library, LetsTheGameEndWhileACallbackCannot) {
  const TempRoot root;
  const struct {
    const char* how;
    const char* output;
    bool sends_last_messages = true;
  } kCases[] = {
      {"stuck", "end\n"},
      {"stuck_release", "end\n"},
      {"stuck_child", "end\nend\n"},
      // The second exit() ends the process while the first one may still be sending.
      {"stuck_handler", "end\n", false},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.how);
    StandInBackend backend;
    // In a forked child, what belongs to the other threads looks like a leak.
    const GameRun run =
        run_game({"timeout --signal=KILL 10", LOADING_GAME, TESTED_LIBRARY, backend.ip(), c.how},
                 "export ASAN_OPTIONS=detect_leaks=0; ");
    EXPECT_EQ(run.exit_code, 0);
    EXPECT_EQ(run.output, c.output);
    if (c.sends_last_messages) {
      EXPECT_FALSE(backend.wait_for_messages(1).empty());
    }
  }
}

TEST(Library, IsHardened) {
  const std::string shown =
      run_game({"readelf --wide --dynamic --dyn-syms --segments", LIBRARY}).output;
  for (const char* mark : {"GNU_RELRO", "BIND_NOW", "__stack_chk_fail"}) {
    EXPECT_NE(shown.find(mark), shown.npos) << mark;
  }
}

}  // namespace
