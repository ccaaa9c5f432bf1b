#include "derivuz/kyt_sdk/base/log/log_shipping.h"

#include <gtest/gtest.h>

#include <vector>

#include "commlib/qollib/os/file/file.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/log/net_log.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"

namespace kyt_sdk_impl {
namespace {

// Stands for the link: it may be ready or not, and it logs while it sends.
bool link_is_normal = true;
std::vector<std::string> shipped;

constexpr LogShipper kTestShipper = {
    .is_ready =
        [] {
          SDK_LOG(kLogInfo, "looked at the link");
          return link_is_normal;
        },
    .ship =
        [](const ShippedLine& line) {
          SDK_LOG(kLogError, "logged by the link");
          shipped.push_back(std::to_string(static_cast<int>(line.kind)) + " " +
                            std::to_string(line.level) + " " + std::string(line.text));
          return 0;
        },
};

class LogShipping : public testing::Test {
 protected:
  LogShipping() {
    log_.initialize(QOL_LIB::kLogToFile | KytSdkNetLogMsg::kLogToBackend,
                    {.base_path = "C:\\log\\a"});
    log_.set_log_level(kLogInfo);
    log_.set_head_record_flags(QOL_LIB::kLogHeadLevel);
    link_is_normal = true;
    shipped.clear();
    set_log_shipper(&kTestShipper);
  }
  ~LogShipping() override {
    set_log_shipper(nullptr);
    log_.finalize();
    log_.set_head_record_flags(QOL_LIB::kLogHeadUsual);
  }

  TempRoot root_;  // C:\ is a folder of this test
  KytSdkNetLogMsg& log_ = KytSdkNetLogMsg::instance();
};

using Lines = std::vector<std::string>;

TEST_F(LogShipping, SendsTheSdksOwnLines) {
  kyt_sdk_log_msg(kLogDebug, "below the level");
  kyt_sdk_log_msg(kLogError, "%s", "sent");
  kyt_sdk_log_msg_local(kLogError, "local");
  QOL_LOG(kLogError, "a line of commlib/");
  {
    const LocalLogScope local;
    kyt_sdk_log_msg(kLogError, "while a frame is sent");
  }
  kyt_sdk_log_msg(kLogAlert, "sent");
  EXPECT_EQ(shipped, (Lines{"1 4 [ERROR]sent", "1 5 [ALERT]sent"}));
}

// Otherwise each line that is sent could cause another one, without end.
TEST_F(LogShipping, KeepsWhatTheLibrariesBelowLogWhileALineIsSent) {
  static constexpr LogShipper kShipper = {
      .is_ready = [] { return true; },
      .ship =
          [](const ShippedLine& line) {
            shipped.emplace_back(line.text);
            if (shipped.size() < 9) QOL_LOG(kLogError, "the frame is short of room");
            return 0;
          },
  };
  set_log_shipper(&kShipper);
  kyt_sdk_log_msg(kLogError, "%s", "sent");
  EXPECT_EQ(shipped, Lines{"[ERROR]sent"});
}

TEST_F(LogShipping, KeepsLinesHereWhileTheLinkIsNotNormal) {
  link_is_normal = false;
  kyt_sdk_log_msg(kLogError, "kept");
  EXPECT_EQ(shipped, Lines{});

  const std::string content = content_of("C:\\log\\a.log");
  EXPECT_NE(content.find("[ERROR]kept\n"), content.npos) << content;
}

TEST_F(LogShipping, SendsLinesThatAreWrittenNowhereElse) {
  log_.set_log_output(KytSdkNetLogMsg::kLogToBackend);
  kyt_sdk_log_msg(kLogError, "sent");
  EXPECT_EQ(shipped, Lines{"1 4 [ERROR]sent"});
}

TEST_F(LogShipping, LetsNoPlayerWriteALineOfTheirOwn) {
  kyt_sdk_log_msg(kLogError, "%s has left", "Ann\r\n[FATAL]forged\x1B[2J\x7F");
  const std::string line = "[ERROR]Ann  [FATAL]forged [2J  has left";
  EXPECT_EQ(shipped, Lines{"1 4 " + line});
  EXPECT_NE(content_of("C:\\log\\a.log").find(line + "\n"), std::string::npos);
}

TEST_F(LogShipping, SendsBillsWithoutAskingTheLink) {
  link_is_normal = false;
  EXPECT_EQ(ship_line({ShippedKind::kBill, 0, 1797066193, "a|b"}), 0);
  EXPECT_EQ(shipped, Lines{"2 0 a|b"});
  set_log_shipper(nullptr);
  EXPECT_EQ(ship_line({ShippedKind::kBill, 0, 1797066193, "a|b"}), -1);
}

}  // namespace
}  // namespace kyt_sdk_impl
