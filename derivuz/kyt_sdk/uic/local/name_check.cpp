#include "derivuz/kyt_sdk/uic/local/name_check.h"

#include <algorithm>
#include <cstring>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/uic/bill/text_bill.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/local/ip_isolate.h"
#include "derivuz/kyt_sdk/uic/request/game_encoding.h"

namespace kyt_sdk_impl {

int32_t handle_user_name_info(const UicEngineMgr& engine, KytSdkUicNameCheckInfo* name) {
  if (!name->msg_) {
    SDK_LOG_BARE_LIMITED(kLogError, "KytSdkUicPlugin::handle_user_name_input invalid args");
    return -1;
  }
  name->msg_result_flag_ = 0;
  name->dirty_level_ = 0;
  const QOL_Time_Value start = QOL_OS::gettimeofday();
  if (name->msg_len_ == 0) {
    uic_bill_name_check(*name, 0, "", "", start);
    return 0;
  }

  // The game's text may have no NUL, so a copy with one is checked. The text may also end earlier
  // than the length says: some games count the bytes of a text in UTF-16.
  char text[2048] = {};
  const TextEncoding encoding = game_encoding();
  const size_t unit = unit_size(encoding);
  const size_t most = std::min<size_t>(name->msg_len_, (sizeof(text) - 2) / unit);
  const size_t size = UserText::length(encoding, name->msg_, most) * unit;
  memcpy(text, name->msg_, size);
  const std::string checked = copy_for_bill(text);
  const UicVerdict found = engine.uic_check({.door_level = static_cast<int32_t>(name->door_level_),
                                             .if_replace = name->if_replace_ != 0,
                                             .word_types = get_isolation_word_types()},
                                            text);
  // The engine masks the whole of a name that it can't judge. But a game may let such a name pass,
  // so the game's own text isn't changed then. A masked text always fits, since it is never longer
  // than before.
  if (name->if_replace_ && found.code == 0) memcpy(name->msg_, text, size);
  name->msg_result_flag_ = found.result;
  name->dirty_level_ = found.level;
  name->msg_len_ = static_cast<uint32_t>(found.length);
  uic_bill_name_check(*name, found.code, checked, copy_for_bill(text), start);
  if (found.code != 0) {
    SDK_LOG_BARE_LIMITED(kLogError,
                         "in KytSdkUicPlugin::handle_user_name_input, uic_dirty_check failed");
  }
  return found.code;
}

}  // namespace kyt_sdk_impl
