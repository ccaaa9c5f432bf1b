// RunningGame: a game that uses the text check. Its time stands still until the test moves it. A
// process can have only one, as the library starts only once.
#pragma once

#include <gtest/gtest.h>
#include <kyt_sdk/kyt_sdk.h>

#include <chrono>
#include <string>

#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "testing/eventually.h"
#include "testing/hand_moved_clock.h"

class RunningGame {
 public:
  explicit RunningGame(const std::string& backend) {
    const KytSdkInitInfo game = {nullptr, 1234, "token"};
    const KytSdkProxyDomainInfo domains = {backend.c_str(), backend.c_str(), nullptr, nullptr};
    library_ = kyt_sdk_init_with_domain_and_proc_interf(&game, &domains);
    const KytSdkUicTextInitInfo callbacks = {[](const KytSdkUicTextJudgeResultInfo*) { return 0; }};
    checks_ = kyt_sdk_get_uic_interf_text(&callbacks);
    EXPECT_TRUE(library_ && checks_);
    tick({});
  }
  ~RunningGame() { kyt_sdk_release_busi_interf(); }

  // Lets this time go by, and then runs one round of the game's loop.
  void tick(std::chrono::milliseconds time) {
    clock_.advance(time);
    library_->proc();
  }

  // Lets so much time go by that the configuration thread begins a pass: it looks for new files.
  void begin_pass(std::chrono::seconds after = std::chrono::seconds(30)) { clock_.advance(after); }

  static bool has_to_reload() {
    return kyt_sdk_impl::KytSdkCfgTask::instance().get_file_update_flag();
  }

  // Begins such a pass, and returns whether it has brought new files.
  bool gets_new_files() {
    begin_pass();
    return eventually(has_to_reload);
  }

  // Fetches new files, and has the game load them a second later.
  void take_new_files() {
    EXPECT_TRUE(gets_new_files());
    tick(std::chrono::seconds(1));
    EXPECT_FALSE(has_to_reload());
  }

  std::string masked(std::string name) const {
    KytSdkUicNameUserInputInfo question{};
    question.msg = name.data();
    question.msg_len = static_cast<uint32_t>(name.size());
    question.if_replace = 1;
    checks_->judge_input_name(&question);
    return name.c_str();  // ends at the NUL: the mask of a long character has only one byte
  }

  // Waits until `name` is masked in this way: a new vocabulary is loaded on another thread.
  bool comes_to_mask(const std::string& name, const std::string& result) const {
    return eventually([&] { return masked(name) == result; });
  }

 private:
  HandMovedClock clock_;
  const KytSdkCommInterf* library_;
  const KytSdkUicTextInterf* checks_;
};
