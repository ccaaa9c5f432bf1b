// A module checks the texts in the library's place: testing/modules/text_check.cpp. It sends texts
// to the backend, and finds every name evil.
#include <utility>

#include "derivuz/kyt_sdk/interface/testing/game_with_modules.h"
#include "derivuz/kyt_sdk/interface/text_check/text_check.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

using Verdicts = std::vector<std::string>;

const std::vector<ModuleEntry> kModule = {{"uic", "uic.so"}};
const char kWithoutBackend[] =
    "<uic_config_><use_backend_check_>0</use_backend_check_></uic_config_>";

Files files() { return {{"uic.so", built_module("text_check")}, {"vocabulary.txt", "12 bad 1\n"}}; }

Verdicts verdicts;

const KytSdkUicTextInterf* text_check() {
  static constexpr KytSdkUicTextInitInfo kCallbacks = {[](const auto* verdict) {
    verdicts.push_back(std::string(verdict->account.account_) + ": " + verdict->filtered_text);
    return 0;
  }};
  return kyt_sdk_get_uic_interf_text(&kCallbacks);
}

Verdicts write(GameWithModules& game, const char* line) {
  KytSdkUicTextUserInputInfo text = {};
  text.account = game.kAnn;
  text.text = line;
  EXPECT_EQ(text_check()->check_input_text(&text), 0);
  eventually([&] { return game.library->proc(), !verdicts.empty(); });
  return std::exchange(verdicts, {});
}

void let_the_backend_mask(GameWithModules& game) {
  game.backend.answer(commands::kTextRequest, [](const WireMessage& asked) {
    return asked.reply(commands::kTextReply, "#" + asked.body + "#").encode();
  });
}

std::string why_not_ready() {
  UicPluginReadyInfo ready;
  EXPECT_EQ(kyt_sdk_uic_check_plugin_ready(&ready), 0);
  return ready.reason;
}

TEST(TextCheckModule, JudgesUntilItIsSwitchedOff) {
  play(files(), kModule, [](GameWithModules& game) {
    let_the_backend_mask(game);
    EXPECT_EQ(write(game, "good or bad"), Verdicts{"Ann: #good or bad#"});
    EXPECT_EQ(why_not_ready(), "the module says no");
    char good[] = "good";
    KytSdkUicNameUserInputInfo name = {4, good, 1, 0, 0, 0};
    EXPECT_EQ(text_check()->judge_input_name(&name), 0);
    EXPECT_EQ(+name.msg_result_flag, uint32_t{KYT_SDK_UIC_EVIL});

    game.change({{"uic", "uic.so", "", false}}, kWithoutBackend);
    EXPECT_EQ(std::exchange(verdicts, {}), Verdicts{": the module's last word"});
    EXPECT_TRUE(eventually([] { return why_not_ready().empty(); }));
    EXPECT_EQ(write(game, "good or bad"), Verdicts{"Ann: good or ***"});
  });
}

TEST(TextCheckModule, ReachesTheGameAlsoWhenItComesLateButNotAfterTheRelease) {
  play(files(), {}, [](GameWithModules& game) {
    let_the_backend_mask(game);
    ASSERT_NE(text_check(), nullptr);
    game.change(kModule);
    EXPECT_EQ(write(game, "hello"), Verdicts{"Ann: #hello#"});
    kyt_sdk_release_busi_interf();
    EXPECT_EQ(verdicts, Verdicts{});
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
