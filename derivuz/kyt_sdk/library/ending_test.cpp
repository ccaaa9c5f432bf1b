// Games that end one of their threads, or themselves, while the library is at work for them.
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>

#include "derivuz/kyt_sdk/library/testing/run_game.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/eventually.h"
#include "testing/files/temp_root.h"
#include "testing/network/loopback_tcp.h"

namespace {

void write_settings(const TempRoot& root, const std::string& settings) {
  const std::string folder = root.path() + "/TEMP/kytsdk_cfg";
  std::filesystem::create_directories(folder);
  std::ofstream(folder + "/kyt_sdk_conf.xml") << "<Config>" << settings << "</Config>";
}

TEST(EndingGame, MayCancelItsThreads) {
  const TempRoot root;
  write_settings(root,
                 "<log_config_><bill_output_>2</bill_output_></log_config_>"
                 "<uic_config_><use_backend_check_>0</use_backend_check_></uic_config_>");
  for (const char* way : {"cancel", "release"}) {
    const StandInBackend backend;
    EXPECT_EQ(run_game({"timeout --signal=KILL 20", ENDING_GAME, backend.ip(), way}).exit_code, 0)
        << way;
  }
}

TEST(EndingGame, DoesNotWaitForASilentDatabase) {
  const TempRoot root;
  const LoopbackListener database;
  write_settings(root,
                 "<config_from_mysql_><cnt_>1</cnt_><config_list_><type_>1</type_><db_config_>"
                 "<hostname_>" +
                     database.address().ip_text() + "</hostname_><port_>" +
                     std::to_string(database.address().port()) +
                     "</port_></db_config_></config_list_></config_from_mysql_>");
  const StandInBackend backend;
  for (const char* way : {"exit", "handler"}) {
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(run_game({"timeout --signal=KILL 20", ENDING_GAME, backend.ip(), way}).exit_code, 0)
        << way;
    EXPECT_LT(std::chrono::steady_clock::now() - start, allowed(std::chrono::seconds(2))) << way;
  }
}

}  // namespace
