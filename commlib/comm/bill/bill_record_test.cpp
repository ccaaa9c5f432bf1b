/*
 * Checks the lines that a bill record makes against the expected text, bar by bar. A test fills
 * `record_` through its chained setters and flushes it; the finished line goes to `bills_`, which
 * collects it in memory, writes it to a log under a temporary root, or both. take() empties what
 * was collected, so a test that flushes repeatedly calls it after each flush to see one line at a
 * time.
 */
#include "commlib/comm/bill/bill_record.h"

#include <gtest/gtest.h>
#include <stdlib.h>
#include <string.h>

#include "commlib/comm/result_code.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/hand_moved_clock.h"

namespace {

std::string bars(size_t count) { return std::string(count, '|'); }

// Bills that collect the lines for the log server.
struct Bills : CommBillOutput {
  int32_t send_to_logsvr(std::string_view line, const BillNumbers&) override {
    sent += line;
    return 0;
  }
  std::string take() { return std::exchange(sent, {}); }

  std::string sent;
};

class BillRecord : public testing::Test {
 protected:
  BillRecord() {
    // In UTC, 1797066193 seconds are 2026-12-12 09:03:13, the time that the expected lines show.
    // tzset() makes the C library take up the new TZ.
    setenv("TZ", "UTC", 1);
    tzset();
    clock_.set_wall(std::chrono::seconds(1797066193));
    bills_.init(CommBillOutput::kToLogServer, {.base_path = "C:\\bills\\a"});
  }

  std::string file() { return content_of("C:\\bills\\a.log"); }

