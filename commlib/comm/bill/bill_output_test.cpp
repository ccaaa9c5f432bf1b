/*
 * Runs a real CommBillOutput against a folder for the test and a fake framework, and checks which
 * lines reach the file, the log server and the relays. Each test changes settings, writes through
 * the record or as a raw line, and then compares the file's content with what the framework was
 * asked to post. Both outputs are on at the start.
 */
#include "commlib/comm/bill/bill_output.h"

#include <gtest/gtest.h>

#include "commlib/comm/bill/bill_record.h"
#include "commlib/comm/protocol/framework_log.ksb.h"
#include "commlib/qollib/os/file/file.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/log_lines.h"

namespace {

std::string name_of(ServicesId service) {
  return std::to_string(service.services_type_) + "." + std::to_string(service.services_id_);
}

// Remembers what it was asked for.
struct Framework : BillFramework {
  void count(const BillNumbers&) override { ++counted; }
  int32_t post(std::string_view line, const BillNumbers& numbers, ServicesId receiver,
               ServicesId proxy) override {
    // Posts are appended, so a test sees their order as well as their targets: "2.0 via 5.6;" is
    // the log server behind the bill proxy.
    posted += name_of(receiver) + " via " + name_of(proxy) + ";";
    last_line = line;
    last_numbers = numbers;
    return 0;
  }

  int counted = 0;
  std::string posted, last_line;
  BillNumbers last_numbers;
};

class BillOutput : public testing::Test {
 protected:
  BillOutput() {
    bills_.init(3, {.base_path = "C:\\bill"});
    bills_.set_framework(&framework_);
  }

  // The file appears only with its first line, so a missing file counts as empty.
  std::string file() {
    std::string content;
    if (QOL_OS::access("C:\\bill.log", F_OK) == 0)
      QOL_OS::read_whole_file("C:\\bill.log", &content);
    return content;
  }

