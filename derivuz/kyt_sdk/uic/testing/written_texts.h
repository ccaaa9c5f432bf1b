// WrittenTexts is for tests in which players write. Their game has the library, a vocabulary with
// the word "bad", and a backend.
//
//   answer_texts([](UicCheckBatchRsp& reply) { reply.text_result_list_[0].check_ret_ = 1; ... });
//   EXPECT_EQ(write("Ann", "good or bad"), 0);
//   take_reply();
//   EXPECT_EQ(verdicts(), (Verdicts{"Ann: 2 good or xxx (7)"}));
//
// Time stands still until the test lets it pass.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cstring>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/function_table.h"
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/uic/uic_plugin.h"
#include "testing/backend/stand_in_backend.h"
#include "testing/eventually.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"
#include "testing/hand_moved_clock.h"
#include "testing/network/fixed_resolver.h"
#include "testing/process/allocations.h"

namespace kyt_sdk_impl {

using std::chrono::milliseconds;
using Verdicts = std::vector<std::string>;

class WrittenTexts : public testing::Test {
 protected:
  static constexpr uint32_t kGame = 20001;
  // Each line has a level, a word and the word's rules (vocabulary_line.h). "topic" is of the word
  // type 5.
  static constexpr char kVocabulary[] = "12 bad 1\n15 evil 1\n12 topic 1 0 0 5\n3 mild 1\n";
  using Commands = std::array<uint32_t, 2>;
  static constexpr Commands kRequests = {commands::kTextRequest, commands::kMultiTextRequest};
  static constexpr Commands kReplies = {commands::kTextReply, commands::kMultiTextReply};

  WrittenTexts() {
    configure([](UicConfig&) {});
    in_callback_ = nullptr;
    silence_backend();
  }
  ~WrittenTexts() override {
    silence_backend();
    configure([](UicConfig&) {});
    pass(milliseconds(1000));
    // What is still on its way would reach the next test.
    wait_for_answers();
    await([] {
      pass(milliseconds(0));
      return replies_ == counted(KytSdkStatId::kFramesDispatched, kReplies);
    });
    verdicts();
  }

  static StandInBackend& backend() { return game().backend; }
  static KytSdkUicPlugin& plugin() { return KytSdkUicPlugin::instance(); }

  static void configure(const std::function<void(UicConfig&)>& change) {
    game();
    const auto settings = default_config();
    change(settings->uic_config_);
    set_config(settings);
    EXPECT_EQ(plugin().update_conf(), 0);
  }

  // Lets time pass, and the library work once.
  static void pass(milliseconds time) {
    game().clock.advance(time);
    framework_functions().proc(nullptr);
  }

  static KytSdkUicInputInfo input(const char* player, const std::string& text) {
    KytSdkUicInputInfo input;
    QOL_LIB::bounded_strcpy(input.account_, player);
    input.account_type_ = 1;
    input.game_id_ = kGame;
    memset(input.msg_, 0, sizeof(input.msg_));
    memcpy(input.msg_, text.data(), text.size());
    input.msg_len_ = static_cast<uint32_t>(text.size());
    return input;
  }

  static int32_t send(UicMsgType type, void* record) {
    UicClientMsg message = {type, record};
    return plugin().on_client_msg(&message);
  }
  static int32_t send(UicMsgType type, KytSdkUicInputInfo input) { return send(type, &input); }
  static int32_t write(const char* player, const std::string& text) {
    return send(UicMsgType::kChat, input(player, text));
  }

  // Waits until `count` requests for a check have reached the backend, and returns all of them.
  static std::vector<WireMessage> requests(size_t count = 0) {
    std::vector<WireMessage> requests;
    await([&] {
      requests.clear();
      for (const WireMessage& message : backend().wait_for_messages(0)) {
        if (std::ranges::count(kRequests, message.command) > 0) requests.push_back(message);
      }
      return requests.size() >= count;
    });
    return requests;
  }

  // Tells the backend how to answer a command, from the next request on.
  static void answer(uint32_t command, StandInBackend::Answer answer) {
    wait_for_answers();
    backend().answer(command, [answer](const WireMessage& asked) {
      std::string bytes = answer(asked);
      if (!bytes.empty()) ++replies_;
      ++answered_;
      return bytes;
    });
  }
  static void silence_backend() {
    for (const uint32_t command : kRequests) {
      answer(command, [](const WireMessage&) { return std::string(); });
    }
  }

  // Has the backend answer each text with one result. `change` sets that, and may change all of the
  // reply.
  using Reply = std::function<void(UicCheckBatchRsp& reply)>;
  static void answer_texts(Reply change) {
    answer(commands::kTextRequest, [change](const WireMessage& asked) {
      const auto request = std::make_unique<UicCheckReq>();
      EXPECT_EQ(request->unpack_from_buffer(asked.body.data(), asked.body.size(), nullptr, 0), 0);
      const auto reply = std::make_unique<UicCheckBatchRsp>();
      reply->construct();
      strcpy(reply->callbackdata_, request->other_data_.callbackdata_);
      reply->text_result_cnt_ = 1;
      change(*reply);
      std::string body(1 << 16, '\0');
      size_t used = 0;
      EXPECT_EQ(reply->pack_to_buffer(body.data(), body.size(), &used, 0), 0);
      return asked.reply(commands::kTextReply, body.substr(0, used)).encode();
    });
  }

  // Waits for a reply, and has the library take it. Unless `failing` is 0, the allocation with this
  // number fails meanwhile.
  static void take_reply(int failing = 0) {
    const uint64_t before = counted(KytSdkStatId::kFramesDispatched, kReplies);
    await([before, failing] {
      fail_allocation(failing);
      pass(milliseconds(0));
      fail_allocation(0);
      return counted(KytSdkStatId::kFramesDispatched, kReplies) > before;
    });
  }

