#include "derivuz/kyt_sdk/interface/features/by_module/light_feature.h"

#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/plugins/by_module/light_feature_plugin.h"
#include "include/kyt_sdk/module.h"

namespace kyt_sdk_impl {
namespace {

constexpr int32_t kWrongLength = -1;

constinit FeatureActivation activation;

int32_t ask_module(KytSdkLightFeatureUserInfo user, LightFeatureBuf* feature, size_t data_room) {
  user.client_version = or_empty(user.client_version);
  const AccountRecord account = KytSdkAccountAdapter::from_public(user.account);
  SDK_LOG_PLAYER(kLogInfo, account, "recv client version: %s", user.client_version);

  const uint32_t name_capacity = feature->name_len;
  kytsdk_so::LightFeaturePluginMsg message = {&user, user.client_version, user.user_ext_data,
                                              message.kGetFeature, feature};
  const int32_t result = KytSdkFramework::ask<KytSdkLightFeaturePlugin>(message);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "on_client_msg fail, ret: %d", result);
    return kPluginRefused;
  }
  // The module has written both lengths, and may have got them wrong.
  const std::string_view name = written_feature_name(*feature, name_capacity);
  feature->name_len = static_cast<uint32_t>(name.size());
  if (feature->data_len > data_room) {
    SDK_LOG_LIMITED(kLogError, "light feature data is too long: %u", feature->data_len);
    return kWrongLength;
  }
  SDK_LOG_PLAYER(kLogInfo, account, "[CheckPoint], feature name: %.*s, crc: %u, data len: %u",
                 TEXT_ARGUMENTS(name), feature->data_crc, feature->data_len);
  return 0;
}

}  // namespace

int32_t kyt_sdk_light_feature_init() {
  return at_edge([] {
    const int32_t result = activation.activate({{KytSdkPluginId::kLightFeature}});
    if (result == 0) SDK_LOG(kLogInfo, "[CheckPoint], init light_feature successful");
    return result;
  });
}

int32_t kyt_sdk_get_user_light_feature(const KytSdkLightFeatureUserInfo* user,
                                       LightFeatureBuf* feature) {
  return kyt_sdk_get_user_light_feature(user, feature, feature ? feature->data_len : 0);
}

int32_t kyt_sdk_get_user_light_feature(const KytSdkLightFeatureUserInfo* user,
                                       LightFeatureBuf* feature, size_t data_room) {
  return at_edge_or(kPluginRefused, [&]() -> int32_t {
    if (!activation.is_done()) {
      SDK_LOG_LIMITED(kLogError, "never init (or fail to init） light_feature interface?");
      return kPluginRefused;
    }
    if (!user || !feature) {
      SDK_LOG_LIMITED(kLogError, "invalid args, user_info=%p, feature_buf=%p",
                      static_cast<const void*>(user), static_cast<void*>(feature));
      return kInvalidCall;
    }
    if (KytSdkFramework::if_the_interface_closed(kInterfaceLightFeature)) {
      feature->name_len = feature->data_len = feature->data_crc = 0;
      return 0;
    }
    return ask_module(*user, feature, data_room);
  });
}

}  // namespace kyt_sdk_impl

const KytSdkLightFeatureInterf* kyt_sdk_get_light_feature_interf() {
  using namespace kyt_sdk_impl;
  static constexpr KytSdkLightFeatureInterf table = {kyt_sdk_get_user_light_feature};
  return table_after(kyt_sdk_light_feature_init, table, "light_feature init fail, ret: ");
}
