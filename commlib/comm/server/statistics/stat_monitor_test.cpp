#include "commlib/comm/server/statistics/stat_monitor.h"

#include <gtest/gtest.h>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/comm/protocol/route.ksb.h"
#include "commlib/comm/server/statistics/server_frame_monitor.h"
#include "commlib/comm/server/testing/counted_statistics.h"
#include "commlib/qollib/os/file/directory.h"

namespace {

TEST(StatMonitor, CountsOnceItHasAFileAndWhileItsSwitchIsOn) {
  const TempRoot root;
  Comm_Stat_Monitor monitor;
  EXPECT_EQ(monitor.increase_one(1, 2, 3), -1);
  ASSERT_EQ(monitor.init_stat_file({20039, 7}), 0);
  EXPECT_EQ(monitor.increase_one(1, 2, 3), 0);
  monitor.set_stat_switch(false);
  EXPECT_EQ(monitor.increase_one(1, 2, 3) + monitor.set_gauge(1, 2, 3, 9), 0);

  QOL_Server_Status reader;
  ASSERT_EQ(reader.attach_status("KYT_20039_7.STAT"), 0);
  EXPECT_EQ(reader.get_counter(1, 2, 3), 1u);
  EXPECT_EQ(Comm_Stat_Monitor().init_stat_file({20039, 7}, 0), 0);
  EXPECT_EQ(QOL_Server_Status().attach_status("APPLIGHT_0_20039_7.STAT"), 0);
}

TEST(StatMonitor, AFilesNameAndSizeTellWhatItIs) {
  const struct {
    const char* name;
    uint64_t size;
    int32_t result;
    bool is_brak = false, is_light_app = false;
    uint32_t light_app_id = 0;
    bool with_classify = false, with_metric = false;
  } kCases[] = {
      {"KYT_2_3.STAT", 3145792, 0},
      {"BRAK_2_3.STAT", 19923056, 0, true, false, 0, true},
      {"LIGHTBRAK_2_3.STAT", 36700320, 0, true, true, 0, true, true},
      {"LIGHT_2_3.STAT", 3145792, 0, false, true},
      {"APPLIGHTBRAK_12_2_3.STAT", 3145792, 0, true, true, 12},
      {"APPLIGHT_12_2_3.STAT", 1000, 5175, false, true, 12},
      {"APPLIGHTX_1_2_3.STAT", 3145792, 5166},
      {"KYT_2.STAT", 3145792, 5166},
      {"FOO_2_3.STAT", 3145792, 5166},
  };
  const TempRoot root;
  QOL_OS::mkdir_path(QOL_OS::kShmFolder);
  for (const auto& c : kCases) {
    QOL_OS::truncate(QOL_OS::shm_path(c.name), c.size);
    Comm_Stat_File_Info info;
    EXPECT_EQ(Comm_Stat_Monitor::parse_stat_file_name(c.name, &info, !c.is_light_app), 5166);
    EXPECT_EQ(Comm_Stat_Monitor::parse_stat_file_name(c.name, &info), c.result) << c.name;
    if (c.result == 5166) continue;
    EXPECT_EQ(info.service, ServicesId(2, 3)) << c.name;
    EXPECT_EQ(std::tie(info.is_brak, info.light_app_id, info.with_classify, info.with_metric),
              std::tie(c.is_brak, c.light_app_id, c.with_classify, c.with_metric))
        << c.name;
    if (c.name[0] == 'L') continue;  // build_stat_file_name() makes no such names
    const auto light_app = c.is_light_app ? std::optional(c.light_app_id) : std::nullopt;
    EXPECT_EQ(Comm_Stat_Monitor::build_stat_file_name(c.is_brak, {2, 3}, light_app), c.name);
  }
}

TEST(StatMonitor, CountsTheCodecsFailuresUnderTheGame) {
  const CountedStatistics counted;
  ServerFrameMonitor::instance().set_game_id(5);
  const auto frame = Comm_App_Frame::create(65536);
  frame->frame_command_ = 7;
  FrameRouteInfo route;
  route.construct();
  frame->appdata_encode(1, route);
  frame->appdata_write_buf(1, "ab", 2);
  frame->appdata_decode(route);
  frame->frame_len_ = 65500;
  frame->fill_routeinfo(65536, route);
  FrameMonitor::install(nullptr);

  EXPECT_EQ(counted.of(comm::kStatEncodeFailed, 5, 7), 2u);
  EXPECT_EQ(counted.of(comm::kStatDecodeFailed, 5, 7), 1u);
  EXPECT_EQ(counted.of(comm::kStatRouteInfoFailed, 5, Comm_Stat_Monitor::kUnclassified), 1u);
}

}  // namespace
