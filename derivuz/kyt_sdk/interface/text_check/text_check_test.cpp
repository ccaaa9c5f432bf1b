/*
 * Tests the way of a name or text from the game's call to the plugin, and what the game's record
 * holds afterwards. The tests switch the library's running state and put a plugin of their own in
 * the place of the text check's, to produce a missing plugin, a released library, a failing answer
 * and an empty one. The running state is shared by the whole process, so tests that change it
 * restore it at their end.
 */
#include "derivuz/kyt_sdk/interface/text_check/text_check.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_calls.h"
#include "derivuz/kyt_sdk/framework/testing/recording_plugin.h"
#include "include/kyt_sdk/text_check_versions.h"
#include "testing/log_lines.h"

namespace kyt_sdk_impl {
namespace {

TEST(TextCheck, RefusesNamesThatAreMissingOrTooLong) {
  char text[1024] = {};
  const auto judge = [&](char* name, uint32_t length) {
    KytSdkUicNameUserInputInfo record = {length, name, 0, 0, 0, 0};
    return kyt_sdk_uic_judge_input_name(&record);
  };
  // Shows only that a length of 1023 isn't refused as an invalid call (1). What comes back instead
  // depends on whether the library runs.
  EXPECT_NE(judge(text, 1023), 1);
  EXPECT_EQ(judge(text, 1024), 1);
  EXPECT_EQ(judge(nullptr, 5), 1);
  EXPECT_EQ(kyt_sdk_uic_judge_input_name(nullptr), 1);
}

TEST(TextCheck, LeavesANameAloneThatWasNotJudged) {
  const bool was_running = KytSdkFramework::set_init_succ(true);  // but the plugin isn't active
  char text[] = "name";
  KytSdkUicNameUserInputInfo name = {4, text, 1, 1, 7, 8};
  EXPECT_EQ(kyt_sdk_uic_judge_input_name(&name), 2);
  EXPECT_EQ(name.msg_result_flag, 7u);
  EXPECT_EQ(name.dirty_level, 8u);
  UicPluginReadyInfo ready;
  EXPECT_EQ(kyt_sdk_uic_check_plugin_ready(&ready), 2);
  KytSdkFramework::set_init_succ(was_running);
  // Null is refused before the plugin is asked, so the result is 1 whether or not the library
  // runs.
  EXPECT_EQ(kyt_sdk_uic_check_plugin_ready(nullptr), 1);
}

TEST(TextCheck, GivesNoCleanVerdictAfterTheRelease) {
  const bool was_running = KytSdkFramework::set_init_succ(false);
  char text[] = "bad";
  KytSdkUicNameUserInputInfo name = {3, text, 1, 1, 7, 8};
  EXPECT_EQ(kyt_sdk_uic_judge_input_name(&name), 2);
  EXPECT_EQ(name.msg_result_flag, 7u);
  EXPECT_EQ(name.dirty_level, 8u);
  // Nobody answers here, but version 4 copies the adapted record back anyway. The 7 from before
  // the call becomes 0, and the result 2 tells the game not to rely on it.
  EXPECT_EQ(kyt_sdk_uic_judge_input_name_v4(&name), 2);
  EXPECT_EQ(name.msg_result_flag, 0u) << "version 4 writes into the record all the same";
  KytSdkUicInputInfo input;
  EXPECT_EQ(kyt_sdk_uic_check_input(&input, UicMsgType::kIsolatedV4Local), 2);
  EXPECT_EQ(kyt_sdk_uic_check_input(&input, UicMsgType::kIsolatedV5ExLocal), 2);
  // A chat text is told to the plugin, not asked: its verdict would come later through a callback.
  // So 0 promises nothing about the text, while the two local types above need their answer at
  // once and must fail.
  EXPECT_EQ(kyt_sdk_uic_check_input(&input, UicMsgType::kChat), 0) << "no verdict follows";
  KytSdkFramework::set_init_succ(was_running);
}

// Answers as the text check's plugin does while it has no vocabulary.
class WordlessPlugin : public RecordingPlugin {
 public:
  WordlessPlugin() : RecordingPlugin(KytSdkPluginId::kUserInputCheck) {}

