// The event log: what happens in the game, line by line, for the backend to evaluate.
//
//   const KytSdkWlaxInterf* events = kyt_sdk_get_wlax_interf(NULL);
//   const WlaxEventInfo event = {ann, "trade", "trade|ann|bob|sword|120"};
//   events->send_wlax(&event);
//
// Game and provider agree on the names, and on the columns of each line.
#ifndef KYT_SDK_EVENT_LOG_H
#define KYT_SDK_EVENT_LOG_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

struct KytSdkUserExtData;

typedef struct KYT_SDK_PACKED WlaxEventInfo {
  KytSdkAccount account;
  const char* log_name;                           // at most 64 bytes
  const char* log_buf;                            // the line: at most 64511 bytes
  const struct KytSdkUserExtData* user_ext_data;  // not read
} WlaxEventInfo;

typedef struct KytSdkWlaxInterf {
  // 0 when the event is on its way, 1 for a text that is null or too long, 3 when it can't be
  // sent. Nothing comes back.
  int32_t (*send_wlax)(const WlaxEventInfo* event);
} KytSdkWlaxInterf;

// Null before the library was started.
const KytSdkWlaxInterf* kyt_sdk_get_wlax_interf(const void* unused);

KYT_SDK_END_DECLARATIONS

#endif
