// The configuration can close interfaces. A call of a closed interface returns at once.
//
//   if (KytSdkFramework::if_the_interface_closed(kInterfaceAddUser)) return 0;
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl {

// The bits of close_interf_value_.
enum InterfaceBit : uint32_t {
  kInterfaceAddUser = 0x1,
  kInterfaceDelUser = 0x2,
  kInterfaceTickUser = 0x4,  // the game tells that a player is still here
  kInterfacePbcData = 0x40,
  kInterfacePbcLog = 0x80,
  kInterfaceUserControl = 0x100,  // the backend's messages about users
  kInterfaceUserQuery = 0x200,
  kInterfaceGameServerData = 0x400,  // forward_gamesvr_data(), which games can't call
  kInterfaceServerMessages = 0x800,  // all from the backend; see is_special_open_down_cmd()
  kInterfaceAntiData = 0x1000,       // in both directions
  kInterfaceLightFeature = 0x2000,   // see include/kyt_sdk/light_feature.h
  kInterfaceDataTrans = 0x4000,
  kInterfaceTicket = 0x10000,
};

namespace KytSdkFramework {

bool if_the_interface_closed(InterfaceBit bit, const Config& settings = *config());

// Whether a message of the backend with this command is handled although kInterfaceServerMessages
// is closed.
bool is_special_open_down_cmd(uint32_t command);

// Whether the data of clients on this platform is dropped. That happens to PC clients if the game
// started the library through the hopvex front end, and the configuration asks for it.
bool is_drop_mmog_data_from_hopvex(uint32_t plat_id);

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
