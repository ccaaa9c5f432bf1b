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
  uint32_t trigger_type;   // why it is reported now: a number of 16 bits, agreed with the provider
  uint8_t reserved[1024];  // travels as it is
} GameSessionInfo;

typedef struct YufSdkGameSessionInterf {
  // 0 when the report is on its way, 1 for a session that is too long, 2 when it can't be sent.
  // Nothing comes back.
  int32_t (*report_session)(const GameSessionInfo* report);
} YufSdkGameSessionInterf;

// Null before the library was started.
const YufSdkGameSessionInterf* yuf_sdk_get_game_session_interf(void);

KYT_SDK_END_DECLARATIONS

#endif
