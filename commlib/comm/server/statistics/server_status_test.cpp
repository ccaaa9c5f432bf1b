#include "commlib/comm/server/statistics/server_status.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>
#include <thread>

#include "commlib/qollib/os/file/drive_root.h"
#include "testing/eventually.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"
#include "testing/log_lines.h"
#include "testing/process/allocations.h"
#include "testing/process/child_process.h"

namespace {

using namespace std::chrono_literals;

constexpr char kName[] = "A.STAT";
constexpr uint32_t kUnclassified = 4294967294;
constexpr StatFileOptions kDescribed{.with_metric = true, .restore = true};

// Writes each item as "id:type=value", with its descriptions behind it.
std::string listing(const QOL_Server_Status& status, bool from_snapshot = false) {
  std::vector<QOL_STATUS_ITEM_INFO> rows(3);
  status.copy_counters_out(&rows, from_snapshot);
  std::ostringstream out;
  for (const auto& row : rows) {
    const QOL_STATUS_ITEM& item = row.status_item_;
    out << item.item_id_.statics_id_ << ':' << item.item_type_ << '=' << item.counter_
        << row.classify_desc_ << row.metric_desc_ << ' ';
  }
  return out.str();
}

void overwrite(size_t offset, uint64_t value) {
  std::fstream(QOL_OS::native_path(QOL_OS::shm_path(kName)))
      .seekp(offset)
      .write(reinterpret_cast<const char*>(&value), sizeof(value));
}

class ServerStatus : public testing::Test {
 protected:
  static void begin_file(const StatFileOptions& options) {
    QOL_Server_Status first;
    ASSERT_EQ(first.init_status(kName, options), 0);
    for (const uint32_t id : {1, 2, 3})
      first.increase_counter(id, 0, 0, id * 10, id == 3 ? "c" : "");
  }

