// The export of include/kyt_sdk/user_profile.h.
#include "include/kyt_sdk/user_profile.h"

#include <atomic>

#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/plugins/queries/uidc_plugin.h"

namespace kyt_sdk_impl {
namespace {

// Written by the setup step in kyt_sdk_uidc_plugin_init and read for each record in
// uidc_plugin_callback. Being atomic, it can be set on one thread while another delivers.
std::atomic<int32_t (*)(const UidcUserProfileResult*)> uidc_callback{nullptr};

// The type behind `record` is an agreement with the plugin kUserProfile: it must be a
// UidcUserProfileResult, because the cast checks nothing.
int32_t uidc_plugin_callback(void* record) {
  return call_game(uidc_callback.load(), static_cast<const UidcUserProfileResult*>(record));
}

int32_t kyt_sdk_uidc_plugin_init(const KytSdkUidcInitInfo& callbacks) {
  static FeatureActivation activation("init plugin error, ret: ");
  // The first callback stays while the plugin is active. A later call with another one succeeds
  // but leaves `uidc_callback` as it was, which ACallbackMayAskAgain in the test relies on. Only
  // the function pointer is kept, not the caller's struct.
  const int32_t result = activation.activate({{KytSdkPluginId::kUserProfile, uidc_plugin_callback}},
                                             [&] { uidc_callback = callbacks.on_user_profile; });
  if (result == 0) SDK_LOG(kLogInfo, "init successful");
  return result;
}

int32_t kyt_sdk_uidc_get_user_profile(const UidcGetUserProfileReq* request) {
  return at_edge([&]() -> int32_t {
    if (!request) {
      SDK_LOG_LIMITED(kLogError, "get null args");
      return kInvalidCall;
    }
    // Converted before the length check so that both errors below can name the player.
    const AccountRecord account = KytSdkAccountAdapter::from_public(request->account);
    // The longest length itself is allowed: 1024 bytes pass and 1025 are refused.
    if (request->callback_data_len > CallbackData::kLongest) {
      SDK_LOG_PLAYER_LIMITED(kLogError, account, "callback data len: %u is too long, max: %u",
                             request->callback_data_len, CallbackData::kLongest);
      return kInvalidCall;
    }
    // The message is a variant, and the alternative it holds tells the plugin what is asked: a
    // profile here, a CategoryQuestion in kyt_sdk_uidc_check_category.
    UidcPluginMsg message = *request;
    // 0 means that the request was taken; the profile or a time-out text comes later through the
    // callback. A failure doesn't rule out a callback: a request that couldn't be sent still waits
    // and times out.
    const int32_t result = KytSdkFramework::ask<KytSdkUidcPlugin>(message);
    if (result != 0) {
      SDK_LOG_PLAYER_LIMITED(kLogError, account, "get user profile fail, ret=%d", result);
      return kCallFailed;
    }
    SDK_LOG_PLAYER(kLogInfo, account,
                   "uidc get user profile success, callback_data_=%p , callback_data_len=%d",
                   request->callback_data, request->callback_data_len);
    return 0;
  });
}

KytSdkUidcCategoryResult kyt_sdk_uidc_check_category(uint32_t check_ret, uint32_t evil_type,
                                                     const char* evil_desc, uint32_t scene_id,
                                                     uint32_t profile_len, const char* profile,
                                                     uint64_t for_module) {
  // The game's own verdict, cut to 8 bits, is the answer whenever nothing better is found: 0x102
  // gives the category 2. The counters below get the whole `check_ret`.
  const KytSdkUidcCategoryResult proposed = {0, static_cast<uint8_t>(check_ret)};
  return at_edge_or(proposed, [&]() -> KytSdkUidcCategoryResult {
    if (!profile || profile_len == 0) {
      SDK_LOG_LIMITED(kLogError, "get null user profile data");
      count(KytSdkStatId::kCategoriesWithoutProfile, check_ret);
      return proposed;
    }
    // `evil_desc` may be null. The profile needs no NUL, as `profile_len` says where it ends.
    UidcPluginMsg message = CategoryQuestion{
        {check_ret, evil_type, or_empty(evil_desc), 0, scene_id, profile_len, profile, for_module}};
    const int32_t result = KytSdkFramework::ask<KytSdkUidcPlugin>(message);
    // The plugin writes its answer into the message it was given, so the category is read from
    // there after the call.
    if (result == 0) return {0, std::get<CategoryQuestion>(message).category};
    SDK_LOG_LIMITED(kLogError, "check category fail, ret=%d", result);
    count(KytSdkStatId::kCategoriesFailed, check_ret);
    return proposed;
  });
}

}  // namespace
}  // namespace kyt_sdk_impl

// Returns null without a callback or if the activation fails. The table is static, so the pointer
// stays valid for the rest of the program.
const KytSdkUidcInterf* kyt_sdk_get_uidc_interf(const KytSdkUidcInitInfo* callbacks) {
  using namespace kyt_sdk_impl;
  static constexpr KytSdkUidcInterf table = {kyt_sdk_uidc_get_user_profile,
                                             kyt_sdk_uidc_check_category};
  return at_edge([&]() -> const KytSdkUidcInterf* {
    if (!callbacks || !callbacks->on_user_profile) {
      SDK_LOG_LIMITED(kLogError, "init uidc fail,invalid args");
      return nullptr;
    }
    const int32_t result = kyt_sdk_uidc_plugin_init(*callbacks);
    if (result == 0) return &table;
    SDK_LOG_LIMITED(kLogError, "init uidc plugin fail ,ret: %d", result);
    return nullptr;
  });
}
