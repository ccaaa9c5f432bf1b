// Brings the verdicts of the text check to the game.
//
// Each version of the interface has its own callbacks, and a table of routes that lead to them. The
// routes of the version whose getter has succeeded first are used for all verdicts:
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

// A callback of the game. `function` is null until the game gives the callback. Another call of the
// getter replaces it.
template <class Verdict>
struct GameCallback {
  const char* name;  // for the log
  std::atomic<int32_t (*)(const Verdict*)> function{nullptr};
};

namespace game_callback {

inline constinit GameCallback<KytSdkUicTextJudgeResultInfo> text{"g_on_input_check_result_text"};
inline constinit GameCallback<KytSdkUicMultiTextJudgeResultInfo> multi_text{
    "g_on_input_check_result_multi_text"};
// The game gives this callback through the server API. It gets the verdicts on several texts if
// `multi_text` is null. The first one that the game gives stays.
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

// The functions that bring the verdicts of each kind to the game. If one is null, the verdicts of
// that kind are lost, which is logged.
struct VerdictRoutes {
  using Route = int32_t (*)(const KytSdkUicCallbackInfo& verdict);

  Route text = nullptr;
  Route category = nullptr;
  Route multi_text = nullptr;
  Route isolated = nullptr;  // the verdicts topic by topic
};

// The routes of each version, which is named behind them.
extern const VerdictRoutes derivuz_uic_common_callback;          // text_check.h and the server API
extern const VerdictRoutes formbgame_uic_plugin_callback_v2;     // v2
extern const VerdictRoutes formbgame_uic_plugin_callback_v3;     // v3
extern const VerdictRoutes formbgame_uic_plugin_callback_v3_ex;  // v3_ex
extern const VerdictRoutes formbgame_uic_plugin_vsp_callback;    // vsp_mbgame
extern const VerdictRoutes fordorvek_uic_plugin_callback;        // ext
extern const VerdictRoutes fordorvek_uic_plugin_vsp_callback;    // vsp
extern const VerdictRoutes uic_plugin_callback_v4;               // v4
extern const VerdictRoutes uic_plugin_callback_v5_ex;            // text_check_topics.h

// The routes that are used, or null before a getter was called.
inline constinit std::atomic<const VerdictRoutes*> uic_callback{nullptr};

// The plugin's callback. `verdict` is a KytSdkUicCallbackInfo. Returns what the game's callback
// returns. If the game can't be called, returns kInvalidCall, kNoGameFunction or kCallFailed.
int32_t uic_plugin_comm_callback(void* verdict);

}  // namespace kyt_sdk_impl
