#include "include/kyt_sdk/pbc.h"

#include "derivuz/kyt_sdk/base/settings/closed_interface.h"
#include "derivuz/kyt_sdk/interface/features/feature.h"
#include "derivuz/kyt_sdk/plugins/by_module/pbc_plugin.h"
#include "include/kyt_sdk/module.h"

namespace kyt_sdk_impl {
namespace {

using kytsdk_so::PbcPluginMsg;

// Writes the ids by which the backend knows this game and its world into the game's own record,
// since the module gets that record.
AccountRecord repair_in_place(KytSdkAccount& given) {
  const AccountRecord account = KytSdkAccountAdapter::repaired(given);
  given = KytSdkAccountAdapter::to_public(account);
  return account;
}

int32_t hand_over(PbcPluginMsg message, const char* function = calling_function()) {
  const int32_t result = KytSdkFramework::tell<KytSdkPbcPlugin>(message);
  if (result == 0) return 0;
  SDK_LOG_AS_LIMITED(kLogError, function, "on_client_msg fail, ret: %d", result);
  return kPluginRefused;
}

int32_t kyt_sdk_pbc_trans_proto_data(KytSdkPbcProtoData* data) {
  return at_edge_or(kPluginRefused, [&]() -> int32_t {
    if (!data) return kInvalidCall;
    if (KytSdkFramework::if_the_interface_closed(kInterfacePbcData)) return 0;
    const AccountRecord account = repair_in_place(data->account);
    SDK_LOG_PLAYER(kLogInfo, account, "version: %d, len: %u", data->version, data->data_len);
    return hand_over({PbcPluginMsg::kProtoData, data});
  });
}

int32_t kyt_sdk_pbc_trans_planttext_log(KytSdkPbcPlaintextLog* log) {
  return at_edge_or(kPluginRefused, [&]() -> int32_t {
    if (!log) return kInvalidCall;
    if (KytSdkFramework::if_the_interface_closed(kInterfacePbcLog)) return 0;
    const AccountRecord account = repair_in_place(log->account);
    SDK_LOG_PLAYER(kLogInfo, account, "log type: %d, version: %d, len: %u", log->log_type,
                   log->version, log->data_len);
    return hand_over({PbcPluginMsg::kPlaintextLog, log});
  });
}

int32_t kyt_sdk_pbc_init() {
  static FeatureActivation activation;
  const int32_t result = activation.activate({{KytSdkPluginId::kPbc}});
  if (result == 0) SDK_LOG(kLogInfo, "init successful");
  return result;
}

}  // namespace
}  // namespace kyt_sdk_impl

const KytSdkPbcInterf* kyt_sdk_get_pbc_interf(const KytSdkPbcInitInfo*) {
  using namespace kyt_sdk_impl;
  static constexpr KytSdkPbcInterf table = {kyt_sdk_pbc_trans_proto_data,
                                            kyt_sdk_pbc_trans_planttext_log};
  return table_after(kyt_sdk_pbc_init, table, "pbc init fail, ret: ");
}

const KytSdkPbcInterf* kyt_sdk_get_la_fps_interf(const KytSdkPbcInitInfo* unused) {
  return kyt_sdk_get_pbc_interf(unused);
}
