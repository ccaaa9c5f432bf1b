#include "derivuz/kyt_sdk/uic/backend/judged_text.h"

#include <cstring>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/request/text_conversion.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint32_t kBackendLevel = 10;  // of a text in which the backend found something
constexpr size_t kLongestSent = sizeof(UicTextItem::text_) - 1;

}  // namespace

JudgedText::JudgedText(const UicEngineMgr& engine, const UicUserInputInfo& input)
    : engine_(engine),
      input_(input),
      encoding_(game_encoding()),
      text_(input.msg_),
      seen_(unit_size(encoding_) * UserText::fitting_length(encoding_, text_.bytes, kLongestSent)),
      info_(input.result_info()) {
  info_.msg = text_.bytes;
  info_.dirty_level = kBackendLevel;
}

bool JudgedText::found_clean() {
  info_.dirty_level = 0;
  const bool all_judged = seen_ >= input_.msg_.size() || check_rest(seen_) == 0;

  // What the backend let pass may still hold words of the game's own vocabulary.
  if (KytSdkFramework::if_need_check_local_sense_word() && engine_.is_main_engine_ready()) {
    const uint32_t configured_level = KytSdkFramework::get_uic_check_door_level();
    check_locally(configured_level != 0 ? configured_level : input_.door_level_, 0);
  }
  return all_judged;
}

void JudgedText::found_dirty(const UicTextResult& found) {
  const size_t unit = unit_size(encoding_);
  const std::span<char, TextInWork::kRoom> room(text_.bytes, TextInWork::kRoom);
  info_.msg_result_flag = found.punish_type_ == 1 ? KYT_SDK_UIC_EVIL : KYT_SDK_UIC_DIRTY;
  // Ends the text behind what the backend got. So only this part is replaced, or masked if the
  // backend's text can't be converted. The rest is added below.
  if (seen_ < input_.msg_.size()) memset(text_.bytes + seen_, 0, unit);
  const size_t length = replace_game_text(encoding_, found.result_text_, room);
  info_.msg_len = static_cast<uint32_t>(length + 1);
  if (seen_ >= input_.msg_.size()) return;

  const size_t size = length * unit;
  const TextInWork rest(input_.msg_.substr(seen_));
  const size_t rest_size =
      unit * UserText::fitting_length(encoding_, rest.bytes, (room.size() - size) / unit - 1);
  memcpy(text_.bytes + size, rest.bytes, rest_size);
  memset(text_.bytes + size + rest_size, 0, kNulsAtAnyEnd);
  check_rest(size);
  info_.dirty_level = kBackendLevel;
}

int32_t JudgedText::check_rest(size_t from) {
  // An engine without words masks all that it gets, so then it gets only the rest.
  return check_locally(input_.door_level_, engine_.get_engine_word_num() > 0 ? 0 : from);
}

// Checks the text from byte `from` on, and adds what the engine finds to what was found before.
int32_t JudgedText::check_locally(uint32_t door_level, size_t from) {
  const UicVerdict found = engine_.uic_check({.door_level = static_cast<int32_t>(door_level),
                                              .if_replace = true,
                                              .local_language = input_.language_},
                                             text_.bytes + from);
  if (found.code != 0) {
    SDK_LOG_LIMITED(kLogError,
                    "return normal, dirty check err, ret|%d, door_level|%u, dirty_level|%u, "
                    "if_replace_|%u, message|%s",
                    found.code, door_level, found.level, 1, text_for_log(input_.msg_.c_str()));
  }
  if (found.result != 0) {
    if (info_.msg_result_flag != KYT_SDK_UIC_EVIL) info_.msg_result_flag = found.result;
    info_.dirty_level = found.level;
  }
  info_.msg_len = static_cast<uint32_t>(from / unit_size(encoding_) + found.length);
  return found.code;
}

}  // namespace kyt_sdk_impl