  // Returns when these words are in force, or when the engine has found that there are none.
  static void use_vocabulary(const std::string& words) {
    write_vocabulary("vocabulary.txt", words);
    EXPECT_EQ(plugin().finish(), 0);
    wait_for_words();
  }

  // Waits until the vocabulary is loaded. If the check was finished, this starts it again.
  static void wait_for_words() {
    await([] { return readiness() != "engine loading"; });
  }

  // Returns why texts can't be judged, or an empty text if they can.
  static std::string readiness() {
    UicPluginReadyInfo ready;
    EXPECT_EQ(send(UicMsgType::kReady, &ready), 0);
    EXPECT_EQ(ready.not_ready, ready.reason[0] != 0);
    return ready.reason;
  }

  // Returns how many allocations the game's callback has made. Those never fail.
  static int allocations_of_the_game() { return allocations_of_the_game_; }

  // Returns what the game was told since the last call. FLAG is a KytSdkUicVerdict:
  //
  //   one text        "PLAYER: FLAG TEXT (LABEL DESCRIPTION)"
  //   its category    the same, and " category NUMBER TEXT"
  //   several texts   "PLAYER: FLAG TEXT (LABEL) FLAG TEXT (LABEL)"
  //   topics          "PLAYER: DEFAULT VALUE TEXT, TOPIC VALUE TEXT"
  //
  // If the verdict has a result_code, such as 2, it ends with " error 2".
  static Verdicts verdicts() {
    const std::lock_guard guard(mutex_);
    return std::exchange(verdicts_, {});
  }

  static inline std::function<void()> in_callback_;  // what the game does in its callback

 private:
  static void await(const std::function<bool()>& happened) { EXPECT_TRUE(eventually(happened)); }

  static void wait_for_answers() {
    game();
    await([] { return answered_ == counted(KytSdkStatId::kFramesQueued, kRequests); });
  }

  // Returns how many frames with these commands the library has counted.
  static uint64_t counted(KytSdkStatId id, const Commands& commands) {
    auto& stats = KytSdkReporter::instance();
    return stats.value(id, kGame, commands[0]) + stats.value(id, kGame, commands[1]);
  }

  // All tests of a process share one game, since the library can start only once in a process.
  struct Game {
    Game() {
      write_vocabulary("vocabulary.txt", kVocabulary);
      const ProxyDomains domains = {"backend.test", "backend.test", "", ""};
      EXPECT_EQ(
          framework_functions().init(nullptr, kGame, "token", /*start_proc_thread=*/false, &domains,
                                     /*network_type=*/1, /*environment_type=*/1001,
                                     /*interface_version=*/3),
          0);
      KytSdkCfgTask::instance().fini();  // its report would take the statistics that we wait for
      KytSdkUicPlugin::instance();
      const PluginInitData plugin = {int32_t(KytSdkUicPlugin::kId), take_verdict, nullptr};
      EXPECT_EQ(framework_functions().init_plugins(&plugin, 1), 0);
      wait_for_words();
    }
    ~Game() { framework_functions().fini(0); }

    TempRoot root;
    HandMovedClock clock;
    StandInBackend backend;
    FixedResolver names{{{"backend.test", {backend.ip()}}}};
  };
  static Game& game() {
    static Game game;
    return game;
  }

  static std::string describe(const KytSdkUicCallbackInfo& verdict) {
    std::string text;
    if (verdict.isolate_result) {
      const UicIpIsolateResult& result = *verdict.isolate_result;
      text = std::string(result.account) + ": " + describe(result.default_result);
      for (uint32_t i = 0; i < result.topic_count; ++i) text += ", " + describe(result.topics[i]);
    } else {
      text = std::string(verdict.result_info->account.account_) + ":";
      if (verdict.callback_type != UicCallbackType::kMultiText) {
        text += " " + std::to_string(verdict.result_info->msg_result_flag) + " " +
                verdict.result_info->msg + " (" + std::to_string(verdict.label) +
                (*verdict.check_desc ? " " : "") + verdict.check_desc + ")";
      }
      if (verdict.evil) {
        text += " category " + std::to_string(verdict.msg_judge_category) + " " + verdict.evil;
      }
      for (int32_t i = 0; i < verdict.item_count; ++i) {
        const KytSdkUicMultiTextResultItem& item = verdict.items[i];
        text += " " + std::to_string(item.check_ret) + " " + item.result_text + " (" +
                std::to_string(item.evil_type) + ")";
      }
    }
    if (verdict.result_code != 0) text += " error " + std::to_string(verdict.result_code);
    return text;
  }
  static std::string describe(const UicIpIsolateEntryResult& result) {
    return std::string(result.name) + " " + std::to_string(result.value) + " " + result.text;
  }

  static int32_t take_verdict(void* verdict) {
    const int failing = fail_allocation(0);
    const int before = allocations();
    {
      const std::lock_guard guard(mutex_);
      verdicts_.push_back(describe(*static_cast<const KytSdkUicCallbackInfo*>(verdict)));
    }
    if (in_callback_) in_callback_();
    allocations_of_the_game_ += allocations() - before;
    fail_allocation(failing);
    return 0;
  }

  static inline std::atomic<uint64_t> answered_{0};  // requests that the backend has dealt with
  static inline std::atomic<uint64_t> replies_{0};   // those that got a reply
  static inline int allocations_of_the_game_ = 0;
  static inline std::mutex mutex_;
  static inline Verdicts verdicts_;
};

}  // namespace kyt_sdk_impl
