#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"

#include <atomic>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"

namespace kyt_sdk_impl::KytSdkCommSvc {
namespace {

constexpr int32_t kNoCallback = 3;

std::atomic<int32_t (*)(ClientData*)> call_game{nullptr};

}  // namespace

void set_client_callback(int32_t (*send_anti_data_to_client)(ClientData* data)) {
  call_game = send_anti_data_to_client;
}

int32_t send_data_to_client(uint32_t business_type, const AccountRecord& account, const void* data,
                            uint16_t length) {
  constexpr auto kPlugin = KytSdkPluginId::kChannel;
  IKytSdkPlugin* const plugin =
      KytSdkPluginMgr::instance().get_active_plugin(static_cast<int32_t>(kPlugin));
  if (!plugin) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to get active plugin %d",
                           static_cast<int>(kPlugin));
    return kNoChannelPlugin;
  }
  SendToClientMsg message = {.data_ = {business_type, account, data, length}};
  const int32_t result = plugin->on_client_msg(&message);
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "plugin %d on_client_msg failed, ret: %d",
                         static_cast<int>(kPlugin), result);
  return kChannelPluginFailed;
}

int32_t send_data_to_client_directly(uint32_t business_type, const AccountRecord& account,
                                     const void* data, uint16_t length) {
  ClientData message = {business_type, account, data, length};
  const auto call = call_game.load();
  const int32_t result = call ? call(&message) : kNoCallback;
  if (result != 0)
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to send data to client, ret: %d", result);
  return result;
}

}  // namespace kyt_sdk_impl::KytSdkCommSvc
