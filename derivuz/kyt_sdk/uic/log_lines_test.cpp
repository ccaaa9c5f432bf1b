// What operators search the log of the text check for.
#include "testing/log_lines.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/uic/testing/written_texts.h"

namespace kyt_sdk_impl {
namespace {

// Each case pairs a part of a log line with an action that must cause it. The first two cases
// write no text, so the search for "secret" tells something only about the last three.
TEST_F(WrittenTexts, LeaveTheirTroubleInTheLogButNotTheirWords) {
  struct Case {
    const char* line;
    std::function<void()> cause;
  };
  const Case kCases[] = {
      {"reload timeout succ, before = 500, after = 300",
       [] { configure([](UicConfig& config) { config.backend_check_timeout_ = 300; }); }},
      {"vocabulary_path_ not existed: gone.txt",
       [] { configure([](UicConfig& config) { strcpy(config.vocabulary_path_, "gone.txt"); }); }},
      {"handle user input error, check = 1",
       [] {
         configure([](UicConfig& config) { config.use_backend_check_ = 1; });
         write("Ann", "secret");
       }},
      {"user info in hash table is full, triger force expire, before expire size:",
       [] {
         // The expected line ends before the number, so the case doesn't depend on the exact size.
         for (size_t i = 0; i < UicUserInputInfoMgr::kFull; ++i) write("Ann", "secret");
         pass(milliseconds(1));
       }},
      {"check msg fail by main engine type:0 |999: (not shown),",
       [] {
         configure([](UicConfig& config) { config.local_engine_cfg_.cnt_ = 0; });
         send(UicMsgType::kIsolated, input("Ann", "secret"));
         pass(milliseconds(10));
       }},
  };
  pass(milliseconds(60'000));  // else the log would leave out lines that other tests have caused
  for (const Case& c : kCases) {
    // A new LogLines for each case, made before the cause, keeps a line of an earlier case from
    // satisfying a later one.
    const LogLines log(QOL_LIB::kLogError);
    c.cause();
    std::string all;
    for (const std::string& line : log.lines()) all += line + "\n";
    EXPECT_NE(all.find(c.line), all.npos) << c.line << " is not in\n" << all;
    EXPECT_EQ(all.find("secret"), all.npos) << all;
  }
}

TEST_F(WrittenTexts, AreDumpedOnceInFiveMinutesWhileTheyWait) {
  configure([](UicConfig& config) { config.if_dump_user_input_info_ = 1; });
  // Lets the interval since any earlier dump run out, before the log is watched.
  pass(milliseconds(300'001));
  const LogLines log(QOL_LIB::kLogError);
  const auto dumped_after = [&log](int time) {
    write("Ann", "on its way");
    pass(milliseconds(time));
    return log.text().find("msg_:on its way") != std::string::npos;
  };
  // The log is searched from its start each time, so the negative check has to come first. The two
  // calls pass 300'000 + 1 ms, which puts the limit just above five minutes.
  EXPECT_FALSE(dumped_after(300'000));
  EXPECT_TRUE(dumped_after(1));
}

}  // namespace
}  // namespace kyt_sdk_impl
