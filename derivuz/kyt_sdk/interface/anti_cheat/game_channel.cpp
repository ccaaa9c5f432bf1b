#include "derivuz/kyt_sdk/interface/anti_cheat/game_channel.h"

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/feature_activation.h"

namespace kyt_sdk_impl {
namespace {

std::atomic<SendToGame> send_to_game{nullptr};

int32_t on_channel_data(void* data) {
  return send_anti_data_to_client(static_cast<ClientData*>(data));
}

}  // namespace

int32_t kyt_sdk_gs_channel_init(SendToGame send_data_to_client, bool at_once) {
  if (!send_data_to_client) {
    SDK_LOG_LIMITED(kLogError, "invalid param, no callback");
    return kInvalidCall;
  }
  static FeatureActivation activation;
  const int32_t result = activation.activate(
      {{KytSdkPluginId::kChannel, on_channel_data}, {KytSdkPluginId::kProtoProc}}, [&] {
        send_to_game = send_data_to_client;
        KytSdkCommSvc::set_client_callback(send_anti_data_to_client, at_once);
      });
  if (result == 0) SDK_LOG(kLogInfo, "init gs channel successful");
  return result;
}

int32_t send_anti_data_to_client(ClientData* data) {
  if (!data) return kInvalidCall;
  const AccountRecord account = data->account_;
  const uint32_t business_type = data->business_type_;
  const uint16_t length = data->length_;
  SDK_LOG_PLAYER(kLogDebug, account, "recv downstream data, len: %hu, busi type: %d", length,
                 business_type);

  const SendToGame send = send_to_game;
  if (!send) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "send_data_to_client_ is NULL, never init gs channel?");
    count(KytSdkStatId::kSendToClientFailed);
    return kCallFailed;
  }
  const KytSdkAntiSendDataInfo packet = {
      .account = KytSdkAccountAdapter::to_public(account),
      .anti_data_len = length,
      .anti_data = static_cast<const uint8_t*>(data->data_),
      .user_ext_data = nullptr,
  };
  const int32_t result = call_game(send, &packet);
  if (result == 0) return 0;
  count(KytSdkStatId::kSendToClientFailed);
  SDK_LOG_PLAYER_LIMITED(
      kLogError, account,
      "send data to client fail with gamesvr callback, busi type: %d, buf size: %hu, ret: %d",
      business_type, length, result);
  return kCallFailed;
}

}  // namespace kyt_sdk_impl
