// KytSdkProtoProcPlugin carries the anti-cheat traffic between players' protection modules and
// the backend: up in client_packet.h, down in client_data.h.
//
//   AntiDataMsg message = {.account = &account, .data = packet, .data_len = length};
//   KytSdkProtoProcPlugin::instance().on_client_msg(&message);
#pragma once

#include <cstdint>
#include <memory>

#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/to_client/client_data.h"

namespace kyt_sdk_impl {

// A packet from a client. Nothing of it is kept.
struct AntiDataMsg {
  static constexpr uint32_t kAntiData = 1;

  uint32_t msg_id = kAntiData;
  const AccountRecord* account;
  const uint8_t* data;
  uint32_t data_len;
  std::shared_ptr<const Config> settings = config();  // in force when it came
};

class KytSdkProtoProcPlugin final
    : public FeaturePlugin<KytSdkProtoProcPlugin, KytSdkPluginId::kProtoProc, const AntiDataMsg> {
 public:
  // Both read the key file.
  int32_t init(void* argument) override;
  int32_t update_conf() override;

 private:
  friend FeaturePlugin;
  KytSdkProtoProcPlugin();

  // 0 when the packet was sent or is for nobody, 1 without an account or data, 3 when it failed.
  int32_t from_game(const AntiDataMsg& packet) override;
  int32_t from_backend(const Comm_App_Frame& frame, const AccountRecord& account) override;

  ClientDataRoad to_clients_;
};

}  // namespace kyt_sdk_impl