  // The order of the members matters. The record refers to the output, and the output to the
  // framework and to a file in the folder, so each must be destroyed before what it uses.
  TempRoot root_;  // the folder that C:\ stands for
  Framework framework_;
  CommBillOutput bills_;
  CommBillRecord record_{bills_};
};

TEST_F(BillOutput, SendsEachBillWhereItsTypeAndItsPlayerBelong) {
  constexpr uint32_t kDropped = 1, kUnfiled = 2, kRelayed = 3, kPlain = 4;
  // The sample holds the uins that leave 0 or 1 when divided by 10. So 11 and 0 are in it, while
  // 12 and 19 leave 2 and 9 and are not.
  bills_.set_filter({{kDropped}, {kUnfiled}, /*uin_modulus=*/10, /*highest_remainder=*/1});
  bills_.set_bill_proxy({5, 6});
  BillRelaySvrInfo relays[2] = {};
  for (uint16_t i = 0; i < 2; ++i) {
    relays[i].svr_type_ = 70 + i;
    relays[i].proxy_svr_type_ = 80 + i;
    relays[i].bill_type_count_ = 2;
    relays[i].bill_type_list_[0] = kRelayed;
    relays[i].bill_type_list_[1] = i == 0 ? kDropped : kUnfiled;
  }
  bills_.set_relay_svr_list(relays);

  const struct {
    const char* behaviour;
    uint32_t outputs, log_type, uin;
    bool filed;
    std::string posted;
  } kCases[] = {
      {"a plain bill", 3, kPlain, 12, true, "2.0 via 5.6;"},
      {"a dropped type", 3, kDropped, 12, false, ""},
      {"a dropped type of a player in the sample", 3, kDropped, 11, true,
       "2.0 via 5.6;70.0 via 80.0;"},
      {"a dropped type of a player who isn't in it", 3, kDropped, 19, false, ""},
      {"the uin 0 is in the sample, too", 3, kDropped, 0, true, "2.0 via 5.6;70.0 via 80.0;"},
      {"a type that is not filed", 3, kUnfiled, 12, false, "2.0 via 5.6;71.0 via 81.0;"},
      {"a type that is not filed, without the log server", 2, kUnfiled, 12, false, ""},
      {"a type with two relays", 3, kRelayed, 12, true, "2.0 via 5.6;70.0 via 80.0;71.0 via 81.0;"},
      {"relays get nothing without the log server", 2, kRelayed, 12, true, ""},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    const size_t before = file().size();
    bills_.set_output_type(c.outputs);
    record_.set_log_type(c.log_type).set_uin(c.uin).flush();
    EXPECT_EQ(file().size() > before, c.filed);
    EXPECT_EQ(std::exchange(framework_.posted, ""), c.posted);
    // A line is counted once, however many posts it causes: the type with two relays makes three
    // posts and one count. A bill that goes nowhere isn't counted.
    EXPECT_EQ(std::exchange(framework_.counted, 0), c.filed || !c.posted.empty());
  }
}

TEST_F(BillOutput, WhatWasSetWhileARecordWasFilteredIsLost) {
  // With the modulus 1 every remainder is 0, so any set_uin() puts the player in the sample.
  // "early" comes before that call and is ignored, "late" comes after it and is kept. The text
  // column between them stays empty.
  bills_.set_filter({.dropped_types = {1}, .uin_modulus = 1});
  record_.set_log_type(1).set_text("early").set_uin(7).add_str("late").flush();
  EXPECT_NE(file().find("|7|1|0|0|0||late|"), std::string::npos) << file();
}

TEST_F(BillOutput, ARawLineIsNotFiltered) {
  bills_.set_filter({.dropped_types = {1}});
  // The log type is one that the filter drops, but a raw line takes its outputs from the output
  // type alone.
  bills_.output_raw_line("a|b\n", {.uin = 7, .log_type = 1, .game_id = 9});
  EXPECT_EQ(framework_.last_line, "a|b\n");
  EXPECT_EQ(framework_.last_numbers.uin, 7u);
  EXPECT_EQ(framework_.last_numbers.game_id, 9u);
}

TEST_F(BillOutput, ALineThatIsTooLongIsOnlyFiled) {
  const LogLines log;
  // This is one byte more than kLongestLine. The file takes it, while send_line() gives up before
  // the log server and the relays. The logged length is one higher than the line's size.
  bills_.output_raw_line(std::string(62465, 'x'));
  EXPECT_EQ(file().size(), 62465u);
  EXPECT_EQ(framework_.posted, "");
  EXPECT_EQ(log.lines(),
            std::vector<std::string>{"4 [TAG:]bill output fail: log is too long, log_len=62466"});
}

// If somebody deletes the file, its room on the disk would otherwise stay in use.
TEST_F(BillOutput, ClosesTheFileWhenBillsNoLongerGoThere) {
  record_.set_text("one").flush();
  EXPECT_TRUE(is_open("C:\\bill.log"));
  bills_.init(CommBillOutput::kToLogServer, {.base_path = "C:\\bill"});
  EXPECT_FALSE(is_open("C:\\bill.log"));
  // The file settings of the last init() are still in place, so switching the output type is
  // enough for the next line to open the file again.
  bills_.set_output_type(CommBillOutput::kToFile);
  record_.set_text("two").flush();
  EXPECT_NE(file().find("|two|"), std::string::npos) << file();
}

TEST_F(BillOutput, WithAFrameworkBillsHaveTheCachedTime) {
  const QOL_Time_Value then(1000000000);
  Comm_Time_Cache::instance().update_time(then);
  record_.flush();
  // The bill id is 0, so "0|" fills the first two bytes and the 19 characters of the time follow.
  EXPECT_EQ(file().substr(2, 19), Comm_Time_Cache::text_of(then).data());
  Comm_Time_Cache::delete_instance();
}

TEST_F(BillOutput, WithAFlushThreadLinesWaitButNoneIsLost) {
  // The interval is far longer than the test, so only finalize() can be what writes the line.
  bills_.init(CommBillOutput::kToFile, {.base_path = "C:\\bill"}, std::chrono::hours(1));
  bills_.output_raw_line("a\n");
  EXPECT_EQ(file(), "");
  bills_.finalize();
  EXPECT_EQ(file(), "a\n");
}

TEST_F(BillOutput, KeepsAsManyFilesAsItIsTold) {
  bills_.init(2, {.base_path = "C:\\bill", .division = QOL_LIB::kLogBySize, .keep_count = 5});
  QOL_OS::truncate("C:\\bill.log.1", 0);  // makes the file
  QOL_OS::truncate("C:\\bill.log.2", 0);
  // The new count works at once, without another line: bill.log.1 stays and bill.log.2 goes.
  bills_.set_keep_file_count(2);
  EXPECT_EQ(QOL_OS::access("C:\\bill.log.1", F_OK), 0);
  EXPECT_EQ(QOL_OS::access("C:\\bill.log.2", F_OK), ENOENT);
}

}  // namespace
