// The picture-check object of include/kyt_sdk/server_api.h.
#include <algorithm>
#include <atomic>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/feature_activation.h"
#include "derivuz/kyt_sdk/interface/features/checks/picture_check.h"
#include "derivuz/kyt_sdk/interface/server_api/game_records.h"
#include "derivuz/kyt_sdk/interface/text_check/from_game/game_text.h"

namespace kyt_sdk_impl {
namespace {

std::atomic<YufSdkPictureCheckCallback> game_callback{nullptr};

int32_t on_verdict(const KytSdkPictureCheckResult* verdict) {
  YufSdkUicPictureCheckResultInfo info = {};
  info.account = server_account_of(verdict->account);
  info.err_code = verdict->error_code;
  QOL_LIB::bounded_strcpy(info.err_msg, verdict->error_msg);
  info.label = verdict->label;
  QOL_LIB::bounded_strcpy(info.check_desc, verdict->check_desc);
  const size_t length =
      std::min<size_t>(verdict->callback_data_len, sizeof(info.callback_data) - 1);
  std::copy_n(static_cast<const char*>(verdict->callback_data), length, info.callback_data);
  info.callback_data_len = static_cast<uint32_t>(length);

  const int32_t result = game_callback.load()(&info);
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, KytSdkAccountAdapter::from_public(verdict->account),
                         "uic picture check fail, ret=%d", result);
  return kCallFailed;
}

int32_t set_recv_uic_picture_check_result_callback(YufSdkPictureCheckCallback callback) {
  if (!callback) return kBadRecord;
  keep_first(game_callback, callback);
  set_server_picture_callback(on_verdict);
  return 0;
}

int32_t check(const YufSdkUicPictureCheckInfo& given) {
  char role_name[sizeof(given.role_name)];
  // The name may be UTF-16, in which many bytes are 0. So strlen() wouldn't find its length.
  const uint32_t role_name_len = copy_game_field(given.role_name, role_name);
  TextsWithNul with_nul;
  const KytSdkPictureCheckInfo picture = {
      .account = account_of(given.account, given.channel_id, given.role_id),
      .scene_id = given.scene_id,
      .role_level = given.role_level,
      .role_name_len = static_cast<uint16_t>(role_name_len),
      .role_name = role_name,
      .head_pic_url = with_nul(given.head_pic_url),
      .pic_url = with_nul(given.pic_url),
      .pic_type = given.pic_type,
      .extra_data_len = static_cast<uint16_t>(text_in(given.extra_data).size()),
      .extra_data = given.extra_data,
      .callback_data_len = given.callback_data_len,
      .callback_data = given.callback_data};
  return kyt_sdk_check_picture(&picture);
}

int32_t uic_picture_check(const YufSdkUicPictureCheckInfo* picture) {
  if (!picture) return kBadRecord;
  return at_edge([&] { return check(*picture); });
}

}  // namespace
}  // namespace kyt_sdk_impl

const YufSdkServerPictureCheckObject* __yuf_sdk_server_get_uic_picture_check_object() {
  using namespace kyt_sdk_impl;
  static constexpr YufSdkServerPictureCheckObject object = {
      set_recv_uic_picture_check_result_callback, uic_picture_check};
  return table_after(yuf_sdk_picture_check_init, object, "uic picture check init fail, ret=");
}
