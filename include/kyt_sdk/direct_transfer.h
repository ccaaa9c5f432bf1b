// Direct transfer: the game sends data of its own, which the backend gets as if a player's client
// had sent them through the game's channel.
//
//   const KytSdkTransDataInterf* transfer = kyt_sdk_get_trans_data_interf(NULL);
//   const DirectTransMsg message = {0x01390001, ann, my_length, my_data};
//   transfer->trans_data(&message);
#ifndef KYT_SDK_DIRECT_TRANSFER_H
#define KYT_SDK_DIRECT_TRANSFER_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED DirectTransMsg {
  uint32_t msg_id;  // what the data are: 0x01390001 to 0x0139FFFE, agreed with the provider
  KytSdkAccount account;
  uint32_t anti_data_len_;  // what a frame holds beside the account: 65000 bytes always fit
  const uint8_t* anti_data_;
} DirectTransMsg;

typedef struct KytSdkTransDataInterf {
  // 0 when the data are on their way, or the provider has switched the transfer off. 1 without
  // data. 3 for an id outside the range, for too many bytes, or when they can't be sent.
  int32_t (*trans_data)(const DirectTransMsg* message);
} KytSdkTransDataInterf;

// Null before the library was started.
const KytSdkTransDataInterf* kyt_sdk_get_trans_data_interf(const void* unused);

KYT_SDK_END_DECLARATIONS

#endif
