#include "derivuz/kyt_sdk/interface/text_check/to_game/routes.h"

#include <memory>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/text_check/to_game/records.h"

namespace kyt_sdk_impl {
namespace {

constexpr size_t kLargestOnStack = 1024;  // in bytes: some games call proc() on a small stack

template <class Verdict>
int32_t call(const GameCallback<Verdict>& callback, const KytSdkUicCallbackInfo& verdict) {
  const auto function = callback.function.load();
  if (!function) {
    SDK_LOG_LIMITED(kLogError, "%s is null", callback.name);
    return kNoGameFunction;
  }
  const auto tell = [&](Verdict* record) {
    fill(verdict, record);
    return call_game(function, record);
  };
  if constexpr (sizeof(Verdict) <= kLargestOnStack) {
    Verdict record{};
    return tell(&record);
  } else {
    // A static record is always there, so no verdict is lost when the heap has no memory. If a
    // module gives a second verdict at the same time, that one needs a record on the heap.
    static Verdict kept;
    static std::atomic_flag in_use;
    if (in_use.test_and_set()) return tell(std::make_unique<Verdict>().get());
    const int32_t result = guarded([&] { return tell(&kept); }, kCallFailed);
    in_use.clear();
    return result;
  }
}

// The route to this callback of the game.
template <const auto& callback>
int32_t to(const KytSdkUicCallbackInfo& verdict) {
  return call(callback, verdict);
}

// Several texts may have come through a table or through the server API.
int32_t to_tables_or_server_api(const KytSdkUicCallbackInfo& verdict) {
  if (game_callback::multi_text.function) return call(game_callback::multi_text, verdict);
  const bool is_set = game_callback::batch_multi_text.function;
  const int32_t result = call(game_callback::batch_multi_text, verdict);
  if (result == 0 || !is_set) return result;
  SDK_LOG_PLAYER_LIMITED(kLogError, KytSdkAccountAdapter::from_public(verdict.result_info->account),
                         "batch multi text callback fail, ret=%d", result);
  return kCallFailed;
}

// Version 5 ex only has a callback for verdicts topic by topic.
int32_t not_for_v5_ex(const KytSdkUicCallbackInfo& verdict) {
  SDK_LOG_LIMITED(kLogError, "v5_text_result_ is null, otr callback type error:%u",
                  static_cast<uint32_t>(verdict.callback_type));
  return kInvalidCall;
}

VerdictRoutes::Route route_of(const VerdictRoutes& routes, UicCallbackType type) {
  switch (type) {
    case UicCallbackType::kText:
      return routes.text;
    case UicCallbackType::kCategory:
      return routes.category;
    case UicCallbackType::kMultiText:
      return routes.multi_text;
    case UicCallbackType::kIsolated:
      return routes.isolated;
    case UicCallbackType::kAtOnce:
      break;
  }
  return nullptr;
}

}  // namespace

using namespace game_callback;

constinit const VerdictRoutes derivuz_uic_common_callback = {.text = to<text>,
                                                             .multi_text = to_tables_or_server_api};

// The tables of versions 2, ext and 4 can't ask for a category, or have several texts checked. But
// a game may do this with the table of another version. If the getter of version 2, ext or 4 was
// the first one in the process, the verdicts go to its callback for chat lines all the same.
constinit const VerdictRoutes formbgame_uic_plugin_callback_v2 = {
    .text = to<chat_v2>, .category = to<chat_v2>, .multi_text = to<chat_v2>};

constinit const VerdictRoutes formbgame_uic_plugin_callback_v3 = {.text = to<chat_v3>,
                                                                  .multi_text = to<multi_text>};

constinit const VerdictRoutes formbgame_uic_plugin_callback_v3_ex = {.text = to<chat_v3_ex>,
                                                                     .multi_text = to<multi_text>};

constinit const VerdictRoutes formbgame_uic_plugin_vsp_callback = {
    .text = to<formbgame_input>, .category = to<formbgame_category>, .multi_text = to<multi_text>};

constinit const VerdictRoutes fordorvek_uic_plugin_callback = {
    .text = to<ext_input>, .category = to<ext_input>, .multi_text = to<ext_input>};

constinit const VerdictRoutes fordorvek_uic_plugin_vsp_callback = {.text = to<vsp_input>,
                                                                   .category = to<vsp_category>};

constinit const VerdictRoutes uic_plugin_callback_v4 = {.text = to<chat_v4>,
                                                        .category = to<chat_v4>,
                                                        .multi_text = to<chat_v4>,
                                                        .isolated = to<text_v4>};

constinit const VerdictRoutes uic_plugin_callback_v5_ex = {.text = not_for_v5_ex,
                                                           .category = not_for_v5_ex,
                                                           .multi_text = not_for_v5_ex,
                                                           .isolated = to<text_v5_ex>};

int32_t uic_plugin_comm_callback(void* record) {
  return at_edge([&]() -> int32_t {
    const auto* const verdict = static_cast<const KytSdkUicCallbackInfo*>(record);
    if (!verdict) {
      SDK_LOG(kLogError, "callback sec_data is null");
      return kInvalidCall;
    }
    const VerdictRoutes* const routes = uic_callback;
    if (!routes) {
      SDK_LOG_LIMITED(kLogError, "uic_callback is null, never init it?");
      return kCallFailed;
    }
    const bool isolated = verdict->callback_type == UicCallbackType::kIsolated;
    if (isolated ? !verdict->isolate_result : !verdict->result_info) {
      SDK_LOG_LIMITED(kLogError, "callback result_info is null");
      return kNoGameFunction;
    }
    const auto type = static_cast<uint32_t>(verdict->callback_type);
    SDK_LOG(kLogDebug, "uic callback type: %u", type);
    const VerdictRoutes::Route route = route_of(*routes, verdict->callback_type);
    if (!route) {
      SDK_LOG_LIMITED(kLogError, "invalid callback type: %u", type);
      return kNoGameFunction;
    }
    return route(*verdict);
  });
}

}  // namespace kyt_sdk_impl
