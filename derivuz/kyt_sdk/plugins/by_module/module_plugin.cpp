#include "derivuz/kyt_sdk/plugins/by_module/module_plugin.h"

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {

int32_t ModulePlugin::init(void* argument) {
  const auto answer = KytSdkSoMgr::proc_init(module_, argument);
  if (answer) SDK_LOG(kLogInfo, "so init() result: %d", *answer);
  const int32_t result = answer.value_or(0);
  if (result == 0) set_inited();
  return result;
}

int32_t ModulePlugin::finish() {
  set_finished();
  const auto answer = KytSdkSoMgr::proc_finish(module_);
  if (!answer) {
    SDK_LOG(kLogInfo, "succ finish plugin");
    return 0;
  }
  SDK_LOG(kLogInfo, "so fini() result: %d", *answer);
  return *answer;
}

bool ModulePlugin::check_inited() const {
  if (is_inited()) return true;
  SDK_LOG_LIMITED(kLogError, "need init first");
  return false;
}

KytSdkSoMgr::Answer ModulePlugin::pass_client_msg(void* message) const {
  const auto answer = KytSdkSoMgr::proc_client_msg(module_, message);
  if (answer) SDK_LOG(kLogInfo, "so on_cliet_msg() result: %d", *answer);
  return answer;
}

KytSdkSoMgr::Answer ModulePlugin::pass_server_msg(const ServerMsgFrame& message) const {
  const auto answer = KytSdkSoMgr::proc_server_msg(module_, message);
  if (answer) SDK_LOG(kLogInfo, "so on_server_msg() result: %d", *answer);
  return answer;
}

}  // namespace kyt_sdk_impl
