// pbc: what a game knows of its clients, as data of its protocol or as lines of a log, for a module
// that the backend provides (module.h). Game and module agree on what the data means.
//
//   struct KYT_SDK_PACKED { KytSdkPbcProtoData head; uint8_t data[3]; } move = {{ann, 1, 3}, "up"};
//   kyt_sdk_get_pbc_interf(NULL)->trans_proto_data(&move.head);
#ifndef KYT_SDK_PBC_H
#define KYT_SDK_PBC_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

// Each of the two is a head: `data_len` bytes follow it without a gap.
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

// Each returns 0, 1 without a record, or 2 when the module refuses it. While there is no module the
// data is dropped, and that is 0 too.
//
// They put the game's own id into the record's account: that is why it isn't const.
typedef struct KytSdkPbcInterf {
  int32_t (*trans_proto_data)(KytSdkPbcProtoData* data);
  int32_t (*trans_planttext_log)(KytSdkPbcPlaintextLog* log);
} KytSdkPbcInterf;

// The library reads nothing of it: pass null.
typedef struct KytSdkPbcInitInfo {
  const void* reserved[3];
} KytSdkPbcInitInfo;

// Two names for the same. They return null before the library was started, or when the module
// refuses to serve.
const KytSdkPbcInterf* kyt_sdk_get_pbc_interf(const KytSdkPbcInitInfo* unused);
const KytSdkPbcInterf* kyt_sdk_get_la_fps_interf(const KytSdkPbcInitInfo* unused);

KYT_SDK_END_DECLARATIONS

#endif
