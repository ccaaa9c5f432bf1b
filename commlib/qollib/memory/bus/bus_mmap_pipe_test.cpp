#include "commlib/qollib/memory/bus/bus_mmap_pipe.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <future>

#include "commlib/qollib/thread/locks/file_lock.h"
#include "testing/files/disk_without_locks.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"

namespace {

using namespace std::chrono_literals;

struct Frame {
  uint32_t length = sizeof(Frame);
  int number = 0;
};

constexpr BusOptions kWatchful{.max_bus_check_pkg_num = 1000, .max_bus_check_time_gap = 1s};

class Bus : public testing::Test {
 protected:
  int open(QOL_BusPipe_TwoWay& bus, BusStart start, size_t capacity = 64,
           const BusOptions& options = kWatchful) {
    return bus.initialize(path_, capacity, capacity, sizeof(Frame), start, 0, options);
  }
  static int push(QOL_Bus_MMAPPipe& bus, int number) {
    const Frame frame{.number = number};
    return bus.push_back_bus(1, &frame);
  }
  static int pop(QOL_Bus_MMAPPipe& bus) {
    Frame frame;
    return bus.pop_front_bus(1, &frame) == 0 ? frame.number : -1;
  }
  void overwrite(size_t offset, uint64_t value) {
    std::fstream(path_).seekp(offset).write(reinterpret_cast<const char*>(&value), sizeof(value));
  }

