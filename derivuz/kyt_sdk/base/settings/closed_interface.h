// Interfaces that the configuration closes. A closed one returns at once.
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
  kInterfaceTickUser = 0x4,
  kInterfacePbcData = 0x40,
  kInterfacePbcLog = 0x80,
  kInterfaceUserControl = 0x100,  // the backend's messages about users
  kInterfaceUserQuery = 0x200,
  kInterfaceGameServerData = 0x400,
  kInterfaceServerMessages = 0x800,  // all of the backend's, but see is_special_open_down_cmd()
  kInterfaceAntiData = 0x1000,       // in both directions
  kInterfaceLightFeature = 0x2000,
  kInterfaceDataTrans = 0x4000,
  kInterfaceTicket = 0x10000,
};

namespace KytSdkFramework {

bool if_the_interface_closed(InterfaceBit bit, const Config& settings = *config());

// Whether the backend's message is handled even while kInterfaceServerMessages is closed.
bool is_special_open_down_cmd(uint32_t command);

// Whether the data of a client on this platform is dropped, since the game came in through
// the hopvex front end.
bool is_drop_mmog_data_from_hopvex(uint32_t plat_id);

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
