// The functions with which a game in Go has names, texts and pictures checked, and asks for the
// profiles of players (include/kyt_sdk/host_languages.h).
#include "derivuz/kyt_sdk/interface/go_and_js/go_game.h"
#include "include/kyt_sdk/picture_check.h"
#include "include/kyt_sdk/text_check_versions.h"
#include "include/kyt_sdk/user_profile.h"

using namespace kyt_sdk_impl;

namespace {

// Four tables serve names and chat, longer texts, pictures, and profiles. For each, an init
// function registers a callback and keeps the table, and the check functions return
// kHostCallFailed while theirs is missing. They turn flat arguments into a record on the stack and
// pass on the table's result. Names and categories are answered in the call itself, whereas
// results that come by callback are logged, counted and dropped.
constinit KeptTable<KytSdkUicInterf> chat{"uic interf", "uic interface"};
constinit KeptTable<KytSdkUicTextInterf> texts{"go_uic_text_interf_inside", "uic text interface"};
constinit KeptTable<KytSdkPictureCheckInterf> pictures{"go uic pic interf", "go uic pic interface"};
constinit KeptTable<KytSdkUidcInterf> profiles{"go uidc interf", "go uidc interface"};

// Gets the verdicts on chat lines. A game in Go learns only what check_input returned for the
// line, not what arrives here.
int32_t kyt_sdk_on_chat_judge_result_go(const KytSdkUicResultInfo*) {
  SDK_LOG_LIMITED(kLogError, "kyt sdk uic chat interf callback fail,go support not open!");
  return drop_for_go();
}

int32_t kyt_sdk_on_text_judge_result_go(const KytSdkUicTextJudgeResultInfo*) {
  SDK_LOG_LIMITED(kLogError, "kyt sdk uic text interf callback fail, go support not open!");
  return drop_for_go();
}

// The log line is limited, but drop_for_go() runs for each result, so the statistics count the
// dropped ones that the log leaves out.
int32_t kyt_sdk_on_pic_judge_result_go(const KytSdkPictureCheckResult*) {
  SDK_LOG_LIMITED(kLogError, "kyt sdk uic pic interf callback fail,go support not open!");
  return drop_for_go();
}

int32_t kyt_sdk_on_uidc_get_user_profile_go(const UidcUserProfileResult*) {
  SDK_LOG_LIMITED(kLogError, "kyt sdk uidc interf callback fail,go support not open!");
  return drop_for_go();
}

}  // namespace

int32_t go_kytsdk_init_uic_interf() {
  // Lives only during this call, like the callbacks in the other init functions. What lasts is the
  // table that keep() takes, and its result goes to the game.
  const KytSdkUicInitInfo callbacks = {kyt_sdk_on_chat_judge_result_go};
  return chat.keep(kyt_sdk_uic_interf_init(&callbacks));
}

// Needs no callback, because the table writes its verdict into the record. `msg_len` goes in as
// the length of the name and comes back as the length after the check. `msg` isn't const, so the
// name can be changed in the caller's own buffer.
int32_t go_kytsdk_judge_user_input_name(uint32_t* msg_len, char* msg, uint32_t door_level,
                                        uint8_t if_replace, uint32_t* msg_result_flag,
                                        uint32_t* dirty_level) {
  const KytSdkUicInterf* const table = chat.get();
  if (!table) return kHostCallFailed;
  // Has to come before the record is made, which reads *msg_len. The other two are checked here
  // too, so that no name is judged whose verdict can't be handed back.
  if (!msg_len || !msg_result_flag || !dirty_level) {
    SDK_LOG_LIMITED(kLogError, "get null args");
    return kInvalidCall;
  }
  // The last two zeros are the result flag and the dirty level. If the table sets neither, the
  // caller gets 0 for both.
  KytSdkUicNameUserInputInfo name = {*msg_len, msg, door_level, if_replace, 0, 0};
  // The three values are copied back whatever the result is, so a failed check also overwrites
  // what the caller had in them.
  const int32_t result = table->judge_input_name(&name);
  *msg_len = name.msg_len;
  *msg_result_flag = name.msg_result_flag;
  *dirty_level = name.dirty_level;
  return result;
}

// KYT_SDK_GO_PLAYER already declares channel_id and role_id, and GO_PLAYER_ACCOUNT reads them by
// these names. So the channel and role of the chat line need the prefix chat_.
int32_t go_kytsdk_judge_user_input_chat(
    KYT_SDK_GO_PLAYER, uint32_t msg_category, uint32_t chat_channel_id, uint32_t client_ip,
    uint64_t chat_role_id, uint32_t role_level, uint16_t role_name_len, const char* role_name,
    uint32_t msg_len, const char* msg, uint32_t door_level, uint16_t callback_data_len,
    const void* callback_data, uint16_t game_data_len, const void* game_data, uint32_t language) {
  const KytSdkUicInterf* const table = chat.get();
  if (!table) return kHostCallFailed;
  // Two channels and two roles go in: those of the player inside the account, and those of the
  // line in its own fields. The names of the fields keep the many neighbouring integers from being
  // swapped unnoticed. The record holds the caller's pointers, not copies of the texts, so they
  // have to stay valid during the call.
  const KytSdkUicChatUserInputInfo line = {.account = GO_PLAYER_ACCOUNT,
                                           .msg_category = msg_category,
                                           .channel_id = chat_channel_id,
                                           .client_ip = client_ip,
                                           .role_id = chat_role_id,
                                           .role_level = role_level,
                                           .role_name_len = role_name_len,
                                           .role_name = role_name,
                                           .msg_len = msg_len,
                                           .msg = msg,
                                           .door_level = door_level,
                                           .callback_data_len = callback_data_len,
                                           .callback_data = static_cast<const char*>(callback_data),
                                           .game_data_len = game_data_len,
                                           .game_data = static_cast<const char*>(game_data),
                                           .language = language};
  return table->check_input(&line);
}

