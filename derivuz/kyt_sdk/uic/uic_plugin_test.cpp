// What the game hears of the texts that its players write.
#include "derivuz/kyt_sdk/uic/uic_plugin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>

#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/uic/testing/written_texts.h"

namespace kyt_sdk_impl {
namespace {

// Each request in these tests carries one text, so its result is the first entry of the list.
UicTextResult& found(UicCheckBatchRsp& reply) { return reply.text_result_list_[0]; }

// Fills in a finding that the local engine can't produce: it would mask "bad" as "***" and give
// 100007, not "xxx" and 7. So a verdict shows which of the two judged.
void finds_dirt(UicCheckBatchRsp& reply) {
  found(reply).check_ret_ = 1;
  found(reply).evil_type_ = 7;
  found(reply).punish_type_ = 2;
  strcpy(found(reply).result_text_, "good or xxx");
}

// A verdict reads as player, result flag, text and, in brackets, the evil type: "Ann: 2 good or
// xxx (7)". The flag follows punish_type_ when the backend finds dirt: 2 gives 2, and 1 gives 1.
// The text holds "bad", which the local vocabulary knows, so the clean case also proves that the
// backend's word counts more than the local one.
TEST_F(WrittenTexts, GetTheVerdictOfTheBackend) {
  struct Case {
    const char* behaviour;
    Reply reply;
    const char* verdict;
  };
  const Case kCases[] = {
      {"clean", [](auto&) {}, "Ann: 0 good or bad (0)"},
      {"dirty", finds_dirt, "Ann: 2 good or xxx (7)"},
      {"to be punished",
       [](auto& reply) {
         finds_dirt(reply);
         found(reply).punish_type_ = 1;
       },
       "Ann: 1 good or xxx (7)"},
      {"no result: the local engine's", [](auto& reply) { reply.text_result_cnt_ = 0; },
       "Ann: 2 good or *** (100007)"},
      {"an error beside an empty result: the same", [](auto& reply) { reply.err_code_ = 503; },
       "Ann: 2 good or *** (100007)"},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    answer_texts(c.reply);
    EXPECT_EQ(write("Ann", "good or bad"), 0);
    take_reply();
    EXPECT_EQ(verdicts(), Verdicts{c.verdict});
    // This is longer than the 500 ms that a text waits here. If the reply had left the text in the
    // queue, its deadline would now bring a second verdict.
    pass(milliseconds(1000));
    EXPECT_EQ(verdicts(), Verdicts{}) << "a second verdict";
  }
}

// The reply has another callback package than the request, with `to` in place of `from`.
void bring(UicCheckBatchRsp& reply, const std::string& from, const std::string& to) {
  finds_dirt(reply);
  std::string package = reply.callbackdata_;
  package.replace(package.find(from), from.size(), to);
  strcpy(reply.callbackdata_, package.c_str());
}

TEST_F(WrittenTexts, AreCheckedLocallyWhenNoGoodAnswerComes) {
  // Sends the body as it stands instead of packing a UicCheckBatchRsp, so that the plugin has to
  // unpack something that isn't one.
  const auto with_body = [](const std::string& body) {
    answer(commands::kTextRequest, [body](const WireMessage& asked) {
      return asked.reply(commands::kTextReply, body).encode();
    });
  };
  struct Case {
    const char* behaviour;
    std::function<void()> prepare;
    bool replies = true;
  };
  // The last three cases keep the package readable and change one part of it: the player, the kind
  // of account or the sequence number. For the number, a 9 is put before its digits, so 12 would
  // become 912. A reply must match the waiting text in all of these, or else it counts as no
  // reply.
  const Case kCases[] = {
      {"silence", [] { silence_backend(); }, false},
      {"empty", [&] { with_body(""); }},
      {"cut", [&] { with_body(std::string(40, '\0')); }},
      {"without a package", [] { answer_texts([](auto& reply) { reply.callbackdata_[0] = 0; }); }},
      {"for another player", [] { answer_texts([](auto& reply) { bring(reply, "Ann", "Bob"); }); }},
      {"for another kind of account",
       [] { answer_texts([](auto& reply) { bring(reply, "type_\":1", "type_\":2"); }); }},
      {"for another text",
       [] { answer_texts([](auto& reply) { bring(reply, "seq_\":", "seq_\":9"); }); }},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    c.prepare();
    EXPECT_EQ(write("Ann", "good or bad"), 0);
    // After silence there is no reply to take. In the other cases the bad reply is handled before
    // the clock moves, so it has its chance to do harm.
    if (c.replies) take_reply();
    // A bad reply must neither answer the text early nor remove it from the queue: nothing comes
    // at 499 ms, and the local verdict comes at 500.
    pass(milliseconds(499));
    EXPECT_EQ(verdicts(), Verdicts{});
    pass(milliseconds(1));
    EXPECT_EQ(verdicts(), Verdicts{"Ann: 2 good or *** (100007)"});
  }
}

TEST_F(WrittenTexts, GetOneVerdictWhenTheAnswerIsLate) {
  answer_texts(finds_dirt);
  backend().hold_answers(true);
  EXPECT_EQ(write("Ann", "good or bad"), 0);
  pass(milliseconds(500));
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 2 good or *** (100007)"});
  // The reply is let go after the deadline has answered the text. It finds nothing waiting, so its
  // "xxx" never reaches the game.
  backend().hold_answers(false);
  take_reply();
  EXPECT_EQ(verdicts(), Verdicts{});
}

TEST_F(WrittenTexts, AreAnsweredWhenTheConfigurationSays) {
  struct Case {
    const char* behaviour;
    int32_t mode;
    milliseconds wait;
  };
  // Mode 0 doesn't wait for the configured 300 ms but answers after 10. Mode 1 waits as long as
  // mode 2 does, but sends no request.
  const Case kCases[] = {
      {"checked locally, almost at once", 0, milliseconds(10)},
      {"as if the backend were silent", 1, milliseconds(300)},
      {"the backend is silent", 2, milliseconds(300)},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    configure([&](UicConfig& config) {
      config.use_backend_check_ = c.mode;
      config.backend_check_timeout_ = 300;
    });
    const size_t before = requests().size();
    EXPECT_EQ(write("Ann", "bad"), 0);
    // Stops one millisecond short of the deadline, at 9 or 299 ms, to show that the verdict isn't
    // early; the next millisecond brings it.
    pass(c.wait - milliseconds(1));
    EXPECT_EQ(verdicts(), Verdicts{});
    pass(milliseconds(1));
    EXPECT_EQ(verdicts(), Verdicts{"Ann: 2 *** (100007)"});
    // Mode 2 alone asks the backend, so it adds one request and the other modes add none.
    const size_t after = before + (c.mode == 2 ? 1 : 0);
    EXPECT_EQ(requests(after).size(), after);
  }
}

// A text keeps the deadline it got when it was written, whatever the configuration says later.
// Ann's is 500 ms, Bob's 100 and Cid's 10, so they are answered in the reverse of the order in
// which they were written. The steps of 10, 90 and 400 ms add up to these times.
TEST_F(WrittenTexts, AreAnsweredAtTheirOwnDeadlines) {
  EXPECT_EQ(write("Ann", "waits for long"), 0);
  configure([](UicConfig& config) { config.backend_check_timeout_ = 100; });
  EXPECT_EQ(write("Bob", "waits for a moment"), 0);
  configure([](UicConfig& config) { config.use_backend_check_ = 0; });
  EXPECT_EQ(write("Cid", "hardly waits"), 0);
  pass(milliseconds(10));
  EXPECT_EQ(verdicts(), Verdicts{"Cid: 0 hardly waits (100)"});
  pass(milliseconds(90));
  EXPECT_EQ(verdicts(), Verdicts{"Bob: 0 waits for a moment (100)"});
  pass(milliseconds(400));
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 0 waits for long (100)"});
}

// With this setting, a verdict given because of a time-out has 10 added to its flag: clean 0
// becomes 10, the highest level 1 becomes 11, and other dirt 2 becomes 12. Text and evil type stay
// those of the local engine.
TEST_F(WrittenTexts, CanBeToldApartWhenTheBackendWasSilent) {
  configure([](UicConfig& config) { config.if_return_timeout_err_code_ = 1; });
  for (const char* text : {"good", "evil", "bad"}) EXPECT_EQ(write("Ann", text), 0);
  pass(milliseconds(500));
  EXPECT_EQ(verdicts(),
            (Verdicts{"Ann: 10 good (100)", "Ann: 11 **** (100007)", "Ann: 12 *** (100007)"}));
}

TEST_F(WrittenTexts, AreCheckedOnceMoreIfTheGameWantsIt) {
  configure([](UicConfig& config) { config.if_need_check_local_sense_word_ = 1; });
  // The backend finds nothing here, so the mask and 100007 can come from the local engine alone,
  // although the reply arrived in time.
  answer_texts([](auto& reply) {
    found(reply).evil_type_ = 100;
    strcpy(found(reply).evil_desc_, "clean");
  });
  EXPECT_EQ(write("Ann", "good or bad"), 0);
  take_reply();
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 2 good or *** (100007)"});
}

// A category request reports what kind of text it is and doesn't judge it: the flag stays 0 and
// "bad" stays unmasked even though the reply has check_ret_ 1. The backend's 100 is reported as
// category 0, while 7 is passed on as it is.
TEST_F(WrittenTexts, GetTheirCategoryFromTheBackend) {
  const auto dirty = [] {
    return KytSdkReporter::instance().value(KytSdkStatId::kBackendFoundDirty, kGame);
  };
  const uint64_t dirty_before = dirty();
  for (const uint32_t category : {7, 100}) {
    answer_texts([category](auto& reply) {
      finds_dirt(reply);
      found(reply).evil_type_ = category;
    });
    EXPECT_EQ(send(UicMsgType::kCategory, input("Ann", "bad")), 0);
    take_reply();
  }
  EXPECT_EQ(verdicts(), (Verdicts{"Ann: 0 bad (7) category 7 good or xxx",
                                  "Ann: 0 bad (100) category 0 good or xxx"}));
  EXPECT_EQ(dirty(), dirty_before) << "a category is no finding";

  // The answer is there after 10 ms, not 500, and has no category.
  EXPECT_EQ(send(UicMsgType::kCategory, input("Ann", "")), 0);
  pass(milliseconds(10));
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 0  (100)"}) << "an empty text isn't worth a request";

  // An account of 64 characters can't be put into a request. The text still gets a verdict, but
  // the local engine's, with a flag and a mask instead of a category.
  const std::string too_long_to_ask(64, 'a');
  EXPECT_EQ(send(UicMsgType::kCategory, input(too_long_to_ask.c_str(), "bad")), 0);
  pass(milliseconds(500));
  EXPECT_EQ(verdicts(), Verdicts{too_long_to_ask + ": 2 *** (100007)"});
}

TEST_F(WrittenTexts, MayBeWrittenInTheCallback) {
  configure([](UicConfig& config) { config.use_backend_check_ = 0; });
  int calls = 0;
  in_callback_ = [&calls] {
    // The two texts written below call back as well. Without this stop, each callback would write
    // more texts without end.
    if (++calls > 1) return;
    EXPECT_EQ(write("Ann", "from the callback"), 0);
    // No lock is held, so other threads get through as well.
    std::thread([] { EXPECT_EQ(write("Bob", "from a thread"), 0); }).join();
  };
  // The texts from the callback start their own wait of 10 ms, so they aren't in the first batch
  // of verdicts but in the second. The join() in the callback would never return if the plugin
  // called back with a lock that the other thread needs.
  EXPECT_EQ(write("Ann", "first"), 0);
  pass(milliseconds(10));
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 0 first (100)"});
  pass(milliseconds(10));
  EXPECT_EQ(verdicts(), (Verdicts{"Ann: 0 from the callback (100)", "Bob: 0 from a thread (100)"}));
}

TEST_F(WrittenTexts, GetOneVerdictEachFromManyThreads) {
  constexpr int kThreads = 4;
  constexpr int kTexts = 300;
  answer_texts([](auto&) {});
  // Counts the threads that still write, so that the main thread keeps moving the clock and
  // collecting verdicts until the last one is done.
  std::atomic<int> writing{kThreads};
  std::vector<std::thread> threads;
  for (int t = 0; t < kThreads; ++t) {
    threads.emplace_back([&writing, t] {
      for (int i = 0; i < kTexts; ++i) {
        // Thread and index make each text unique, such as "3 299", so equal verdicts can't stem
        // from different texts.
        EXPECT_EQ(write("Ann", std::to_string(t) + " " + std::to_string(i)), 0);
      }
      --writing;
    });
  }
  Verdicts all;
  const auto collect = [&all](milliseconds time) {
    pass(time);
    for (std::string& verdict : verdicts()) all.push_back(std::move(verdict));
  };
  while (writing > 0) collect(milliseconds(1));  // replies and deadlines race for the texts
  for (std::thread& thread : threads) thread.join();
  // Brings the texts that still wait to their deadlines. It must come after the join, when no more
  // texts can be added.
  collect(milliseconds(500));
  std::ranges::sort(all);
  // The count, 4 * 300 = 1200, notices lost verdicts, and also a text answered both by the backend
  // and locally, since those two strings differ: (0) and (100). The search below notices the same
  // verdict given twice.
  EXPECT_EQ(all.size(), size_t{kThreads * kTexts});
  EXPECT_EQ(std::ranges::adjacent_find(all), all.end());
}

TEST_F(WrittenTexts, AreRefusedWhenTheyCantBeChecked) {
  KytSdkUicInputInfo endless = input("Ann", "endless");
  // The byte at index 3 is the "l" of "endless", not the NUL that has to be there.
  endless.msg_len_ = 3;
  KytSdkUicInputInfo too_long = input("Ann", "");
  too_long.msg_len_ = 2048;
  struct Case {
    const char* behaviour;
    UicMsgType type;
    void* record;
    int32_t result;
  };
  // The results are those of the function for each type, so the same bad record gives -2 as a
  // category request and -1 as a chat.
  const Case kCases[] = {
      {"no end where the length says", UicMsgType::kChat, &endless, -1},
      {"nor for its category", UicMsgType::kCategory, &endless, -2},
      {"nor for its topics", UicMsgType::kIsolated, &endless, -1},
      {"too long", UicMsgType::kText, &too_long, -1},
      {"no texts", UicMsgType::kMultiText, &too_long, -1},
      {"no record", UicMsgType::kChat, nullptr, -1},
      {"no such type", static_cast<UicMsgType>(5), nullptr, -1},
      {"nor this one", static_cast<UicMsgType>(13), &endless, -1},
  };
  const auto invalid = [] {
    return KytSdkReporter::instance().value(KytSdkStatId::kTextMessagesInvalid, kGame);
  };
  const uint64_t before = invalid();
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    EXPECT_EQ(send(c.type, c.record), c.result);
  }
  EXPECT_EQ(plugin().on_client_msg(nullptr), -1);
  // Two of these messages are counted as invalid; the others are refused without being counted.
  EXPECT_EQ(invalid(), before + 2);
  // A refused text must not have been queued: nothing may come at the deadline either.
  pass(milliseconds(500));
  EXPECT_EQ(verdicts(), Verdicts{});
}

// A name has no callback: flag, mask and length are written into the caller's record before
// on_client_msg() returns. The flag is 1 for the highest level, 2 for other dirt and 0 for clean.
// The mask is written if if_replace_ is set; the flag is given in either case.
TEST_F(WrittenTexts, NamesAreAnsweredAtOnce) {
  struct Case {
    const char* behaviour;
    std::string name;
    uint8_t replace;
    uint32_t flag;
    const char* after;
    uint32_t length;  // with the end
  };
  // The length that comes back counts the end as well, so "good" goes in as 4 and comes back as 5,
  // although no NUL is written. An empty name keeps 0.
  const Case kCases[] = {
      {"clean", "good", 1, 0, "good", 5},
      {"dirty", "bad", 0, 2, "bad", 4},
      {"masked", "so bad", 1, 2, "so ***", 7},
      {"of the highest level", "evil", 1, 1, "****", 5},
      {"empty", "", 1, 0, "", 0},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    // The name has no NUL, so that a sanitiser notices who looks for one.
    const auto name = std::make_unique<char[]>(c.name.size());
    std::ranges::copy(c.name, name.get());
    KytSdkUicNameCheckInfo info = {.if_replace_ = c.replace,
                                   .msg_len_ = static_cast<uint32_t>(c.name.size()),
                                   .msg_ = name.get(),
                                   .door_level_ = 1};
    EXPECT_EQ(send(UicMsgType::kName, &info), 0);
    EXPECT_EQ(info.msg_result_flag_, c.flag);
    EXPECT_EQ(std::string(name.get(), c.name.size()), c.after);
    EXPECT_EQ(info.msg_len_, c.length);
  }
}

// In this encoding the 8 bytes are 4 units: "bad" and a zero, which ends the name before its
// length does. The mask has to replace whole units, three here, for the result to read as u"***".
TEST_F(WrittenTexts, NamesMayEndBeforeTheirLengthSays) {
  configure([](UicConfig& config) { config.user_input_code_ = 2; });
  // The length counts bytes. A sanitiser notices who takes it for the number of 16-bit units.
  const auto name = std::make_unique<char16_t[]>(4);
  std::ranges::copy(u"bad", name.get());
  KytSdkUicNameCheckInfo info = {.if_replace_ = 1,
                                 .msg_len_ = 8,
                                 .msg_ = reinterpret_cast<char*>(name.get()),
                                 .door_level_ = 1};
  EXPECT_EQ(send(UicMsgType::kName, &info), 0);
  EXPECT_EQ(info.msg_result_flag_, 2u);
  EXPECT_EQ(std::u16string(name.get()), u"***");
}

TEST_F(WrittenTexts, CantBeJudgedWithoutWords) {
  EXPECT_EQ(readiness(), "");
  // The file exists but has no line that counts as a word, which readiness() reports as it does a
  // missing vocabulary.
  use_vocabulary("no line of words");
  EXPECT_EQ(readiness(), "no words");

  char name[] = "Ann";
  KytSdkUicNameCheckInfo info = {.if_replace_ = 1, .msg_len_ = 3, .msg_ = name};
  // An engine without words takes every text for dirty. So the call must fail and leave the name
  // alone, or each name would be masked.
  EXPECT_NE(send(UicMsgType::kName, &info), 0);
  EXPECT_STREQ(name, "Ann") << "the game may let it pass";
  use_vocabulary(kVocabulary);
  EXPECT_EQ(readiness(), "");
}

TEST_F(WrittenTexts, AreCheckedAgainAfterARelease) {
  // This text is still waiting when the plugin is released. It is dropped, and no verdict comes at
  // its deadline.
  EXPECT_EQ(write("Ann", "forgotten"), 0);
  EXPECT_EQ(plugin().stop(), 0);
  EXPECT_EQ(plugin().finish(), 0);
  pass(milliseconds(500));
  EXPECT_EQ(verdicts(), Verdicts{});

  // The words are loaded anew after the release, in the background. Without this wait, the text
  // could be judged before they are there.
  wait_for_words();
  EXPECT_EQ(write("Ann", "good or bad"), 0);
  pass(milliseconds(500));
  EXPECT_EQ(verdicts(), Verdicts{"Ann: 2 good or *** (100007)"});
}

}  // namespace
}  // namespace kyt_sdk_impl
