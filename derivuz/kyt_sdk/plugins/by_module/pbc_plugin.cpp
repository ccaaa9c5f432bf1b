#include "derivuz/kyt_sdk/plugins/by_module/pbc_plugin.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"

namespace kyt_sdk_impl {

KytSdkPbcPlugin& KytSdkPbcPlugin::instance() {
  static auto* const plugin = new KytSdkPbcPlugin;
  return *plugin;
}

int32_t KytSdkPbcPlugin::on_client_msg(void* message) {
  if (!check_inited()) return kPbcNotInited;
  if (const auto answer = pass_client_msg(message)) return *answer;
  count(KytSdkStatId::kPbcDataDropped);
  SDK_LOG_LIMITED(kLogError, "drop some data when so is on updateing");
  return 0;
}

int32_t KytSdkPbcPlugin::on_server_msg(const ServerMsgFrame& message) {
  if (!check_inited()) return kPbcNotInited;
  pass_server_msg(message);
  return 0;
}

}  // namespace kyt_sdk_impl