  TempRoot root_;
  HandMovedClock clock_;
  const std::string path_ = root_.path() + "/bus";
  QOL_BusPipe_TwoWay one_, other_;
  QOL_Bus_MMAPPipe attached_;
};

TEST_F(Bus, TheHeadHasTheRoundedCapacities) {
  ASSERT_EQ(open(one_, BusStart::kAnew, 1048569), 0);
  const std::string file = content_of(path_);
  ASSERT_EQ(file.size(), 2105456u);
  const struct {
    const char* field;
    size_t offset;
    uint64_t value;
  } kFields[] = {
      {"the size of a number", 0, 8},
      {"the number of pipes", 8, 2},
      {"the second pipe's capacity", 24, 1048576},
      {"a third pipe's capacity", 32, 0},
      {"the size of the second pipe's room", 4120, 1048624},
      {"the same size, where this room begins", 1056832, 1048624},
  };
  for (const auto& c : kFields) {
    EXPECT_EQ(*reinterpret_cast<const uint64_t*>(&file[c.offset]), c.value) << c.field;
  }
}

TEST_F(Bus, AStartKeepsTheFramesOrDropsThem) {
  ASSERT_EQ(open(one_, BusStart::kKeepFrames), 0);
  for (const int number : {1, 2, 3}) push(one_, number);
  one_.close();
  EXPECT_EQ(push(one_, 4), -1);

  const LogLines log(QOL_LIB::kLogError);
  EXPECT_EQ(open(other_, BusStart::kKeepFrames, 128), -1);
  EXPECT_NE(log.lines().at(0).find("QOL_BUS_PIPE_HEAD <0> old size_t_len[64]"), std::string::npos);
  EXPECT_EQ(attached_.initialize(path_, 100), -1) << "another max_node_len";

  ASSERT_EQ(open(other_, BusStart::kKeepFrames), 0);
  EXPECT_EQ(pop(other_), 1);
  ASSERT_EQ(attached_.initialize(path_, sizeof(Frame)), 0);
  EXPECT_EQ(pop(attached_), 2);
  ASSERT_EQ(open(other_, BusStart::kAnew), 0);
  EXPECT_EQ(pop(other_), -1);
}

TEST_F(Bus, AnUnfinishedFileIsMadeAgain) {
  for (const size_t length : {0, 8208, 8300, 20000}) {
    std::ofstream(path_) << std::string(length, '\0');
    EXPECT_EQ(attached_.initialize(path_, sizeof(Frame)), -1) << length;
    EXPECT_EQ(open(one_, BusStart::kKeepFrames), 0) << length;
  }
}

TEST_F(Bus, ADamagedFileIsRefused) {
  const struct {
    const char* damage;
    size_t offset;
    uint64_t value;
    size_t new_length = 0;  // 0: the file keeps its length
  } kCases[] = {
      {"another width", 0, 4},
      {"no pipes", 8, 0},
      {"too many pipes", 8, 513},
      {"a pipe larger than its room", 16, 4096},
      {"a room that wraps", 4112, UINT64_MAX - 100},
      {"a ring of another size", 8208 + 8, 4096},
      {"a position outside the ring", 8208 + 32, 4096},
      {"cut short", 0, 8, 8400},
  };
  const LogLines log;
  for (const auto& c : kCases) {
    ASSERT_EQ(open(one_, BusStart::kAnew), 0);
    overwrite(c.offset, c.value);
    if (c.new_length > 0) std::filesystem::resize_file(path_, c.new_length);
    EXPECT_EQ(attached_.initialize(path_, sizeof(Frame)), -1) << c.damage;
    EXPECT_EQ(open(other_, BusStart::kKeepFrames), -1) << c.damage;
    EXPECT_EQ(pop(other_), -1) << c.damage;
  }
  EXPECT_TRUE(log.lines().back().ends_with("last error=22|Invalid argument.")) << log.text();
}

TEST_F(Bus, RefusesWhatNoFileCanHold) {
  for (const auto& capacities : {std::vector<size_t>{}, std::vector<size_t>(513, 64),
                                 std::vector<size_t>{SIZE_MAX}, std::vector<size_t>{8}}) {
    EXPECT_EQ(attached_.initialize(path_, capacities, 8, BusStart::kAnew), -1);
  }
  EXPECT_EQ(open(one_, BusStart::kAnew, 64, {.sharemem_type = BusOptions::Kind{3}}), -1);
}

TEST_F(Bus, RefusesADiskWithoutLocks) {
  const DiskWithoutLocks disk;
  EXPECT_EQ(open(one_, BusStart::kAnew), -1);
}

TEST_F(Bus, BothSidesMeetAgainWhenTheFileIsRemoved) {
  ASSERT_EQ(open(one_, BusStart::kAnew), 0);
  ASSERT_EQ(open(other_, BusStart::kAnew), 0);
  for (const int number : {1, 2}) {
    clock_.advance(1s);
    EXPECT_EQ(push(other_, number), 0);
    EXPECT_EQ(pop(one_), number) << "kAnew only counts at the start: later, no file is removed";
    QOL_OS::remove(path_);
  }
}

TEST_F(Bus, AWaitForTheLockOfARemovedFileLeavesTheNewFileAlone) {
  QOL_File_Lock slow_peer;
  slow_peer.open(path_, O_RDWR | O_CREAT, 0600);
  slow_peer.lock_write();
  auto waiting = std::async(std::launch::async, [&] { return open(one_, BusStart::kKeepFrames); });
  EXPECT_EQ(waiting.wait_for(100ms), std::future_status::timeout);

  ASSERT_EQ(open(other_, BusStart::kAnew), 0);
  push(other_, 7);
  slow_peer.unlock();
  EXPECT_EQ(waiting.get(), 0);
  clock_.advance(1s);
  EXPECT_EQ(pop(one_), 7);
}

TEST_F(Bus, ChecksItsFileAsOftenAsTheOptionsSay) {
  const auto finds_new_file = [&](uint32_t calls, std::chrono::seconds gap) {
    open(one_, BusStart::kAnew, 64,
         {.max_bus_check_pkg_num = calls, .max_bus_check_time_gap = gap});
    open(other_, BusStart::kAnew);
    push(other_, 7);
    clock_.advance(5s);
    return pop(one_) == 7 || pop(one_) == 7 || pop(one_) == 7;
  };
  EXPECT_TRUE(finds_new_file(100, 5s));
  EXPECT_TRUE(finds_new_file(2, 6s));
  EXPECT_FALSE(finds_new_file(3, 6s));
  EXPECT_FALSE(finds_new_file(0, 1s));
  EXPECT_FALSE(finds_new_file(1, 0s));
}

TEST_F(Bus, TriesAgainAfterAFileThatItCouldNotTake) {
  ASSERT_EQ(open(one_, BusStart::kAnew), 0);
  ASSERT_EQ(attached_.initialize(path_, sizeof(Frame), kWatchful), 0);
  ASSERT_EQ(open(other_, BusStart::kAnew, 128), 0);
  clock_.advance(1s);
  EXPECT_EQ(push(one_, 1), -1);
  EXPECT_EQ(push(attached_, 2), 0) << "it takes any layout";
  EXPECT_EQ(pop(other_), 2);

  ASSERT_EQ(open(other_, BusStart::kAnew), 0);
  clock_.advance(1s);
  EXPECT_EQ(push(one_, 3), 0);
  EXPECT_EQ(pop(other_), 3);
}

TEST_F(Bus, MayStartBeforeItsFileIsThere) {
  EXPECT_EQ(attached_.initialize(path_, sizeof(Frame), kWatchful), -1);
  ASSERT_EQ(open(other_, BusStart::kAnew, 128), 0);
  EXPECT_EQ(open(one_, BusStart::kKeepFrames), -1) << "that file has other capacities";

  ASSERT_EQ(open(other_, BusStart::kAnew), 0);
  clock_.advance(1s);
  EXPECT_EQ(push(attached_, 1), 0);
  EXPECT_EQ(pop(one_), 1);
}

TEST_F(Bus, AFullPipeIsLoggedNineTimesAndItsEndOnce) {
  ASSERT_EQ(open(one_, BusStart::kAnew), 0);
  const LogLines log;
  for (int i = 0; i < 8 + 12; ++i) EXPECT_EQ(push(one_, i), i < 8 ? 0 : -1);
  for (int i = 1; i <= 20; ++i) {
    pop(one_);
    push(one_, i);
    EXPECT_EQ(log.lines().size(), i < 10 ? 9u : 10u);
  }
  EXPECT_EQ(log.lines().back(),
            "5 [TAG:][qollib] 1 Pipe is full or data small end. Max continue_push_fail_num=12");
}

}  // namespace
