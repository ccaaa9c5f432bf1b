// The native methods that have a chat line, a name, a picture or a text checked.
#include <algorithm>
#include <cinttypes>

#include "derivuz/kyt_sdk/interface/java/sdk/family.h"
#include "derivuz/kyt_sdk/interface/text_check/from_game/game_text.h"
#include "include/kyt_sdk/picture_check.h"
#include "include/kyt_sdk/text_check_versions.h"

namespace kyt_sdk_impl::java {
namespace {

using KytSdkAccountAdapter::from_public;

// Converts a length for a member of a record. Most such members have 16 bits, so a cast alone would
// turn 65,537 into 1. As 65,535, the length is still too long for the function that takes the
// record.
uint16_t short_length(size_t length) {
  return static_cast<uint16_t>(std::min<size_t>(length, UINT16_MAX));
}

// The classes of older games don't have this field.
Copy read_extra_data(FieldReader& fields, const KytSdkAccount& player, TextEncoding encoding) {
  // Probing first keeps a missing field from failing the reader, and with it the whole request.
  // The caller then gets an empty Copy.
  if (fields.has("extra_data", kStringSignature)) return fields.text("extra_data", encoding);
  SDK_LOG_PLAYER(kLogDebug, from_public(player), "recv empty extra_data");
  return {};
}

// Numbers go straight into the record, while texts and bytes are first read into Copy objects. The
// record only points into these, so they must stay alive until the table's function has returned.
int32_t judge_chat(const SdkCall& call, const KytSdkUicInterf& table, FieldReader& fields) {
  const auto player = call.player_in(fields, "input_chat");
  if (!player) return kHostCallFailed;
  KytSdkUicChatUserInputInfo chat = {};
  chat.account = *player;
  chat.msg_category = fields.number("msg_category");
  chat.channel_id = fields.number("channel_id");
  chat.client_ip = fields.number("client_ip");
  chat.role_id = fields.long_number("role_id");
  chat.role_level = fields.number("role_level");
  const Copy role_name = fields.text("role_name", game_encoding());
  const Copy msg = fields.text("msg", game_encoding());
  // A null message gives kInvalidCall, but a failed read falls through to the check below and
  // gives kHostCallFailed. An empty string isn't null, so it is passed on to the table.
  if (fields.ok() && msg.is_null) return refuse_empty(*player, "msg");
  chat.door_level = fields.number("door_level");
  const Copy callback_data = fields.bytes("callback_data");
  const Copy game_data = fields.bytes("game_data");
  // One check covers all the reads since the player. Nothing reaches the table if one of them
  // failed.
  if (!fields.ok()) return kHostCallFailed;

  SDK_LOG_PLAYER(kLogDebug, from_public(*player),
                 "recv msg_category: %d, channel_id: %d, client_ip: %d, role_id: %" PRId64
                 ", role_level: %d, role_name: %s, msg: %s, door_level: %d, callback data_len: %zu",
                 chat.msg_category, chat.channel_id, chat.client_ip, chat.role_id, chat.role_level,
                 role_name.c_str(), msg.c_str(), chat.door_level, callback_data.length);
  // The log above has the real length of the callback data. From here on, lengths are capped: a
  // message of 70,000 bytes is passed as 65,535, where a plain cast would give 4,464.
  chat.role_name = role_name.c_str();
  chat.role_name_len = short_length(role_name.length);
  chat.msg = msg.c_str();
  chat.msg_len = short_length(msg.length);
  chat.callback_data = callback_data.c_str();
  chat.callback_data_len = short_length(callback_data.length);
  chat.game_data = game_data.c_str();
  chat.game_data_len = short_length(game_data.length);
  return table.check_input(&chat);
}

// A name comes without an account. So only the object itself is checked here, and the log lines
// carry the name of the export instead of a player.
int32_t judge_name(const SdkCall& call, const KytSdkUicInterf& table, FieldReader& fields) {
  if (!call.is_given(fields, "input_name")) return kHostCallFailed;
  // Fetched once, so that the name is written back in the encoding in which it was read.
  const TextEncoding encoding = game_encoding();
  const Copy msg = fields.text("msg", encoding);
  if (!fields.ok()) return kHostCallFailed;
  // The same result as refuse_empty(), which can't be used here because it needs a player for its
  // log line.
  if (msg.is_null) return kInvalidCall;
  SDK_LOG_AS(kLogDebug, call.name, "recv raw msg: %s, len: %zu", msg.c_str(), msg.length);

  // The table gets a writable copy, in which it can mask the name. `msg` keeps the original for
  // the comparison below.
  std::string masked = msg.bytes;
  KytSdkUicNameUserInputInfo name = {};
  name.msg = masked.data();
  name.msg_len = short_length(msg.length);
  name.door_level = fields.number("door_level");
  name.if_replace = fields.number("if_replace");
  name.dirty_level = fields.number("dirty_level");
  if (!fields.ok()) return kCallFailed;  // a missing text gives kHostCallFailed, above
  SDK_LOG_AS(kLogDebug, call.name, "recv door_level: %d, if_place: %d, dirty_level: %d",
             name.door_level, name.if_replace, name.dirty_level);
  // On a failure the Java object stays as the game filled it, since the writer is made only after
  // this line.
  if (const int32_t result = table.judge_input_name(&name); result != 0) return result;

  // The name goes back to Java only if it was masked. Otherwise the game would get '?' in place of
  // each character that `encoding` doesn't have.
  FieldWriter answer(call.env, fields.get());
  // Passed as a C string, so the text for Java ends at the first zero byte, even if `masked` is
  // longer. Example: if "abc" has become "***", "***" is written; if it is still "abc", the field
  // isn't touched.
  if (masked != msg.bytes) answer.text("msg", masked.c_str(), encoding);
  // These are written even if the name wasn't masked, so the game finds the verdict in
  // msg_result_flag in both cases.
  answer.number("msg_result_flag", name.msg_result_flag)
      .number("door_level", name.door_level)
      .number("dirty_level", name.dirty_level);
  // The check itself has succeeded by now. This failure means that the game can't rely on the
  // fields of its object.
  return answer.ok() ? 0 : kCallFailed;
}

// Works like judge_chat, with a picture's address in place of the message. Only role_name is read
// in the game's encoding; the two URLs use the reader's default.
int32_t judge_picture(const SdkCall& call, const KytSdkPictureCheckInterf& table,
                      FieldReader& fields) {
  const auto player = call.player_in(fields, "input_pic");
  if (!player) return kHostCallFailed;
  KytSdkPictureCheckInfo picture = {};
  picture.account = *player;
  picture.scene_id = fields.number("scene_id");
  picture.role_level = fields.number("role_level");
  picture.pic_type = fields.number("pic_type");
  const Copy role_name = fields.text("role_name", game_encoding());
  const Copy head_pic_url = fields.text("head_pic_url");
  const Copy pic_url = fields.text("pic_url");
  // Only pic_url is required. A null head_pic_url is not refused here.
  if (fields.ok() && pic_url.is_null) return refuse_empty(*player, "pic_url");
  // Read as UTF-8 whatever the game's encoding is. judge_text reads the field of the same name in
  // the game's encoding.
  const Copy extra_data = read_extra_data(fields, *player, TextEncoding::kUtf8);
  const Copy callback_data = fields.bytes("callback_data");
  if (!fields.ok()) return kHostCallFailed;

  SDK_LOG_PLAYER(kLogDebug, from_public(*player),
                 "recv scene_id: %d, role_level: %d, pic_type: %d, role_name: %s, "
                 "head_pic_url: %s, pic_url: %s, callback data_len: %zu, extra_data:%s",
                 picture.scene_id, picture.role_level, picture.pic_type, role_name.c_str(),
                 head_pic_url.c_str(), pic_url.c_str(), callback_data.length, extra_data.c_str());
  picture.role_name = role_name.c_str();
  picture.role_name_len = short_length(role_name.length);
  // The URLs are passed without a length, unlike the other texts of this record.
  picture.head_pic_url = head_pic_url.c_str();
  picture.pic_url = pic_url.c_str();
  picture.extra_data = extra_data.c_str();
  picture.extra_data_len = short_length(extra_data.length);
  picture.callback_data = callback_data.c_str();
  picture.callback_data_len = short_length(callback_data.length);
  return table.check_picture(&picture);
}

// Works like judge_chat for a text that belongs to a scene. Here, head_pic_url and extra_data may
// both be absent from the Java class.
int32_t judge_text(const SdkCall& call, const KytSdkUicTextInterf& table, FieldReader& fields) {
  const auto player = call.player_in(fields, "input_text");
  if (!player) return kHostCallFailed;
  KytSdkUicTextUserInputInfo input = {};
  input.account = *player;
  input.scene_id = fields.number("scene_id");
  input.role_level = fields.number("role_level");
  const Copy role_name = fields.text("role_name", game_encoding());
  Copy head_pic_url;
  // Probed for the same reason as in read_extra_data(), but its absence is logged as an error. The
  // request still goes on, with an empty URL.
  if (fields.has("head_pic_url", kStringSignature)) {
    head_pic_url = fields.text("head_pic_url");
  } else if (fields.ok()) {
    // Reached only if the reader is still ok(), so that an earlier failure isn't logged as a
    // missing URL. The check after the reads refuses such a request.
    SDK_LOG_PLAYER_LIMITED(kLogError, from_public(*player), "recv empty head_pic_url");
  }
  const Copy text = fields.text("text", game_encoding());
  if (fields.ok() && text.is_null) return refuse_empty(*player, "text");
  const Copy extra_data = read_extra_data(fields, *player, game_encoding());
  const Copy callback_data = fields.bytes("callback_data");
  if (!fields.ok()) return kHostCallFailed;

  SDK_LOG_PLAYER(kLogDebug, from_public(*player),
                 "recv scene_id: %d, role_level: %d, role_name: %s, head_pic_url: %s, text: %s, "
                 "callback data_len: %zu, extra_data:%s",
                 input.scene_id, input.role_level, role_name.c_str(), head_pic_url.c_str(),
                 text.c_str(), callback_data.length, extra_data.c_str());
  // Only callback_data gets a length here, since it is bytes and may contain zeros. The others are
  // passed as C strings.
  input.role_name = role_name.c_str();
  input.head_pic_url = head_pic_url.c_str();
  input.text = text.c_str();
  input.extra_data = extra_data.c_str();
  input.callback_data = callback_data.c_str();
  input.callback_data_len = short_length(callback_data.length);
  return table.check_input_text(&input);
}

// The common frame of the four checks: `kept_table` is the member of Family that holds the table,
// and `judge` reads the input and calls that table. Without a table, the input isn't read.
template <auto kept_table, auto judge>
int32_t check(const SdkCall& call, jobject input) {
  const auto* const table = (call.family.*kept_table).get(call.name);
  if (!table) return kHostCallFailed;
  FieldReader fields(call.env, input);
  return judge(call, *table, fields);
}

}  // namespace

// The parentheses around check<...> are needed. Without them, the preprocessor would split the
// macro's argument at the comma between the template arguments.
SDK_NATIVE(UicJudgeUserInputChat, (check<&Family::chat, judge_chat>), input)
SDK_NATIVE(UicJudgeUserInputName, (check<&Family::chat, judge_name>), input)
SDK_NATIVE(UicJudgeUserInputPicture, (check<&Family::pictures, judge_picture>), input)
SDK_NATIVE(UicJudgeUserInputText, (check<&Family::texts, judge_text>), input)

}  // namespace kyt_sdk_impl::java