int32_t go_kytsdk_init_uic_text_interf() {
  // This callback belongs to the text table alone. Starting the chat interface doesn't start this
  // one, and the other way round.
  const KytSdkUicTextInitInfo callbacks = {kyt_sdk_on_text_judge_result_go};
  return texts.keep(kyt_sdk_get_uic_interf_text(&callbacks));
}

int32_t go_kytsdk_judge_user_input_text(KYT_SDK_GO_PLAYER, uint32_t scene_id, uint32_t role_level,
                                        const char* role_name, const char* head_pic_url,
                                        const char* text, uint32_t language, const char* extra_data,
                                        const void* callback_data, uint16_t callback_data_len) {
  const KytSdkUicTextInterf* const table = texts.get();
  if (!table) return kHostCallFailed;
  // Unlike in a chat line, the role name and the text go on without a length. Only the callback
  // data has one, and here its pointer comes before the length, also in the parameters.
  const KytSdkUicTextUserInputInfo input = {
      .account = GO_PLAYER_ACCOUNT,
      .scene_id = scene_id,
      .role_level = role_level,
      .role_name = role_name,
      .head_pic_url = head_pic_url,
      .text = text,
      .language = language,
      .extra_data = extra_data,
      .callback_data = static_cast<const char*>(callback_data),
      .callback_data_len = callback_data_len};
  return table->check_input_text(&input);
}

int32_t go_kytsdk_init_pic_interf() {
  const KytSdkPictureCheckInitInfo callbacks = {kyt_sdk_on_pic_judge_result_go};
  // Each start asks the library for the table again. There is no check here for an earlier start.
  return pictures.keep(kyt_sdk_get_picture_check_interf(&callbacks));
}

int32_t go_kytsdk_judge_user_input_picture(KYT_SDK_GO_PLAYER, uint32_t scene_id,
                                           uint32_t role_level, uint16_t role_name_len,
                                           const char* role_name, const char* head_pic_url,
                                           const char* pic_url, uint32_t pic_type,
                                           uint16_t callback_data_len, const void* callback_data) {
  const KytSdkPictureCheckInterf* const table = pictures.get();
  if (!table) return kHostCallFailed;
  // Go has no parameter for extra data, so the record gets the length 0 and an empty text instead
  // of a null pointer.
  const KytSdkPictureCheckInfo picture = {.account = GO_PLAYER_ACCOUNT,
                                          .scene_id = scene_id,
                                          .role_level = role_level,
                                          .role_name_len = role_name_len,
                                          .role_name = role_name,
                                          .head_pic_url = head_pic_url,
                                          .pic_url = pic_url,
                                          .pic_type = pic_type,
                                          .extra_data_len = 0,
                                          .extra_data = "",
                                          .callback_data_len = callback_data_len,
                                          .callback_data = callback_data};
  return table->check_picture(&picture);
}

int32_t go_kytsdk_init_uidc_interf() {
  // The profile itself comes to this callback, so it is dropped, and the game sees only the result
  // of the request.
  const KytSdkUidcInitInfo callbacks = {kyt_sdk_on_uidc_get_user_profile_go};
  return profiles.keep(kyt_sdk_get_uidc_interf(&callbacks));
}

// The two reserved values are numbered, since KYT_SDK_GO_PLAYER already declares a parameter named
// reserved.
int32_t go_get_user_profile(KYT_SDK_GO_PLAYER, uint64_t reserved1, uint16_t reserved2,
                            const void* callback_data, uint16_t callback_data_len) {
  const KytSdkUidcInterf* const table = profiles.get();
  if (!table) return kHostCallFailed;
  // Initialized by position: the length of the callback data comes before its pointer, in the
  // reverse order of the parameters.
  const UidcGetUserProfileReq request = {GO_PLAYER_ACCOUNT, callback_data_len, callback_data,
                                         reserved1, reserved2};
  return table->get_user_profile(&request);
}

// Takes no player, but the profile as text, and needs the same table as go_get_user_profile(). So
// go_kytsdk_init_uidc_interf() has to come first here too.
int32_t go_check_category_by_user_profile(uint32_t check_ret, uint32_t evil_type,
                                          const char* evil_desc, uint32_t scene_id,
                                          uint32_t profile_len, const char* profile,
                                          uint64_t for_module) {
  const KytSdkUidcInterf* const table = profiles.get();
  if (!table) return kHostCallFailed;
  const KytSdkUidcCategoryResult result = table->check_category(
      check_ret, evil_type, evil_desc, scene_id, profile_len, profile, for_module);
  // Only the category is handed on. It shares the return value with kHostCallFailed, so a caller
  // has to compare with that code before it reads the value as a category.
  return result.category;
}
