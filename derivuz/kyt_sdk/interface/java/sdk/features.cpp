// The native methods for light features and the event log.
#include "derivuz/kyt_sdk/interface/features/by_module/light_feature.h"
#include "derivuz/kyt_sdk/interface/features/reports/event_log.h"
#include "derivuz/kyt_sdk/interface/java/sdk/family.h"

namespace kyt_sdk_impl::java {
namespace {

// Java gets kHostCallFailed for any failure. The library's own result is only in the log.
int32_t init_light_feature(const SdkCall& call) {
  const int32_t result = kyt_sdk_light_feature_init();
  if (result == 0) return 0;
  SDK_LOG_AS(kLogError, call.name, "fail to init light_feature interface, ret: %d", result);
  return kHostCallFailed;
}

int32_t get_light_feature(const SdkCall& call, jobject user_object, jobject feature_object) {
  // The sizes that light_feature.h recommends.
  constexpr uint32_t kNameRoom = 66;
  constexpr uint32_t kDataRoom = 30720;

  FieldReader fields(call.env, user_object);
  FieldWriter answer(call.env, feature_object);
  // In the log, this request has the same name as a login.
  const auto player = call.player_in(fields, "add_user");
  // Both objects are checked before the library is asked, so a call without a place for the answer
  // fails early.
  if (!player || !call.is_given(answer, "feature_data")) return kHostCallFailed;
  const Copy client_version = fields.text("client_version");
  if (!fields.ok()) return kHostCallFailed;

  const KytSdkLightFeatureUserInfo user = {*player, client_version.c_str(), nullptr};
  // The array has 67 bytes, but the library is told of 66. The last byte stays zero, so the name
  // is terminated even if the library fills all the room it was given.
  char name[kNameRoom + 1] = {};
  // Allocated for each call, so calls on several threads don't share a buffer.
  const auto data = std::make_unique<uint8_t[]>(kDataRoom);
  LightFeatureBuf feature = {{}, name, kNameRoom, data.get(), kDataRoom, 0};
  // On a failure, the library's result goes to Java unchanged and feature_object isn't written.
  if (const int32_t result = kyt_sdk_get_user_light_feature(&user, &feature)) return result;
  // Only the data_len bytes that the library reports are copied to Java, not the whole buffer.
  answer.text("feature_name", name)
      .bytes("feature_data", data.get(), feature.data_len)
      .long_number("feature_data_crc", feature.data_crc);
  return answer.ok() ? 0 : kCallFailed;
}

int32_t init_event_log(const SdkCall& call) {
  if (kyt_sdk_wlax_init() == 0) return 0;
  SDK_LOG_AS(kLogError, call.name, "fail to init wlax interface");
  return kHostCallFailed;
}

int32_t send_event(const SdkCall& call, jobject event_object) {
  FieldReader fields(call.env, event_object);
  const auto player = call.player_in(fields, "wlax_info");
  if (!player) return kHostCallFailed;
  const Copy name = fields.text("log_name");
  // A null name or line gives kInvalidCall, while a field that can't be read gives kHostCallFailed
  // further down. An empty string passes both checks.
  if (fields.ok() && name.is_null) return refuse_empty(*player, "log name");
  const Copy line = fields.text("log_buf");
  if (fields.ok() && line.is_null) return refuse_empty(*player, "log buf");
  // Unlike the two texts, this isn't checked for null here. Its bytes and length go to
  // fill_extension(), which decides.
  const Copy more = fields.bytes("user_ext_data");
  if (!fields.ok()) return kHostCallFailed;

  KytSdkUserExtData extension;
  if (!fill_extension(more.c_str(), more.length, &extension)) return kInvalidCall;
  // The event only points to the texts and to `extension`, so these must live until the send
  // returns.
  const WlaxEventInfo event = {*player, name.c_str(), line.c_str(), &extension};
  return kyt_sdk_send_wlax(&event);
}

}  // namespace

// The two init methods take no Java object, so nothing follows the function's name.
SDK_NATIVE(LightFeatureInterfInit, init_light_feature)
SDK_NATIVE(GetLightFeature, get_light_feature, user, feature)
SDK_NATIVE(WlaxInterfInit, init_event_log)
SDK_NATIVE(SendWlax, send_event, event)

}  // namespace kyt_sdk_impl::java
