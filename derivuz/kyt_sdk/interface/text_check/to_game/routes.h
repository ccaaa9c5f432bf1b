// How the verdicts of the text check reach the game.
//
// Every version of the interface has callbacks of its own. The plugin has one, which sends each
// verdict along the routes of the version that the game took first:
//
//   plugin ──▶ uic_plugin_comm_callback() ──▶ route for this kind of verdict ──▶ game
#pragma once

#include <atomic>
#include <cstdint>

#include "include/kyt_sdk/module_text_check.h"
#include "include/kyt_sdk/server_api.h"
#include "include/kyt_sdk/text_check.h"
#include "include/kyt_sdk/text_check_topics.h"
#include "include/kyt_sdk/text_check_versions.h"

namespace kyt_sdk_impl {

// A function that the game may give. The last one counts, until the process ends.
template <class Verdict>
struct GameCallback {
  const char* name;  // in the log
  std::atomic<int32_t (*)(const Verdict*)> function{nullptr};
};

namespace game_callback {

inline constinit GameCallback<KytSdkUicTextJudgeResultInfo> text{"g_on_input_check_result_text"};
inline constinit GameCallback<KytSdkUicMultiTextJudgeResultInfo> multi_text{
    "g_on_input_check_result_multi_text"};
// The server API's. It gets the verdicts on several texts when no table's callback does. Of this
// one, the first counts.
inline constinit GameCallback<YufSdkUicJudgeResultInfoBatchMultiText> batch_multi_text{
    "batch multi text callback func"};

inline constinit GameCallback<KytSdkFormbgameUicJudgeResultInfo> chat_v2{"uic_chat_on_judge"};
inline constinit GameCallback<KytSdkFormbgameUicJudgeResultInfo> chat_v3{
    "g_formbgame_on_input_check_result_v3_"};
inline constinit GameCallback<KytSdkFormbgameUicJudgeResultInfo> chat_v3_ex{
    "g_formbgame_on_input_check_result_v3_ex"};
inline constinit GameCallback<KytSdkFormbgameUicJudgeResultInfo> formbgame_input{
    "on_input_check_result_"};
inline constinit GameCallback<KytSdkFormbgameUicCategoryResultInfo> formbgame_category{
    "on_chat_judge_category_"};

inline constinit GameCallback<KytSdkUicResultInfo> ext_input{"on_input_check_result_"};
inline constinit GameCallback<KytSdkUicResultInfo> vsp_input{"on_input_check_result_"};
inline constinit GameCallback<KytSdkUicChatJudgeCategoryInfo> vsp_category{
    "on_chat_judge_category_"};

inline constinit GameCallback<KytSdkFormbgameUicJudgeResultInfo> chat_v4{
    "on_chat_judge_result_v4_"};
inline constinit GameCallback<KytSdkUicTextJudgeResultInfoV4> text_v4{"on_text_judge_result_"};
inline constinit GameCallback<KytSdkUicTextJudgeResultRefV5Ex> text_v5_ex{"on_text_judge_result"};

}  // namespace game_callback

// What a version does with the verdicts of each kind. Null: it knows none of that kind.
struct VerdictRoutes {
  using Route = int32_t (*)(const KytSdkUicCallbackInfo& verdict);

  Route text = nullptr;
  Route category = nullptr;
  Route multi_text = nullptr;
  Route isolated = nullptr;
};

extern const VerdictRoutes formbgame_uic_plugin_callback_v2;
extern const VerdictRoutes formbgame_uic_plugin_callback_v3;
extern const VerdictRoutes formbgame_uic_plugin_callback_v3_ex;
extern const VerdictRoutes formbgame_uic_plugin_vsp_callback;
extern const VerdictRoutes fordorvek_uic_plugin_callback;
extern const VerdictRoutes fordorvek_uic_plugin_vsp_callback;
extern const VerdictRoutes derivuz_uic_common_callback;
extern const VerdictRoutes uic_plugin_callback_v4;
extern const VerdictRoutes uic_plugin_callback_v5_ex;

// The routes of the version that the game took first.
inline constinit std::atomic<const VerdictRoutes*> uic_callback{nullptr};

// Takes a KytSdkUicCallbackInfo. Answers what the game does, or why it heard nothing:
// kInvalidCall, kNoGameFunction or kCallFailed.
int32_t uic_plugin_comm_callback(void* verdict);

}  // namespace kyt_sdk_impl
