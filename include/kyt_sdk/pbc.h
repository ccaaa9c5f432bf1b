// pbc is the name of a module that the backend can send into the game (module.h). The game tells
// this module about its clients, with data of the game's protocol or lines of its log. The provider
// says whether the module wants any, and which.
//
//   const KytSdkPbcInterf* pbc = kyt_sdk_get_pbc_interf(NULL);
//   struct KYT_SDK_PACKED { KytSdkPbcProtoData head; uint8_t data[3]; } move = {{ann, 1, 3}, "up"};
//   if (pbc) pbc->trans_proto_data(&move.head);
#ifndef KYT_SDK_PBC_H
#define KYT_SDK_PBC_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

// Both records are heads: the data follow their head without a gap, and have `data_len` bytes.
typedef struct KYT_SDK_PACKED KytSdkPbcProtoData {
  KytSdkAccount account;
  uint32_t version;
  uint32_t data_len;
} KytSdkPbcProtoData;

typedef struct KYT_SDK_PACKED KytSdkPbcPlaintextLog {
  KytSdkAccount account;
  uint32_t log_type;
  uint32_t version;
  uint32_t data_len;
} KytSdkPbcPlaintextLog;

// Each function returns 0, or 1 without a record, or 2 when the module refuses the data. If there
// is no module, or the settings have closed the function, it drops the data and returns 0.
//
// The functions may correct the game's id and the world in the record's account. That is why the
// records aren't const.
typedef struct KytSdkPbcInterf {
  int32_t (*trans_proto_data)(KytSdkPbcProtoData* data);
  int32_t (*trans_planttext_log)(KytSdkPbcPlaintextLog* log);
} KytSdkPbcInterf;

// The library doesn't read this record: pass null.
typedef struct KytSdkPbcInitInfo {
  const void* reserved[3];
} KytSdkPbcInitInfo;

// Two names for one function. It returns null before the library was started, or when the module
// refuses to serve. Then call it again later.
const KytSdkPbcInterf* kyt_sdk_get_pbc_interf(const KytSdkPbcInitInfo* unused);
const KytSdkPbcInterf* kyt_sdk_get_la_fps_interf(const KytSdkPbcInitInfo* unused);

KYT_SDK_END_DECLARATIONS

#endif
