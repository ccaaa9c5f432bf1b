// The event log: what happens in the game, line by line, for the backend to evaluate.
//
//   const KytSdkWlaxInterf* events = kyt_sdk_get_wlax_interf(NULL);
//   const WlaxEventInfo event = {ann, "trade", "trade|ann|bob|sword|120"};
//   events->send_wlax(&event);
//
// The provider says which events it wants, and which columns their lines have.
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
  // Returns 0 when the event is on its way, 1 if a text is null or too long, and 3 when the event
  // can't be sent. Nothing comes back.
  int32_t (*send_wlax)(const WlaxEventInfo* event);
} KytSdkWlaxInterf;

// Returns null before the library was started.
const KytSdkWlaxInterf* kyt_sdk_get_wlax_interf(const void* unused);

KYT_SDK_END_DECLARATIONS

#endif