  TempRoot root_;
  QOL_Server_Status status_, reader_;
};

TEST_F(ServerStatus, EightThreadsCountWhileAnotherProcessReadsAndThenKillsThem) {
  constexpr uint64_t kEach = 20000;
  ChildProcess writer([&] {
    if (status_.init_status(kName, {}) != 0) return 1;
    std::vector<std::jthread> threads;
    for (uint32_t app = 1; app <= 8; ++app) {
      threads.emplace_back([&, app] {
        for (uint64_t i = 0; i < kEach; ++i) {
          status_.increase_one(7, 0, 1);
          status_.increase_one(7, app, 1 + i % 100);
        }
      });
    }
    threads.clear();
    status_.set_gauge(8, 42);
    return pause();
  });
  ASSERT_TRUE(eventually([&] { return reader_.attach_status(kName) == 0; }));
  uint64_t seen = 0;
  ASSERT_TRUE(eventually([&] {
    const uint64_t before = std::exchange(seen, reader_.get_counter(7, 0, 1));
    EXPECT_GE(seen, before);
    return reader_.get_counter(8, 0, kUnclassified) == 42;
  }));

  EXPECT_EQ(status_.init_status(kName, {}), -1) << "a second writer";
  writer.signal(SIGKILL);
  ASSERT_EQ(writer.wait(), 128 + SIGKILL);
  ASSERT_EQ(status_.init_status(kName, {.restore = true}), 0);
  status_.increase_one(7, 0, 1);
  EXPECT_EQ(reader_.get_counter(7, 0, 1), 8 * kEach + 1);
  for (uint32_t app = 1; app <= 8; ++app) EXPECT_EQ(status_.get_counter(7, app, 100), kEach / 100);
  EXPECT_EQ(reader_.counter_count(), 802u);

  status_.periodic_copy_counter(QOL_OS::wall_seconds() + 300);
  EXPECT_EQ(listing(reader_), "8:11=42 ");
}

TEST_F(ServerStatus, ANewPeriodKeepsOnlyTheGauges) {
  HandMovedClock clock;
  clock.set_wall(3000s);
  ASSERT_EQ(status_.init_status(kName, kDescribed), 0);
  status_.increase_counter(1, 0, 0, 5, "a");
  status_.set_metric_desc({2, 0, 0}, "b");
  status_.set_gauge(3, 0, 0, 7, "c");
  status_.set_metric_desc({3, 0, 0}, "d");
  status_.set_counter_ex({4, 0, 0}, 8, nullptr, 2);
  const std::string all = "1:1=5a 2:0=0b 3:11=7cd 4:2=8 ";

  status_.periodic_copy_counter(3299);
  EXPECT_EQ(listing(status_), all);
  clock.advance(300s);
  status_.periodic_copy_counter(3300);
  status_.increase_one(1);
  EXPECT_EQ(listing(status_), "3:11=7cd 4:2=8 1:1=1 ");
  EXPECT_EQ(listing(status_, /*from_snapshot=*/true), all);
  EXPECT_EQ(status_.get_status_head().start_time_, 3000u);
  EXPECT_EQ(status_.last_copy_time(), 3300u);
}

TEST_F(ServerStatus, AFilterTakesItemsAwayAndDescriptionsMoveWithTheRest) {
  begin_file(kDescribed);
  status_.set_filter_statics_id(std::array{1u});
  ASSERT_EQ(status_.init_status(kName, kDescribed), 0);
  EXPECT_EQ(listing(status_), "2:1=20 3:1=30c ");
  status_.set_filter_statics_id(std::array{2u});
  EXPECT_EQ(status_.increase_one(2), -1);
  EXPECT_EQ(status_.increase_one(1) + status_.increase_one(3), 0);
  EXPECT_EQ(listing(status_), "3:1=31c 1:1=1 ");

  status_.set_classify_desc({1, 0, 0}, std::string(200, 'x').c_str());
  EXPECT_EQ(listing(status_), "3:1=31c 1:0=1" + std::string(127, 'x') + " ");
}

TEST_F(ServerStatus, GoesOnOnlyWithAFileOfItsOwnSize) {
  const struct {
    const char* behaviour;
    StatFileOptions old_file, options;
    const char* items;
  } kCases[] = {
      {"the same size", {}, {.restore = true}, "1:1=10 2:1=20 3:1=30 "},
      {"not asked to", {}, {}, ""},
      {"a larger file", {.with_classify = true}, {.restore = true}, ""},
      {"a smaller file", {}, kDescribed, ""},
      {"a smaller file, and not asked to", {}, {.with_classify = true}, ""},
  };
  for (const auto& c : kCases) {
    QOL_OS::shm_unlink(kName);
    begin_file(c.old_file);
    QOL_Server_Status status, reader;
    EXPECT_EQ(reader.attach_status(kName), 0);
    EXPECT_EQ(status.init_status(kName, c.options), 0) << c.behaviour;
    EXPECT_EQ(listing(status), c.items) << c.behaviour;
    EXPECT_EQ(listing(reader), c.items) << "a reader may have the old file: " << c.behaviour;
  }
}

TEST_F(ServerStatus, ADamagedFileIsRefused) {
  const struct {
    const char* damaged;
    size_t offset;
    uint64_t value;
    int result;
  } kCases[] = {
      {"the items' size", 16, 1, -2},
      {"the items' count", 16 + 16, 65537, -2},
      {"the snapshot's capacity", 1572904 + 8, 1, -3},
      {"the classify descriptions' size", 3145792, 1, -4},
      {"the same in the snapshot", 11534424, 1, -5},
      {"the metric descriptions' size", 19923056, 1, -4},
      {"their count in the snapshot", 28311688 + 16, UINT64_MAX, -5},
  };
  for (const auto& c : kCases) {
    begin_file({.with_metric = true});
    overwrite(c.offset, c.value);
    EXPECT_EQ(status_.init_status(kName, kDescribed), c.result) << c.damaged;
    EXPECT_EQ(reader_.attach_status(kName, true, true, true), c.result) << c.damaged;
    EXPECT_EQ(status_.increase_one(1), -1);
  }

  begin_file({.with_metric = true});
  overwrite(40 + 24, 1);  // the second item gets the key of the first
  ASSERT_EQ(status_.init_status(kName, kDescribed), 0);
  EXPECT_EQ(listing(status_), "1:1=10 3:1=30c ");
}

TEST_F(ServerStatus, OnlyAWriterWrites) {
  const auto results = [](QOL_Server_Status& status) {
    status.periodic_copy_counter(0);
    status.set_filter_statics_id(std::array{1u});
    return std::array{status.increase_one(2), status.set_counter_ex({2, 0, 0}, 1, nullptr, 1),
                      status.set_head_value(1), status.set_classify_desc({2, 0, 0}, ""),
                      status.set_metric_desc({2, 0, 0}, "")};
  };
  EXPECT_EQ(reader_.attach_status(kName), -1) << "no file yet";
  begin_file({});
  ASSERT_EQ(reader_.attach_status(kName), 0);
  EXPECT_EQ(results(reader_), (std::array{-1, -1, -1, -1, -1}));
  ASSERT_EQ(reader_.init_status(kName, {.read_only = true}), 0);
  EXPECT_EQ(results(reader_), (std::array{-2, -2, -2, -2, -2}));
  EXPECT_EQ(reader_.get_counter(1, 0, kUnclassified), 10u);
  EXPECT_EQ(reader_.get_counter(1, 0, 0), 0u);
  ASSERT_EQ(status_.init_status(kName, {}), 0);
  EXPECT_EQ(results(status_), (std::array{0, 0, 0, -3, -3}));
}

TEST_F(ServerStatus, AFullFileStillCountsItsKeysAndWithoutAllocation) {
  ASSERT_EQ(status_.init_status(kName, kDescribed), 0);
  for (uint32_t app = 0; app < 65536; ++app) ASSERT_EQ(status_.increase_one(1, app), 0);
  EXPECT_EQ(status_.increase_one(2), -1);
  EXPECT_EQ(status_.set_metric_desc({1, 0, 0}, ""), -1);
  const int before = allocations();
  EXPECT_EQ(status_.increase_one(1, 65535), 0);
  EXPECT_EQ(allocations(), before);
  EXPECT_EQ(status_.get_counter(1, 65535, kUnclassified), 2u);
}

TEST_F(ServerStatus, WritesItsItemsAsTexts) {
  ASSERT_EQ(status_.init_status(kName, {}), 0);
  status_.increase_counter(9101, 12);
  std::ostringstream text, counters, gauges;
  status_.dump_status_to_string(text, false);
  EXPECT_EQ(text.str(),
            "Statistics Number:1\n"
            "     0.statics id<      9101>game app id<         0>classify id<4294967294>" +
                std::string(64, ' ') + ":12\n");
  const LogLines log;
  status_.dump_status_to_log(QOL_LIB::kLogError, false);
  EXPECT_EQ(log.lines().at(2),
            "4     0.<      9101,          0, 4294967294> " + std::string(32, ' ') + " : 12");

  status_.set_gauge(9111, 5, 2, 99);
  status_.set_counter_ex({1, 1, 1}, 1, nullptr, 2);
  status_.dump_status_for_prom(counters, gauges);
  EXPECT_EQ(counters.str(),
            "# TYPE  counter_g3\nlight_9101{game_id=\"0\",classify_id=\"4294967294\"} 12\n");
  EXPECT_EQ(gauges.str(), "# TYPE  gauge_g3\nlight_9111{game_id=\"5\",classify_id=\"2\"} 99\n");
}

}  // namespace