  // The order matters: members are built from the top down and destroyed in reverse, so the folder
  // outlives the output that writes into it, and `bills_` exists before `record_` gets it.
  TempRoot root_;  // the folder that C:\ stands for
  HandMovedClock clock_;
  Bills bills_;
  CommBillRecord record_{bills_};
};

AccountRecord player(const char* name) {
  AccountRecord account;
  account.construct();
  strcpy(account.account_id_.account_, name);
  account.account_id_.account_type_ = 6;
  account.plat_id_ = 1;
  account.game_id_ = 20001;
  account.world_id_ = 3;
  account.channel_id_ = 4;
  return account;
}

TEST_F(BillRecord, LaysOutItsColumns) {
  record_.set_bill_id(5043).flush();
  // One text, 4 strings of add_str(), 64 numbers, 5 strings of add_string() and 3 more columns: 77
  // empty columns, each a bare bar.
  const std::string no_texts_or_numbers = bars(1 + 4 + 64 + 5 + 3);
  EXPECT_EQ(bills_.take(), "5043|2026-12-12 09:03:13|0|0|0|0|0" + no_texts_or_numbers +
                               "||0|0|0|0|0" + bars(29) + "\n");

  record_.set_log_type(7)
      .set_account_record(player("ab"))
      .set_reserve_value(9)
      .set_text("said a|b\r\n\x1B[2J")
      .add_str("one")
      .add_str("two|")
      .add_int(-3)
      .add_int(INT64_MAX)
      .add_string("s")
      .add_column("x")
      .add_column("y|z")
      .add_text_column("\x1B[2J|\x7F")
      .flush();
  // The bill id 5043 has outlived the first flush. 12805 comes from the account, as no uin is set.
  // In a text, a bar or control character becomes one space, so the \r, \n and \x1B behind "b"
  // give three, whereas add_column() lets the bar of "y|z" through.
  EXPECT_EQ(bills_.take(), "5043|2026-12-12 09:03:13|12805|7|20001|9|0|said a b   [2J|one|two " +
                               bars(2) + "|-3|9223372036854775807" + bars(62) + "|s" + bars(4) +
                               bars(3) + "|ab|6|1|20001|3|4" + bars(29) + "|x|y|z| [2J  |\n");
}

TEST_F(BillRecord, LeavesOutWhatIsTooMuch) {
  for (int i = 0; i < 5; ++i) record_.add_str(std::string(600, 'a'));
  for (int i = 0; i < 70; ++i) record_.add_int(1);
  for (int i = 0; i < 6; ++i) record_.add_string(std::string(40, 's'));
  record_.set_text(std::string(40000, 't')).add_column(std::string(30717, 'c')).add_column("d");
  record_.flush();
  const std::string line = bills_.take();
  EXPECT_EQ(std::count(line.begin(), line.end(), 'a'), 4 * 512);
  EXPECT_EQ(std::count(line.begin(), line.end(), 's'), 5 * 32);
  EXPECT_EQ(std::count(line.begin(), line.end(), 't'), 30720);
  EXPECT_EQ(std::count(line.begin(), line.end(), 'd'), 0);
  EXPECT_EQ(std::count(line.begin(), line.end(), '1'), 64 + 3) << "the time has three as well";
  // In full, this line would have 63860 bytes. It is cut at the limit, and the newline still has
  // the last place.
  EXPECT_EQ(line.size(), CommBillOutput::kLongestLine);
  EXPECT_EQ(line.back(), '\n');
}

TEST_F(BillRecord, LeavesAColumnEmptyIfItsTextDoesntFit) {
  // Two posts take 24000 characters, and a third would make it 36000. It is dropped whole instead
  // of cut, but its bar stays, so "behind" is still the fourth column.
  const std::string post(12'000, 'p');
  for (int i = 0; i < 3; ++i) record_.add_text_column(post);
  record_.add_column("behind").flush();
  EXPECT_TRUE(bills_.take().ends_with("|" + post + "|" + post + "||behind|\n"));
}

TEST_F(BillRecord, KeepsTheGameIdThatIsTheDefault) {
  struct Case {
    const char* behaviour;
    std::function<void(CommBillRecord&)> set;
    const char* game_id;
  };
  // The cases share one record and depend on their order: a row with an empty setter shows what
  // the flush before it left behind.
  const Case kCases[] = {
      {"none", [](auto&) {}, "0"},
      {"one bill's", [](auto& record) { record.set_game_id(5); }, "5"},
      {"the next bill doesn't have it", [](auto&) {}, "0"},
      {"the default", [](auto& record) { record.set_default_game_id(7); }, "7"},
      {"the default stays", [](auto&) {}, "7"},
      {"an account brings its own", [](auto& r) { r.set_account_record(player("a")); }, "20001"},
      {"the account has ended the default", [](auto&) {}, "0"},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    c.set(record_.set_uin(1));
    record_.flush();
    // 26 characters stand before the game id, and the 2 of "|0" behind it.
    EXPECT_EQ(bills_.take().substr(0, 28 + strlen(c.game_id)),
              std::string("0|2026-12-12 09:03:13|1|0|") + c.game_id + "|0");
  }
}

TEST_F(BillRecord, GoesWhereTheOutputSays) {
  struct Case {
    uint32_t output;
    bool sent;
    bool filed;
  };
  for (const Case& c :
       {Case{0, false, false}, Case{1, true, false}, Case{2, false, true}, Case{3, true, true}}) {
    bills_.set_output_type(c.output);
    // The cases write to the same file, so only its growth tells whether this one was filed.
    const size_t before = file().size();
    record_.set_text("x").flush();
    EXPECT_EQ(!bills_.take().empty(), c.sent) << c.output;
    EXPECT_EQ(file().size() > before, c.filed) << c.output;
  }
}

TEST_F(BillRecord, FilesARawLine) {
  bills_.set_output_type(CommBillOutput::kToFile);
  bills_.output_raw_line("a|b\n");
  EXPECT_EQ(file(), "a|b\n");
}

TEST_F(BillRecord, NeedsAFileName) { EXPECT_EQ(bills_.init(2, {}), comm::kNoFileName); }

TEST_F(BillRecord, TakesListsAndStepsThatBillsShare) {
  const std::string_view texts[] = {"1", "2", "3", "4", "5", "6"};
  record_.apply([](CommBillRecord & record) -> auto& { return record.set_text("shared"); })
      .add_strings(texts)
      .flush();
  // The 68 bars are the 4 strings of add_str() and the 64 numbers. The sixth text finds no column
  // and is left out.
  EXPECT_TRUE(bills_.take().ends_with("|shared" + bars(68) + "|1|2|3|4|5" + bars(4) + "|0|0|0|0|0" +
                                      bars(29) + "\n"));
}

TEST_F(BillRecord, WritesAFinishedLineOnce) {
  record_.set_line("a|b\n").output_line();
  EXPECT_EQ(bills_.take(), "a|b\n");
  record_.set_line(std::string(62466, 'x')).output_line();
  EXPECT_EQ(bills_.take(), "") << "a line that is too long doesn't repeat the last one";
}

}  // namespace
