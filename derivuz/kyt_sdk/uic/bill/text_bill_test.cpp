// What the bills tell of a text.
#include "derivuz/kyt_sdk/uic/bill/text_bill.h"

#include <gtest/gtest.h>

#include <map>
#include <new>
#include <thread>

#include "commlib/qollib/os/file/file.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/uic/testing/written_texts.h"
#include "testing/files/folder_files.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {
namespace {

constexpr char kBillFile[] = "C:\\TEMP\\kyt_sdk_bill.log";  // below the test's drive root

using Columns = std::vector<std::string>;

Columns split(const std::string& line, char separator) {
  Columns columns(1);
  for (const char c : line) {
    if (c == separator) {
      columns.emplace_back();
    } else {
      columns.back() += c;
    }
  }
  return columns;
}

// Returns the columns from `first` on, as they stand in the file.
std::string from(const Columns& columns, size_t first) {
  std::string text;
  for (size_t i = first; i < columns.size(); ++i) text += columns[i] + "|";
  return text;
}

class Bills : public WrittenTexts {
 protected:
  Bills() {
    want_bills(2);
    bills();  // skips the bills of other tests
  }
  ~Bills() override { want_bills(0); }

  static void want_bills(int32_t output) {
    auto settings = default_config();
    settings->log_config_.bill_output_ = output;
    set_config(settings);
    EXPECT_EQ(KytSdkFramework::init_bill(), 0);
  }

  // Returns the new bills since the last call, by their kind: of each, the columns that only the
  // text check has.
  std::map<std::string, Columns> bills() {
    constexpr size_t kCommonColumns = 119;
    const std::string content = content_of(kBillFile);
    std::map<std::string, Columns> bills;
    for (const std::string& line : split(content.substr(read_), '\n')) {
      const Columns all = split(line, '|');
      if (all.size() > kCommonColumns) {
        bills[all[3]] = Columns(all.begin() + kCommonColumns, all.end() - 1);
      }
    }
    read_ = content.size();
    return bills;
  }

