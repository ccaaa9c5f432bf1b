// kyt_sdk: a game server loads this library into its own process. It carries the packets
// between the protection modules in the players' clients and the backend, tells the game whom to
// punish, and checks what players write.
//
// A whole game server:
//
//   #include <kyt_sdk/kyt_sdk.h>
//
//   static int32_t to_client(const KytSdkAntiSendDataInfo* packet) {
//     return my_send(packet->account.account_, packet->anti_data, packet->anti_data_len);
//   }
//
//   int main(void) {
//     const KytSdkInitInfo game = {.game_id = 1234, .auth_token = "our token"};
//     const KytSdkAntiInitInfo callbacks = {to_client};
//     kyt_sdk_init_interf(&game);
//     const KytSdkAntiInterf* anti = kyt_sdk_get_anti_interf(&callbacks);
//     if (!anti) return 1;  // the library did not start: its log says why
//
//     // When Ann logs in; for each packet that her client has for the library; when she leaves.
//     KytSdkAddUserExInfo ann = {.account_ = {"ann", KYT_SDK_ACCOUNT_OPENID}, .role_name_ = "Ann"};
//     KytSdkRecvDataInfo packet = {ann.account_, my_packet_length, my_packet};
//     KytSdkDelUserInfo leaving = {ann.account_};
//     anti->add_user(&ann);
//     anti->recv_data_from_client(&packet);
//     anti->del_user(&leaving);
//
//     return kyt_sdk_release_busi_interf();
//   }
//
// Build it with `cc game.c $(pkg-config --cflags --libs kyt_sdk)`, or in CMake with
// find_package(kyt_sdk) and the target kyt_sdk::kyt_sdk.
//
// These features have a header each, which a game includes if it uses them: event_log.h,
// game_session.h, direct_transfer.h, data_query.h, user_profile.h, picture_check.h, self_check.h,
// ticket.h, safe_mode.h and sensitive_operations.h.
//
// What holds for all functions:
//
// Results   0 is success. 1 means that an argument was missing or wrong, any other number that
//           the call failed. Functions that return a table return null instead. Why, stands in
//           the log: C:\TEMP\kyt_sdk*.log.
// Threads   Any thread may call any function at any time, also from inside a callback.
//           Callbacks come one after the other, on the library's thread, or on the game's own if
//           it chose a start with a proc function. No lock is held meanwhile, but the next
//           callback waits: hand long work to another thread.
//           The one exception is send_data_to_client_ (anti_cheat.h): it can also come inside
//           recv_data_from_client, on each thread that calls that, beside other callbacks.
// Stack     Every function, proc() too, works on a stack of 64 KiB, as a coroutine may have.
// Trouble   A call that finds no memory or no descriptor fails, and works again when they are
//           back. A start takes ten seconds at most, the release one.
// Processes A game that forks, or becomes a daemon, starts the library afterwards. In a child of a
//           process in which it runs, the library does nothing, and all calls fail. A process
//           may end without a release: a callback that is under way then gets a second.
// Ownership What the game passes stays the game's, and is read during the call only. What a
//           callback gets is good until it returns: copy what you keep. Tables of functions
//           stay good until the process ends.
// Texts     They end with a NUL and are UTF-8, unless it says otherwise. Null is an empty text.
// Records   Set all members that you don't use to 0. Their layout never changes.
// Files     C:\TEMP is the folder TEMP below the drive root: the folder in the variable
//           KYT_SDK_ROOT, or else .kyt_sdk in the home folder of the process's user.
#ifndef KYT_SDK_KYT_SDK_H
#define KYT_SDK_KYT_SDK_H

#include "anti_cheat.h"
#include "light_feature.h"
#include "pbc.h"
#include "player.h"
#include "punishment.h"
#include "start.h"
#include "text_check.h"

#endif
