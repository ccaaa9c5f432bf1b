/*
 * Takes the self check from one obstacle to the next: each step mends just what the last answer
 * named, and so the test also fixes the order of the conditions. A small plugin under the text
 * check's id supplies the engine's state, and a folder under the test's root plays the part of the
 * game's disk.
 */
#include "include/kyt_sdk/self_check.h"

#include <filesystem>
#include <fstream>

#include "derivuz/kyt_sdk/interface/features/testing/feature_road.h"
#include "include/kyt_sdk/module_text_check.h"

namespace kyt_sdk_impl {
namespace {

struct StandInTextCheck final
    : FeaturePlugin<StandInTextCheck, KytSdkPluginId::kUserInputCheck, UicClientMsg> {
  StandInTextCheck() : FeaturePlugin({.not_inited = -1, .no_message = -1}) {}

  // The state is written even if `result` reports a failure, so the 503 below shows that the self
  // check looks at the result before the state.
  int32_t from_game(UicClientMsg& question) override {
    EXPECT_EQ(question.type, UicMsgType::kReady);
    *static_cast<UicPluginReadyInfo*>(question.record) = state;
    return result;
  }

  UicPluginReadyInfo state = {1, "engine loading"};
  int32_t result = -1;
};

FEATURE_TEST(SelfCheck, NamesTheFirstThingThatIsMissing) {
  const auto state = [ask = kyt_sdk_get_self_check_interf()->check_uic_plugin_ready] {
    const KytSdkSelfCheckResult answer = ask();
    return std::to_string(answer.code) + " " + answer.text;
  };
  configure([](Config& settings) { settings.self_check_config_.if_close_ = 1; });
  EXPECT_EQ(state(), "0 close check");
  configure([](Config& settings) {
    strcpy(settings.uic_config_.vocabulary_path_, "words.txt");
    strcpy(settings.uic_config_.vocabulary_enc_path_, "words.txt");
  });
  EXPECT_EQ(state(),
            "502 uic plugin is not activated, please check if init uic plugin succ or not?");

  StandInTextCheck& text_check = StandInTextCheck::instance();
  const auto id = static_cast<uint32_t>(text_check.id());
  ASSERT_EQ(KytSdkPluginMgr::instance().activate_plugin(id, nullptr, nullptr), 0);
  EXPECT_EQ(state(),
            R"(403 sdk file dir, read | write permission denied, path:C:\TEMP\kytsdk_cfg\)");
  const std::string folder = root_.path() + "/TEMP/kytsdk_cfg";
  std::filesystem::create_directories(folder);
  EXPECT_EQ(state(),
            R"(501 permission denied or vocabuary not found:C:\TEMP\kytsdk_cfg\words.txt)");
  // An empty file is enough, since here only its presence counts. Whether it holds words is for
  // the plugin to say.
  std::ofstream(folder + "/words.txt");
  EXPECT_EQ(state(), "503 call uic check plugin api error");
  text_check.result = 0;
  EXPECT_EQ(state(), "501 uic plugin loading , not ready");
  text_check.state = {1, "no words"};
  EXPECT_EQ(state(), "501 the vocabulary is empty or can't be deciphered");
  text_check.state = {};
  EXPECT_EQ(state(), "0 succ");
  EXPECT_EQ(counted(KytSdkStatId::kSelfChecksPassed), 2u);
  // The three are the missing vocabulary file, the loading engine and the empty vocabulary, which
  // share a code and differ in their text.
  EXPECT_EQ(counted(KytSdkStatId::kSelfChecksFailed, 501), 3u);

  release();
  EXPECT_EQ(state(), "503 self check plugin check fail");
}

}  // namespace
}  // namespace kyt_sdk_impl