 private:
  size_t read_ = 0;
};

TEST_F(Bills, TellOfARequestAndItsAnswer) {
  answer_texts([](auto& reply) {
    reply.text_result_list_[0].check_ret_ = 1;
    strcpy(reply.text_result_list_[0].result_text_, "xxx");
  });
  EXPECT_EQ(write("Ann", "a|b\nc\x1B[2J"), 0);
  take_reply();
  auto bills = this->bills();

  const Columns& request = bills["50431013"];
  ASSERT_EQ(request.size(), 29u);
  EXPECT_EQ(request[2], "0") << "it was sent";
  EXPECT_EQ(request[3], "Ann");
  EXPECT_EQ(request[20], "a b c [2J") << "what a player writes begins no column and no line";

  const Columns& verdict = bills["50431014"];
  ASSERT_EQ(verdict.size(), 11u + 50 + 10 + 20 + 6);
  EXPECT_EQ(verdict[0], "0");
  EXPECT_EQ(verdict[1], "use src result");
  EXPECT_EQ(verdict[2], "2");
  EXPECT_EQ(verdict[11 + 9], "xxx");
  EXPECT_EQ(verdict[11 + 50], "Ann");
}

TEST_F(Bills, TellHowATextWasAnswered) {
  struct Case {
    const char* behaviour;
    std::function<void()> prepare;
    const char* result;
    const char* status;
    bool replies = true;
  };
  const Case kCases[] = {
      {"clean", [] { answer_texts([](auto&) {}); }, "1", "src legal, local result"},
      {"silence", [] { silence_backend(); }, "3", "src timeout, local result", false},
      {"nobody's reply", [] { answer_texts([](auto& reply) { reply.callbackdata_[0] = 0; }); }, "5",
       "decode src callback failed"},
      {"nobody waits", [] { answer_texts([](auto& reply) { strcpy(reply.callbackdata_, "{}"); }); },
       "2", "not find node"},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    c.prepare();
    EXPECT_EQ(write("Ann", "bad"), 0);
    c.replies ? take_reply() : pass(milliseconds(500));
    const Columns verdict = bills()["50431014"];
    ASSERT_EQ(verdict.size(), 11u + 50 + 10 + 20 + 6);
    EXPECT_EQ(verdict[0], c.result);
    EXPECT_EQ(verdict[1], c.status);
    EXPECT_EQ(verdict[9] + " " + verdict[10], c.replies ? " " : "bad ***") << "checked locally";
  }
}

TEST_F(Bills, TellOfNames) {
  char name[] = "so bad";
  KytSdkUicNameCheckInfo info = {.if_replace_ = 1, .msg_len_ = 6, .msg_ = name, .door_level_ = 1};
  EXPECT_EQ(send(UicMsgType::kName, &info), 0);
  const Columns bill = bills()["50431002"];
  ASSERT_EQ(bill.size(), 21u);
  EXPECT_EQ(Columns(bill.begin() + 1, bill.begin() + 6),
            (Columns{"0", "so bad", "so ***", "so ***", "2"}));

  info.msg_len_ = 0;
  EXPECT_EQ(send(UicMsgType::kName, &info), 0);
  EXPECT_EQ(bills()["50431002"].size(), 21u) << "an empty one too";
}

TEST_F(Bills, ShowANameThatNobodyCouldJudgeAsTheGameHasIt) {
  use_vocabulary("");
  char name[] = "Ann";
  KytSdkUicNameCheckInfo info = {.if_replace_ = 1, .msg_len_ = 3, .msg_ = name};
  EXPECT_EQ(send(UicMsgType::kName, &info), 410);
  const Columns bill = bills()["50431005"];
  ASSERT_EQ(bill.size(), 21u);
  EXPECT_EQ(Columns(bill.begin() + 1, bill.begin() + 6), (Columns{"410", "Ann", "***", name, "2"}));
  use_vocabulary(kVocabulary);
}

TEST_F(Bills, TellOfSeveralTexts) {
  const KytSdkUicMultiTextItem texts[] = {{7, "bad", "title", "", 0, ""},
                                          {8, "good", "", "", 0, ""}};
  KytSdkUicInputInfo batch = input("Ann", "");
  batch.multi_text_cnt_ = std::size(texts);
  batch.multi_text_array_ = texts;
  EXPECT_EQ(send(UicMsgType::kMultiText, &batch), 0);
  pass(milliseconds(500));
  auto bills = this->bills();
  EXPECT_EQ(from(bills["50431044"], 19), "bad|title||7|0|| |good|||8|0|| |");
  EXPECT_EQ(from(bills["50431045"], 25), "0|success|||2|100007|7||***| |0|100|8||good| | |" +
                                             std::string(batch.req_id_) +
                                             "|bad|title||7|0|good|||8|0|");
}

TEST_F(Bills, TellOfEachTopic) {
  EXPECT_EQ(send(UicMsgType::kIsolated, input("Ann", "so bad")), 0);
  pass(milliseconds(10));
  EXPECT_EQ(from(bills()["50431057"], 17), "0| |so bad|0|2|2||so ***| |");
}

TEST(BilledAccount, IsTheOneThatALateReplyNames) {
  AccountRecord ann{};
  strcpy(ann.account_id_.account_, "Ann");
  ann.account_id_.account_type_ = 4;
  const SrcPkgCallback package(ann, 1);
  const AccountId billed = billed_account(nullptr, &package, true).account_id_;
  EXPECT_STREQ(billed.account_, "Ann");
  EXPECT_EQ(+billed.account_type_, 4);
}

TEST_F(Bills, AreNotWrittenWhenNobodyWantsThem) {
  want_bills(0);
  EXPECT_EQ(write("Ann", "bad"), 0);
  pass(milliseconds(500));
  EXPECT_TRUE(bills().empty());
}

TEST_F(Bills, AreLostAloneWhereMemoryIsShort) {
  constexpr char kText[] = "longer than what needs no memory";
  const AccountRecord ann = {};
  bool was_short = true;
  for (int failing = 1; was_short; ++failing) {
    std::thread([&] {  // a new thread, since the record of an old one has room already
      fail_allocation(failing);
      try {
        UicBillLine(7, "cut short", ann).text(kText).text(kText);
      } catch (const std::bad_alloc&) {
      }
      was_short = fail_allocation(0) == 0;
      UicBillLine(8, "whole", ann).text(kText);
    })
        .join();
    EXPECT_EQ(bills()["8"], Columns{kText}) << failing;
  }
}

}  // namespace
}  // namespace kyt_sdk_impl
