// A game gives its callback with the getter of the table, or through the server API. The first is
// stored before the plugin is activated, so it is there for every verdict. The second comes later:
// a verdict that comes before it is lost, and logged. Verdicts come on the thread that drives proc.
#include "derivuz/kyt_sdk/interface/features/checks/picture_check.h"

#include <atomic>

#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/uic/picture/picture_check_plugin.h"

namespace kyt_sdk_impl {
namespace {

using PictureCallback = int32_t (*)(const KytSdkPictureCheckResult*);

std::atomic<PictureCallback> table_callback{nullptr};
std::atomic<PictureCallback> server_callback{nullptr};

int32_t picture_check_callback(void* record) {
  const auto& notice = *static_cast<const PictureNotice*>(record);
  PictureCallback tell_game = table_callback;
  if (!tell_game) tell_game = server_callback;
  if (!tell_game) {
    SDK_LOG_LIMITED(kLogError, "picture check callback is null, never init it?");
    return kCallFailed;
  }
  count(KytSdkStatId::kPictureCallbacks, notice.cause);
  return call_game(tell_game, &notice.verdict);
}

// The first call that succeeds decides where the verdicts go. Null stands for the server API's
// callback.
int32_t activate(PictureCallback callback, const char* function = calling_function()) {
  static FeatureActivation activation;
  return activation.activate(
      {{KytSdkPluginId::kPictureCheck, picture_check_callback}}, [&] { table_callback = callback; },
      function);
}

int32_t kyt_sdk_picture_check_init(const KytSdkPictureCheckInitInfo* callbacks) {
  const void* const address = callbacks;
  if (!callbacks || !callbacks->on_picture_check_result) {
    SDK_LOG_LIMITED(kLogError, "invalid args, init_data=%p", address);
    return kInvalidCall;
  }
  const int32_t result = activate(callbacks->on_picture_check_result);
  if (result == 0) SDK_LOG(kLogInfo, "init picture check plugin successful, init_data=%p", address);
  return result;
}

bool fits(const AccountRecord& account, const char* what, uint32_t length) {
  constexpr uint32_t kLongest = 1023;
  if (length <= kLongest) return true;
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "%s len: %u is too long, max: %u", what, length,
                         kLongest);
  return false;
}

}  // namespace

int32_t yuf_sdk_picture_check_init() {
  const int32_t result = activate(nullptr);
  if (result == 0) SDK_LOG(kLogInfo, "init picture check plugin successful");
  return result;
}

void set_server_picture_callback(PictureCallback callback) { server_callback = callback; }

int32_t kyt_sdk_check_picture(const KytSdkPictureCheckInfo* picture) {
  return at_edge([&]() -> int32_t {
    if (!picture) {
      SDK_LOG_LIMITED(kLogError, "picture check info is NULL");
      return kInvalidCall;
    }
    const AccountRecord account = KytSdkAccountAdapter::from_public(picture->account);
    if (!picture->pic_url) {
      SDK_LOG_PLAYER_LIMITED(kLogError, account, "picture url is NULL");
      return kInvalidCall;
    }
    if (!fits(account, "role name", picture->role_name_len) ||
        !fits(account, "extra data", picture->extra_data_len) ||
        !fits(account, "callback data", picture->callback_data_len)) {
      return kInvalidCall;
    }
    SDK_LOG_PLAYER(kLogInfo, account,
                   "recv scene_id: %d, role_level: %u, role_name_len: %hu, head_pic_url: %s, "
                   "pic_url: %s, pic_type: %u, extra_data_len: %u, callback_data_len: %u",
                   picture->scene_id, picture->role_level, picture->role_name_len,
                   or_empty(picture->head_pic_url), picture->pic_url, picture->pic_type,
                   picture->extra_data_len, picture->callback_data_len);
    const int32_t result = KytSdkFramework::ask<KytSdkUicPictureCheckPlugin>(*picture);
    if (result == 0) return 0;
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to proc picture check req, ret: %d", result);
    return kCallFailed;
  });
}

}  // namespace kyt_sdk_impl

const KytSdkPictureCheckInterf* kyt_sdk_get_picture_check_interf(
    const KytSdkPictureCheckInitInfo* callbacks) {
  using namespace kyt_sdk_impl;
  static constexpr KytSdkPictureCheckInterf table = {kyt_sdk_check_picture};
  return at_edge([&] { return kyt_sdk_picture_check_init(callbacks) == 0 ? &table : nullptr; });
}
