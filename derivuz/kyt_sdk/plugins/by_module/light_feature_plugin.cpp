#include "derivuz/kyt_sdk/plugins/by_module/light_feature_plugin.h"

#include <algorithm>
#include <cstring>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "include/kyt_sdk/module.h"

namespace kyt_sdk_impl {
namespace {

using kytsdk_so::LightFeaturePluginMsg;

constexpr uint32_t kRequestBill = 1201;
constexpr uint32_t kResponseBill = 1202;

CommBillRecord& begin_bill(uint32_t log_type, const LightFeaturePluginMsg& request) {
  return KytSdkBillRecorder::record().set_log_type(log_type).set_account_record(
      KytSdkAccountAdapter::from_public(request.user_info->account));
}

void bill_request(const LightFeaturePluginMsg& request) {
  begin_bill(kRequestBill, request)
      .set_text("req light feature")
      .add_str(request.client_version)
      .add_int(request.msg_type)
      .flush();
}

void bill_response(const LightFeaturePluginMsg& request, uint32_t name_capacity,
                   KytSdkSoMgr::Answer answer) {
  const LightFeatureBuf& feature = *request.feature_buf;
  if (!feature.feature_name || !feature.feature_data) return;
  begin_bill(kResponseBill, request)
      .set_text("rsp light feature")
      .add_str(answer ? written_feature_name(feature, name_capacity) : "")
      .add_str("Non-NULL data")
      .add_int(feature.name_len)
      .add_int(feature.data_len)
      .add_int(feature.data_crc)
      .add_int(answer.has_value())
      .add_int(answer.value_or(0))
      .flush();
}

}  // namespace

KytSdkLightFeaturePlugin& KytSdkLightFeaturePlugin::instance() {
  static auto* const plugin = new KytSdkLightFeaturePlugin;
  return *plugin;
}

int32_t KytSdkLightFeaturePlugin::on_client_msg(void* message) {
  if (!check_inited()) return kNoLightFeature;
  const auto request = *static_cast<const LightFeaturePluginMsg*>(message);
  const uint32_t name_capacity = request.feature_buf->name_len;
  bill_request(request);
  const auto answer = pass_client_msg(message);
  bill_response(request, name_capacity, answer);
  if (!answer) SDK_LOG_LIMITED(kLogError, "fail to get feature data when so is on updateing");
  return answer.value_or(kNoLightFeature);
}

int32_t KytSdkLightFeaturePlugin::on_server_msg(const ServerMsgFrame& message) {
  if (!check_inited()) return kNoLightFeature;
  const auto answer = pass_server_msg(message);
  if (!answer) SDK_LOG_LIMITED(kLogError, "fail to proc server msg when so is on updateing");
  return answer.value_or(kNoLightFeature);
}

std::string_view written_feature_name(const LightFeatureBuf& feature, uint32_t capacity) {
  const char* const name = feature.feature_name;
  const uint32_t length = feature.name_len;
  return name ? std::string_view(name, strnlen(name, std::min(length, capacity))) : "";
}

}  // namespace kyt_sdk_impl
