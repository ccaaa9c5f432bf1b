// Texts that are checked for each topic of the configuration.
#include "derivuz/kyt_sdk/uic/local/ip_isolate.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/uic/testing/written_texts.h"

namespace kyt_sdk_impl {
namespace {

// One row of a test configuration. Without word types, the engine checks by all words.
struct Engine {
  uint32_t type;
  const char* topic;
  std::vector<uint32_t> word_types;
};

class Isolation : public WrittenTexts {
 protected:
  // Replaces the list of engines. The first one serves the older interfaces. The default engine's
  // type isn't set here; the cases below count on its being 0.
  static void configure_engines(const std::vector<Engine>& engines) {
    configure([&](UicConfig& config) {
      LocalEngineCfg& local = config.local_engine_cfg_;
      local.cnt_ = static_cast<uint32_t>(engines.size());
      for (size_t i = 0; i < engines.size(); ++i) {
        LocalEngine& entry = local.engine_list_[i];
        entry.engine_type_ = engines[i].type;
        entry.engine_dirty_value_ = 2;
        entry.is_v4_old_interf_ = i == 0;
        strcpy(entry.topic_result_, engines[i].topic);
        // Without this, the types would be added behind those that the entry already has.
        entry.word_type_cnt_ = 0;
        for (const uint32_t type : engines[i].word_types) {
          entry.word_type_list_[entry.word_type_cnt_++] = type;
        }
      }
    });
  }
};

TEST_F(Isolation, GivesAVerdictForEachTopic) {
  struct Case {
    const char* behaviour;
    std::vector<Engine> engines;
    const char* verdict;
  };
  // The word "topic" is found by type 5 but not by 1 or 7. "seven" comes after "five" and still
  // shows the unmasked text, so each engine gets its own copy. Without a default engine the
  // default result has no name, hence the two blanks after "Ann:", and the other topics are still
  // reported.
  const Case kCases[] = {
      {"one engine", {{0, "all", {}}}, "Ann: all 2 my *****"},
      {"the default first",
       {{0, "usual", {1}}, {5, "five", {5}}, {7, "seven", {7}}},
       "Ann: usual 0 my topic, five 2 my *****, seven 0 my topic"},
      {"the default last",
       {{5, "five", {5}}, {0, "usual", {1}}},
       "Ann: usual 0 my topic, five 2 my *****"},
      {"no default", {{5, "five", {5}}}, "Ann:  0 my topic, five 2 my ***** error 2"},
      {"no engine at all", {}, "Ann:  0 my topic error 2"},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    configure_engines(c.engines);
    EXPECT_EQ(send(UicMsgType::kIsolatedV5Ex, input("Ann", "my topic")), 0);
    // The text waits 10 ms: after 9 there must be no verdict yet, and one more brings it.
    pass(milliseconds(9));
    EXPECT_EQ(verdicts(), Verdicts{});
    pass(milliseconds(1));
    EXPECT_EQ(verdicts(), Verdicts{c.verdict});
  }
}

TEST_F(Isolation, AnswersSynchronousChecksAtOnce) {
  struct Handler : SyncCheckResultHandler {
    int32_t handler(const KytSdkUicCallbackInfo& verdict) override {
      // Copied, since the result belongs to the check and may be overwritten by the next one.
      text = verdict.isolate_result->default_result.text;
      error = verdict.isolate_result->error_code;
      return answer;
    }
    std::string text;
    uint32_t error = 0;
    int32_t answer = 0;
  } handler;
  KytSdkUicInputInfo text = input("Ann", "my topic");
  EXPECT_EQ(send(UicMsgType::kIsolatedV4Local, text), -1) << "there is no result handler";

  text.result_handler_ = &handler;
  EXPECT_EQ(send(UicMsgType::kIsolatedV4Local, text), 0);
  EXPECT_EQ(handler.text, "my *****");
  // The check itself succeeds here, so -6 can only come from the handler's answer.
  handler.answer = 3;
  EXPECT_EQ(send(UicMsgType::kIsolatedV4Local, text), -6);
  // Now the handler is content, and -6 comes from the check, which finds no default engine. The
  // 500 shows that the handler was called all the same.
  handler.answer = 0;
  configure_engines({});
  EXPECT_EQ(send(UicMsgType::kIsolatedV4Local, text), -6);
  EXPECT_EQ(handler.error, 500u);
}

// The same name is dirty at first, then clean once two engines are listed: names are then checked
// only by the first engine's type 1, which doesn't find "topic".
TEST_F(Isolation, NarrowsTheOrdinaryChecks) {
  const auto check = [] {
    char name[] = "topic";
    KytSdkUicNameCheckInfo info = {.msg_len_ = 5, .msg_ = name, .door_level_ = 1};
    EXPECT_EQ(send(UicMsgType::kName, &info), 0);
    return info.msg_result_flag_;
  };
  EXPECT_EQ(check(), 2u);
  configure_engines({{0, "usual", {1}}, {5, "five", {5}}});
  EXPECT_EQ(check(), 0u);
}

}  // namespace
}  // namespace kyt_sdk_impl
