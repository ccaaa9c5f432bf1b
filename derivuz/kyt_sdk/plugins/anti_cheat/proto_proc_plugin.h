// KytSdkProtoProcPlugin carries the anti-cheat traffic between players' protection modules and the
// backend. client_packet.h describes the way up to the backend, client_data.h the way down.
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

// A packet from a client. The caller may free it after the call.
struct AntiDataMsg {
  static constexpr uint32_t kAntiData = 1;

  uint32_t msg_id = kAntiData;
  const AccountRecord* account;
  const uint8_t* data;
  uint32_t data_len;
  std::shared_ptr<const Config> settings = config();  // those in force when the packet came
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

  // Returns 1 if the account or the data are missing, kClientPacketUnknown for another msg_id, and
  // otherwise what proc_recv_anti_data() returns. With is_hopvex_drop_mmog_data_, packets of PC
  // clients may be dropped, and the result is 0.
  int32_t from_game(const AntiDataMsg& packet) override;
  int32_t from_backend(const Comm_App_Frame& frame, const AccountRecord& account) override;

  ClientDataRoad to_clients_;
};

}  // namespace kyt_sdk_impl
