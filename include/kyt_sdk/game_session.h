// Game sessions: the game passes on the session that a player's client has made, so that the
// backend can tell whose client it is.
//
//   const YufSdkGameSessionInterf* sessions = yuf_sdk_get_game_session_interf();
//   GameSessionInfo report = {ann, "192.0.2.7", my_session_length};
//   memcpy(report.session, my_session, my_session_length);
//   sessions->report_session(&report);
#ifndef KYT_SDK_GAME_SESSION_H
#define KYT_SDK_GAME_SESSION_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED GameSessionInfo {
  KytSdkAccount account;
  char client_ip[64];
  uint32_t session_len;  // at most 1024
  uint8_t session[1024];
  uint32_t trigger_type;   // why the game reports it now: the provider has the numbers, up to 65535
  uint8_t reserved[1024];  // the backend gets it as it is
} GameSessionInfo;

typedef struct YufSdkGameSessionInterf {
  // Returns 0 when the report is on its way, 1 if the session is too long, and 2 when the report
  // can't be sent. Nothing comes back.
  int32_t (*report_session)(const GameSessionInfo* report);
} YufSdkGameSessionInterf;

// Returns null before the library was started.
const YufSdkGameSessionInterf* yuf_sdk_get_game_session_interf(void);

KYT_SDK_END_DECLARATIONS

#endif
