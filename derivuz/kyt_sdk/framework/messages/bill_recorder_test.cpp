/*
 * Checks where bills go for each output setting, and that they arrive whole. A test shipper takes
 * the place of the log service and collects the shipped lines in a vector, while files are written
 * under a temporary root. Each test opens the one shared recorder with its own settings, and the
 * fixture puts the defaults back afterwards.
 */
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <mutex>
#include <thread>
#include <vector>

#include "commlib/qollib/os/file/file.h"
#include "derivuz/kyt_sdk/base/log/log_shipping.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"

namespace kyt_sdk_impl {
namespace {

// Guards shipped, since bills can be shipped from several threads at once.
std::mutex mutex;
std::vector<std::string> shipped;

constexpr LogShipper kTestShipper = {
    .is_ready = [] { return true; },
    .ship =
        [](const ShippedLine& line) {
          const std::lock_guard guard(mutex);
          EXPECT_EQ(line.kind, ShippedKind::kBill);
          shipped.emplace_back(line.text);
          return 0;
        },
};

class BillRecorder : public testing::Test {
 protected:
  BillRecorder() {
    shipped.clear();
    set_log_shipper(&kTestShipper);
    // Takes out what earlier tests have counted, so that a test can expect an exact number.
    KytSdkReporter::instance().take_values();
  }
  // The recorder outlives the test. Opening it with the default settings takes it off the test's
  // file before root_ is destroyed, which happens after this body.
  ~BillRecorder() override {
    set_log_shipper(nullptr);
    set_config(default_config());
    KytSdkFramework::init_bill();
  }

  // 1 ships the bills, 2 writes them to the file, and 3 does both.
  void open(int32_t output) {
    auto settings = default_config();
    settings->log_config_.bill_output_ = output;
    set_config(settings);
    ASSERT_EQ(KytSdkFramework::init_bill(), 0);
  }

  TempRoot root_;
};

TEST_F(BillRecorder, ShipsEachBillWithoutItsLineEnd) {
  open(1);
  KytSdkBillRecorder::instance().output_raw_line("a|b|c\n");
  KytSdkBillRecorder::instance().output_raw_line("\n");
  KytSdkBillRecorder::instance().output_raw_line(std::string(20000, 'x') + "\n");
  // The third bill has 20001 characters with its line end and is cut to 10239. The empty one is
  // shipped and counted too.
  EXPECT_EQ(shipped, (std::vector<std::string>{"a|b|c", "", std::string(10239, 'x')}));
  EXPECT_EQ(KytSdkReporter::instance().value(KytSdkStatId::kBillsShipped, 0), 3u);
}

TEST_F(BillRecorder, WritesAFileInAFolderGivenByItsLinuxPath) {
  auto settings = default_config();
  settings->log_config_.bill_output_ = 2;
  strcpy(settings->log_config_.log_path_, (root_.path() + "/game").c_str());
  set_config(settings);
  ASSERT_EQ(KytSdkFramework::init_bill(), 0);
  KytSdkBillRecorder::record().set_text("kicked").flush();
  EXPECT_EQ(QOL_OS::access(root_.path() + "/game/kyt_sdk_bill.log", F_OK), 0);
}

TEST_F(BillRecorder, WritesAFileBesideTheLog) {
  open(2);
  KytSdkBillRecorder::record().set_text("kicked").flush();
  const std::string content = content_of("C:\\TEMP\\kyt_sdk_bill.log");
  EXPECT_EQ(content.substr(0, 5), "5043|");
  EXPECT_NE(content.find("|kicked|"), content.npos);
  EXPECT_TRUE(shipped.empty());
}

// In each row, the game gets settings with which no file can be opened.
TEST_F(BillRecorder, ShipsAllBillsAndFilesThemWhereItDidBefore) {
  // A plain file stands where a folder would be needed, so no folder can be made below it.
  write_files(root_.path(), {{"file", ""}});
  const std::string no_folder = root_.path() + "/file/folder";
  const struct {
    const char* behaviour;
    uint32_t division;
    std::string folder;
    int32_t result;
  } kCases[] = {{"an unknown division", 9, "", -1}, {"no folder", 101, no_folder, 0}};
  // Grows by one bill per row, as both rows write to the same file: after the second it must hold
  // both bills.
  std::string bills;
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    // Opens a working file first, which the recorder must keep when the next settings fail.
    open(3);
    auto settings = default_config();
    settings->log_config_.bill_output_ = 3;
    settings->log_config_.bill_div_type_ = c.division;
    strcpy(settings->log_config_.log_path_, c.folder.c_str());
    set_config(settings);
    // The unknown division is reported with -1, but the missing folder gives 0. So a result of 0
    // doesn't prove that the new file could be opened.
    EXPECT_EQ(KytSdkFramework::init_bill(), c.result);
    KytSdkBillRecorder::instance().output_raw_line("a|b|c\n");
    // Empties the vector as well, so that the next row sees its own bill alone.
    EXPECT_EQ(std::exchange(shipped, {}), std::vector<std::string>{"a|b|c"});
    EXPECT_EQ(content_of("C:\\TEMP\\kyt_sdk_bill.log"), bills += "a|b|c\n");
  }
}

TEST_F(BillRecorder, KeepsTheBillsOfThreadsApart) {
  open(1);
  const auto write = [](char c) {
    const std::string text(20, c);
    // The three fields carry the same letter, as text or as its number, so a bill mixed from two
    // threads would match neither pattern.
    for (int i = 0; i < 500; ++i)
      KytSdkBillRecorder::record().set_text(text).add_str(text).add_int(c).flush();
  };
  std::thread other(write, 'a');
  write('b');
  // After the join no other thread ships bills, so shipped can be read without the mutex.
  other.join();

  const auto bill = [](char c) {
    const std::string text(20, c);
    // For 'a', this is 20 letters twice, then the empty fields and 97, the number that add_int()
    // makes of the letter.
    return "|" + text + "|" + text + "||||" + std::to_string(c) + "|";
  };
  const auto holds = [](const std::string& part) {
    return std::count_if(shipped.begin(), shipped.end(),
                         [&](const std::string& line) { return line.find(part) != line.npos; });
  };
  EXPECT_EQ(holds(bill('a')), 500);
  EXPECT_EQ(holds(bill('b')), 500);
}

}  // namespace
}  // namespace kyt_sdk_impl