  // Takes the record for a name without looking at the message's type, so a test may send nothing
  // but names to this plugin.
  int32_t on_client_msg(void* message) override {
    const auto name =
        static_cast<KytSdkUicNameCheckInfo*>(static_cast<UicClientMsg*>(message)->record);
    name->msg_result_flag_ = KYT_SDK_UIC_DIRTY;
    name->dirty_level_ = 10;
    return 410;  // any result but 0
  }
};

TEST(TextCheck, TellsGamesOfVersion4ThatANameIsDirtyWhenInDoubt) {
  const bool was_running = KytSdkFramework::set_init_succ(true);
  WordlessPlugin plugin;
  const PluginInitData activation = {static_cast<uint32_t>(plugin.id()), nullptr, nullptr};
  ASSERT_EQ(KytSdkFramework::init_plugins(&activation, 1), 0);
  char text[] = "name";
  // Both functions get the same answer, dirty at level 10, along with a result other than 0. The
  // first returns before it copies anything, so the flag stays 0. The second copies first, so the
  // flag becomes 2 and the level 10.
  KytSdkUicNameUserInputInfo name = {4, text, 1, 1, 0, 0};
  EXPECT_EQ(kyt_sdk_uic_judge_input_name(&name), 2);
  EXPECT_EQ(name.msg_result_flag, 0u);
  EXPECT_EQ(kyt_sdk_uic_judge_input_name_v4(&name), 2);
  EXPECT_EQ(name.msg_result_flag, 2u);
  EXPECT_EQ(name.dirty_level, 10u);
  KytSdkFramework::set_init_succ(was_running);
}

// A module checks names in the plugin's place. This one writes only what it has found.
class ContentModule : public RecordingPlugin {
 public:
  ContentModule() : RecordingPlugin(KytSdkPluginId::kUserInputCheck) {}
  int32_t on_client_msg(void*) override { return 0; }
};

TEST(TextCheck, TakesANameForCleanIfTheModuleFindsNothing) {
  const bool was_running = KytSdkFramework::set_init_succ(true);
  ContentModule module;
  const PluginInitData activation = {static_cast<uint32_t>(module.id()), nullptr, nullptr};
  ASSERT_EQ(KytSdkFramework::init_plugins(&activation, 1), 0);
  for (const auto judge : {kyt_sdk_uic_judge_input_name, kyt_sdk_uic_judge_input_name_v4}) {
    char text[] = "name";
    KytSdkUicNameUserInputInfo name = {4, text, 1, 1, 7, 8};  // what an earlier name has left
    // With a result of 0 both functions copy the answer back. The module has written nothing, so
    // the flag comes from the freshly adapted record, and the old 7 must not survive as a verdict.
    EXPECT_EQ(judge(&name), 0);
    EXPECT_EQ(name.msg_result_flag, 0u);
  }
  KytSdkFramework::set_init_succ(was_running);
}

// The getter fails here because the library doesn't run.
TEST(TextCheck, KeepsTheCallbackOfAGetterThatFailed) {
  const KytSdkFormbgameUicInitInfo callbacks = {
      [](const KytSdkFormbgameUicJudgeResultInfo*) -> int32_t { return 0; }};
  game_callback::chat_v3.function = nullptr;
  const LogLines log;
  // The getter stores the callback before it tries to start the check, so the callback stays
  // although null is returned.
  for (int i = 0; i < 10; ++i) EXPECT_EQ(kyt_sdk_get_uic_interf_v3(&callbacks), nullptr);
  EXPECT_EQ(std::ranges::count(log.lines(), "4 [kyt_sdk_get_uic_interf_v3] uic init fail, ret=3"),
            1)
      << "the others are throttled: a game may call the getter until it succeeds";
  EXPECT_EQ(game_callback::chat_v3.function, callbacks.on_chat_judge_result);

  // A missing callback is noticed before anything is stored, so the one from the earlier call
  // remains in place.
  constexpr KytSdkFormbgameUicInitInfo kNone = {nullptr};
  EXPECT_EQ(kyt_sdk_get_uic_interf_v3(&kNone), nullptr);
  EXPECT_EQ(game_callback::chat_v3.function, callbacks.on_chat_judge_result);
}

}  // namespace
}  // namespace kyt_sdk_impl
