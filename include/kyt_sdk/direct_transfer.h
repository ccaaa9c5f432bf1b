// Direct transfer: the game sends data of its own, which the backend gets as if the protection
// module of a player's client had sent them. The provider tells you if its backend wants any.
//
//   const KytSdkTransDataInterf* transfer = kyt_sdk_get_trans_data_interf(NULL);
//   const DirectTransMsg message = {0x01390001, ann, my_length, my_data};
//   transfer->trans_data(&message);
#ifndef KYT_SDK_DIRECT_TRANSFER_H
#define KYT_SDK_DIRECT_TRANSFER_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED DirectTransMsg {
  uint32_t msg_id;  // what the data are: 0x01390001 to 0x0139FFFE; the provider has the numbers
  KytSdkAccount account;
  uint32_t anti_data_len_;  // at most 65000
  const uint8_t* anti_data_;
} DirectTransMsg;

typedef struct KytSdkTransDataInterf {
  // Returns 0 when the data are on their way, or the settings have closed the transfer; 1 without
  // data; 3 for an id outside the range, for too many bytes, or when the data can't be sent.
  // Nothing comes back.
  int32_t (*trans_data)(const DirectTransMsg* message);
} KytSdkTransDataInterf;

// Returns null before the library was started.
const KytSdkTransDataInterf* kyt_sdk_get_trans_data_interf(const void* unused);

KYT_SDK_END_DECLARATIONS

#endif
