// The object of include/kyt_sdk/server_api.h that checks several texts at once. The verdicts reach
// the game's callback through text_check/to_game/routes.cpp.
#include <iterator>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/server_api/game_records.h"
#include "derivuz/kyt_sdk/interface/text_check/getter.h"
#include "derivuz/kyt_sdk/interface/text_check/text_check.h"

namespace kyt_sdk_impl {
namespace {

// Keeps the first callback that the game sets. A later one leaves it in place, but the call
// returns 0 all the same, so the game can't tell from the result.
int32_t set_recv_batch_multi_text_result_callback(YufSdkBatchMultiTextCallback callback) {
  if (!callback) return kBadRecord;
  if (keep_first(game_callback::batch_multi_text.function, callback))
    SDK_LOG(kLogDebug, "set yuf_sdk_batch_multi_text_callback, %p",
            reinterpret_cast<void*>(callback));
  return 0;
}

int32_t judge(const YufSdkBatchMultiTextInputInfo& batch) {
  const KytSdkAccount account = account_of(batch.account, batch.channel_id, batch.role_id);
  const uint32_t count = batch.multi_text_cnt;
  // The count comes from the game and bounds the loop below, which indexes the arrays of both
  // records. So it must be checked before the first item is read: 1 to 10 pass, 0 and 11 are
  // refused.
  if (count == 0 || count > std::size(batch.multi_text_array)) {
    SDK_LOG_PLAYER_LIMITED(kLogError, KytSdkAccountAdapter::from_public(account),
                           " multi_text_cnt=%d invalid", count);
    return kTextRefused;
  }
  // A text of the game may fill its array to the last byte, with no NUL. `texts` holds what
  // with_nul returns for such arrays, so with_nul must live until the check below has returned.
  TextsWithNul with_nul;
  KytSdkUicMultiTextUserInputInfo texts = {.account = account,
                                           .role_level = batch.role_level,
                                           .role_name = with_nul(batch.role_name),
                                           .head_pic_url = with_nul(batch.head_pic_url),
                                           .multi_text_cnt = count,
                                           .multi_text_array = {},
                                           .callback_data = batch.callback_data,
                                           .callback_data_len = batch.callback_data_len};
  for (uint32_t i = 0; i < count; ++i) {
    const YufSdkBatchMultiTextItem& item = batch.multi_text_array[i];
    texts.multi_text_array[i] = {item.scene_id,        with_nul(item.text),
                                 with_nul(item.title), with_nul(item.introduction),
                                 item.language,        with_nul(item.extra_data)};
  }
  return kyt_sdk_uic_check_input_multi_text(&texts);
}

int32_t judge_batch_multi_text(const YufSdkBatchMultiTextInputInfo* batch) {
  if (!batch) return kBadRecord;
  return at_edge([&] { return judge(*batch); });
}

}  // namespace
}  // namespace kyt_sdk_impl

const YufSdkServerBatchMultiTextObject* __yuf_sdk_server_get_uic_batch_multi_text_object() {
  using namespace kyt_sdk_impl;
  // Static, because the game keeps using the object after this call. While the library isn't
  // running, the game gets null instead.
  static constexpr YufSdkServerBatchMultiTextObject object = {
      set_recv_batch_multi_text_result_callback, judge_batch_multi_text};
  return get_uic_interf(object, derivuz_uic_common_callback);
}
