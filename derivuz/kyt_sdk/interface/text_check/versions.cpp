// The exports of include/kyt_sdk/text_check_versions.h, except that of version 4 (topics.cpp).
#include <cinttypes>
#include <optional>
#include <type_traits>

#include "derivuz/kyt_sdk/interface/text_check/from_game/input.h"
#include "derivuz/kyt_sdk/interface/text_check/getter.h"

using namespace kyt_sdk_impl;
using namespace kyt_sdk_impl::KytSdkUicParamAdapter;

namespace {

using ChatText = KytSdkUicChatUserInputInfo;

// The last member of the version's records. Those of older versions end with the game data, so no
// language may be read behind that.
enum LastMember { kGameData, kLanguage };

template <LastMember last, class Record>
std::optional<ChatText> chat_of(const Record* text) {
  if (!text) return {};
  const Record record = last == kLanguage ? *text : without_language(*text);
  if constexpr (std::is_same_v<Record, ChatText>) {
    return record;
  } else {
    ChatText chat;
    if (adapt_formbgame_uic_input_info(record, &chat) != 0) return {};
    return chat;
  }
}

template <LastMember last, class Record>
int32_t check_input(const Record* text) {
  // Both types mean the same to the library. But a module that checks texts in its place can see
  // which one it is, so each version keeps its own.
  constexpr auto type = std::is_same_v<Record, ChatText> ? UicMsgType::kText : UicMsgType::kChat;
  return at_edge([&]() -> int32_t {
    const auto chat = chat_of<last>(text);
    if (!chat) return kInvalidCall;
    KytSdkUicInputInfo input = adapt_uic_input_info(*chat);
    return kyt_sdk_uic_check_input(&input, type);
  });
}

// Only the versions vsp and vsp_mbgame have this function. It reads no language, since the records
// of vsp have none.
template <class Record>
int32_t judge_text_category(const Record* text) {
  return at_edge([&]() -> int32_t {
    const auto chat = chat_of<kGameData>(text);
    if (!chat || !chat->msg) {
      SDK_LOG_LIMITED(kLogError, "invalid args, input_info: %p", static_cast<const void*>(text));
      return kInvalidCall;
    }
    KytSdkUicInputInfo input = adapt_uic_input_info(*chat);
    SDK_LOG_PLAYER(kLogInfo, account_of(input),
                   "recv category: %d, role_id: %" PRIu64
                   ", role_name_len: %hu, msg len: %u, "
                   "callback_data_len: %hu, game_data_len: %hu, door_level = %u",
                   chat->msg_category, uint64_t{chat->role_id}, chat->role_name_len, chat->msg_len,
                   chat->callback_data_len, chat->game_data_len, chat->door_level);
    return send_to_uic_plugin(UicMsgType::kCategory, &input);
  });
}

// The getter of versions 2, 3 and 3 ex.
const KytSdkFormbgameUicInterf* get_formbgame(
    const KytSdkFormbgameUicInterf& table, const VerdictRoutes& routes,
    GameCallback<KytSdkFormbgameUicJudgeResultInfo>& stored,
    const KytSdkFormbgameUicInitInfo* callbacks, const char* getter = calling_function()) {
  if (!callbacks || !callbacks->on_chat_judge_result) return lacks_callback(callbacks, getter);
  stored.function = callbacks->on_chat_judge_result;
  return get_uic_interf(table, routes, getter);
}

constexpr KytSdkFormbgameUicInterf kV2 = {kyt_sdk_formbgame_uic_check_input_v2,
                                          kyt_sdk_uic_judge_input_name};
constexpr KytSdkFormbgameUicInterf kV3 = {check_input<kLanguage>, kyt_sdk_uic_judge_input_name};

}  // namespace

int32_t kyt_sdk_impl::kyt_sdk_formbgame_uic_check_input_v2(
    const KytSdkFormbgameUicInputInfo* text) {
  return check_input<kGameData>(text);
}

const KytSdkFormbgameUicInterf* kyt_sdk_get_uic_interf_v2(
    const KytSdkFormbgameUicInitInfo* callbacks) {
  return get_formbgame(kV2, formbgame_uic_plugin_callback_v2, game_callback::chat_v2, callbacks);
}

const KytSdkFormbgameUicInterf* kyt_sdk_get_uic_interf_v3(
    const KytSdkFormbgameUicInitInfo* callbacks) {
  return get_formbgame(kV3, formbgame_uic_plugin_callback_v3, game_callback::chat_v3, callbacks);
}

const KytSdkFormbgameUicInterf* kyt_sdk_get_uic_interf_v3_ex(
    const KytSdkFormbgameUicInitInfo* callbacks) {
  return get_formbgame(kV3, formbgame_uic_plugin_callback_v3_ex, game_callback::chat_v3_ex,
                       callbacks);
}

const KytSdkFormbgameUicVspInterf* kyt_sdk_get_uic_interf_vsp_mbgame(
    const KytSdkFormbgameUicVspInitInfo* callbacks) {
  static constexpr KytSdkFormbgameUicVspInterf table = {
      check_input<kLanguage>, kyt_sdk_uic_judge_input_name, judge_text_category};
  if (!callbacks || !callbacks->on_input_check_result_ || !callbacks->on_chat_judge_category_)
    return lacks_callback(callbacks);
  game_callback::formbgame_input.function = callbacks->on_input_check_result_;
  game_callback::formbgame_category.function = callbacks->on_chat_judge_category_;
  return get_uic_interf(table, formbgame_uic_plugin_vsp_callback);
}

const KytSdkUicMultiTextInterf* kyt_sdk_get_uic_interf_multi_text_v3_ex(
    const KytSdkUicMultiTextInitInfo* callbacks) {
  return get_uic_multi_text_interf(formbgame_uic_plugin_callback_v3_ex, callbacks);
}

const KytSdkUicMultiTextInterf* kyt_sdk_get_uic_interf_multi_text_vsp_mbgame(
    const KytSdkUicMultiTextInitInfo* callbacks) {
  return get_uic_multi_text_interf(formbgame_uic_plugin_vsp_callback, callbacks);
}

const KytSdkUicInterf* kyt_sdk_get_uic_interf_ext(const KytSdkUicInitInfo* callbacks) {
  static constexpr KytSdkUicInterf table = {check_input<kLanguage>, kyt_sdk_uic_judge_input_name};
  if (!callbacks || !callbacks->on_input_check_result_) return lacks_callback(callbacks);
  game_callback::ext_input.function = callbacks->on_input_check_result_;
  return get_uic_interf(table, fordorvek_uic_plugin_callback);
}

const KytSdkUicInterf* kyt_sdk_uic_interf_init(const KytSdkUicInitInfo* callbacks) {
  return kyt_sdk_get_uic_interf_ext(callbacks);
}

const KytSdkUicVspInterf* kyt_sdk_get_uic_interf_vsp(const KytSdkUicVspInitInfo* callbacks) {
  static constexpr KytSdkUicVspInterf table = {check_input<kGameData>, kyt_sdk_uic_judge_input_name,
                                               judge_text_category};
  if (!callbacks || !callbacks->on_input_check_result_ || !callbacks->on_chat_judge_category_)
    return lacks_callback(callbacks);
  game_callback::vsp_input.function = callbacks->on_input_check_result_;
  game_callback::vsp_category.function = callbacks->on_chat_judge_category_;
  return get_uic_interf(table, fordorvek_uic_plugin_vsp_callback);
}
