/*
 * Checks what a metrics registry exports, mostly by writing it to a file and reading that file
 * back. The fixture holds a registry and a path in a temporary folder. The tests of the format
 * hand the file to the Python client, so that a second implementation judges the text. Others
 * cover the replacement of the file, names that come twice, allocations and the limit on the text.
 */
#include "commlib/comm/server/metrics/prom_registry.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <fstream>
#include <sstream>

#include "commlib/comm/server/statistics/server_status.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/process/allocations.h"
#include "testing/process/child_process.h"

namespace {

class PromRegistry : public testing::Test {
 protected:
  // Returns the samples of the file as the Python client of Prometheus reads them.
  std::string read_by_python() const {
    // The shell takes the script between single quotes, so the script itself must hold none. If
    // the parser throws, Python ends with a status other than 0, and the check of system() fails.
    const std::string command = R"(/usr/bin/python3 -c '
import sys
from prometheus_client.parser import text_fd_to_metric_families
for family in text_fd_to_metric_families(sys.stdin):
    for sample in family.samples:
        print(family.type, sample.name, *(f"{k}={v}" for k, v in sample.labels.items()), sample.value)
' <)" + path_ + " >" + path_ + ".read";
    EXPECT_EQ(system(command.c_str()), 0);
    return content_of(path_ + ".read");
  }

  TempRoot root_;
  const std::string path_ = root_.path() + "/metrics.prom";
  Comm_Prom_Registry registry_;
};

TEST_F(PromRegistry, MakesLabelsOfNumbersWithoutAllocation) {
  const int before = allocations();
  for (const int32_t command : {0, 7, -1}) registry_.label_text(command);
  EXPECT_EQ(allocations(), before);
}

TEST_F(PromRegistry, AnotherClientReadsAllFourKindsOfMetric) {
  auto* summaries = registry_.build_family<prometheus::Summary>("size", "", {}, {});
  summaries->Add({}, prometheus::Summary::Quantiles{{0.5, 0.05}}).Observe(7);
  auto* histograms = registry_.build_histogram_family("delay", "", {}, {});
  for (const double delay : {5, 15, 25}) {
    // Equal labels lead to one histogram, so the three delays add up there. Buckets are
    // cumulative: 5 counts in le=10, 5 and 15 in le=20, all three in le=+Inf, and the sum is 45.
    histograms->Add({}, prometheus::Histogram::BucketBoundaries{10, 20}).Observe(delay);
  }
  registry_.build_gauge_family("load", "", {}, {"who"})->Add({"a \"b\" \\"}).Set(-1.5);
  // The command -2 is printed as unsigned, so it comes out as 2^32 - 2 = 4294967294.
  registry_.build_counter_family("answers_total", "Frames answered", {{"pod", "p"}}, {"cmd"})
      ->Add({registry_.label_text(-2)})
      .Increment(3);

  ASSERT_TRUE(registry_.write_to_file(path_));
  // The kinds set the order, not the calls above: the summary was built first and comes last.
  EXPECT_EQ(read_by_python(),
            "counter answers_total pod=p cmd=4294967294 3.0\n"
            "gauge load who=a \"b\" \\ -1.5\n"
            "histogram delay_count 3.0\n"
            "histogram delay_sum 45.0\n"
            "histogram delay_bucket le=10 1.0\n"
            "histogram delay_bucket le=20 2.0\n"
            "histogram delay_bucket le=+Inf 3.0\n"
            "summary size_count 1.0\n"
            "summary size_sum 7.0\n"
            "summary size quantile=0.5 7.0\n");
}

TEST_F(PromRegistry, AnotherClientReadsTheStatisticsBehindTheirFirstLine) {
  QOL_Server_Status status;
  ASSERT_EQ(status.init_status("A.STAT", {}), 0);
  status.increase_counter(9101, 5, 7, 12);
  std::ostringstream counters, gauges;
  status.dump_status_for_prom(counters, gauges);
  // The temporary stream is closed, and so flushed, at the end of this statement, before Python
  // opens the file.
  std::ofstream(path_) << counters.str().substr(counters.str().find('\n') + 1);
  EXPECT_EQ(read_by_python(), "unknown light_9101 game_id=5 classify_id=7 12.0\n");
}

TEST_F(PromRegistry, TheFileIsReplacedWholeOrNotAtAll) {
  registry_.build_counter_family("x", "", {}, {});
  // 026 takes writing from the group, and reading and writing from others, so 0666 becomes 0640.
  const mode_t old_umask = umask(026);
  EXPECT_TRUE(registry_.write_to_file(path_));
  umask(old_umask);
  struct stat status;
  QOL_OS::stat(path_, &status);
  EXPECT_EQ(status.st_mode & 0777, 0640u);

  // The limit of 4 bytes holds only in the child, and the text has 17. With SIGXFSZ ignored, the
  // write fails instead of killing the child, so write_to_file() can return false.
  ChildProcess with_full_disk([&] {
    signal(SIGXFSZ, SIG_IGN);
    const rlimit limit{4, 4};
    setrlimit(RLIMIT_FSIZE, &limit);
    return registry_.write_to_file(path_) ? 0 : 1;
  });
  EXPECT_EQ(with_full_disk.wait(), 1);
  EXPECT_EQ(content_of(path_), "# TYPE x counter\n");
  EXPECT_FALSE(registry_.write_to_file(root_.path() + "/missing/metrics.prom"));

  registry_.reset();
  EXPECT_TRUE(registry_.write_to_file(path_));
  EXPECT_EQ(content_of(path_), "");
}

TEST_F(PromRegistry, ANameMayComeTwiceButOnlyInOneKind) {
  Comm_Prom_Registry::Directory<prometheus::Counter> directory;
  EXPECT_EQ(registry_.find_family(directory, "x"), nullptr);
  auto* first = registry_.build_counter_family("x", "", {}, {});
  auto* second = registry_.build_counter_family("x", "", {}, {});
  EXPECT_NE(first, second);
  for (auto* family : {first, second}) registry_.add_family(directory, "x", family);
  EXPECT_EQ(registry_.find_family(directory, "x"), second);

  testing::internal::CaptureStderr();
  EXPECT_EQ(registry_.build_gauge_family("x", "", {}, {}), nullptr);
  EXPECT_EQ(testing::internal::GetCapturedStderr(),
            "create gauge fail, maybe the same name(x) metric has exist\n");
}

TEST_F(PromRegistry, ALimitEndsTheTextBehindAWholeFamily) {
  for (const char* name : {"a", "b", "c"}) {
    auto* family = registry_.build_gauge_family(name, "", {}, {"n"});
    for (const char* value : {"1", "2"}) family->Add({value});
  }
  // Each family makes three lines, its TYPE line and two samples. Limit 4 is met by the second
  // family, while 5 needs the third. The returned 6 counts the metrics that were left out, too.
  for (const auto& [limit, families] : {std::pair{0, 1}, {2, 1}, {4, 2}, {5, 3}}) {
    std::string text;
    EXPECT_EQ(registry_.serialize(&text, limit), 6u);
    EXPECT_EQ(std::ranges::count(text, '\n'), 3 * families) << limit;
  }
}

}  // namespace
