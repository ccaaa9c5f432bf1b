// kyt_sdk: a game server loads this library into its own process. It carries the packets
// between the protection modules in the players' clients and the backend, tells the game whom to
// punish, and checks what players write.
//
// A whole game server:
//
//   #include <kyt_sdk/kyt_sdk.h>
//   #include <stdio.h>
//
//   static int32_t to_client(const KytSdkAntiSendDataInfo* packet) {
//     return my_send(packet->account.account_, packet->anti_data, packet->anti_data_len);
//   }
//
//   int main(int count, char** arguments) {
//     const char* backend = count > 1 ? arguments[1] : "127.0.0.1";  // a host name or an address
//     const KytSdkProxyDomainInfo proxies = {backend, backend, backend, backend};
//     const KytSdkInitInfo game = {.game_id = 1234, .auth_token = "our token"};
//     const int32_t started = kyt_sdk_init_with_domain_interf(&game, &proxies);
//     if (started == KYT_SDK_BACKEND_UNREACHABLE) {  // or go on: the library keeps trying
//       fprintf(stderr, "No backend answers at %s\n", backend);
//       return 1;
//     }
//     const KytSdkAntiInitInfo callbacks = {to_client};
//     const KytSdkAntiInterf* anti = kyt_sdk_get_anti_interf(&callbacks);
//     if (started != 0 || !anti) {
//       fprintf(stderr, "The library did not start: its log says why\n");
//       return 1;
//     }
//
//     // When Ann logs in; for each packet that her client has for the library; when she leaves.
//     KytSdkAddUserExInfo ann = {.account_ = {"ann", KYT_SDK_ACCOUNT_OPENID}, .role_name_ = "Ann"};
//     KytSdkRecvDataInfo packet = {ann.account_, my_packet_length, my_packet};
//     KytSdkDelUserInfo leaving = {ann.account_};
//     anti->add_user(&ann);
//     if (anti->recv_data_from_client(&packet) == 0) printf("Ann's packet is on its way\n");
//     anti->del_user(&leaving);
//
//     return kyt_sdk_release_busi_interf();
//   }
//
// Build it with `cc game.c $(pkg-config --cflags --libs kyt_sdk)`, or in CMake with
// find_package(kyt_sdk) and the target kyt_sdk::kyt_sdk.
//
// Each header is the manual of its subject. This one includes:
//
//   start.h                 start and release; whose thread drives the library
//   player.h                how a game names its players
//   anti_cheat.h            the packets, and who is online
//   punishment.h            what the backend has the game do to a player
//   text_check.h            names and chat lines
//   light_feature.h         a block of data that the backend has for a client
//   pbc.h                   what the game knows of its clients, for a module
//   declarations.h          what the others need; nothing to use
//
// A game includes these if it uses them:
//
//   start_by_file.h         starts that the operator configures
//   text_check_topics.h     a text, topic by topic
//   picture_check.h         pictures that players want to show
//   self_check.h            whether the text check has its words
//   user_profile.h          what the backend thinks of a player
//   data_query.h            what the backend knows about a player
//   event_log.h             what happens in the game, for the backend
//   game_session.h          the session that a client has made
//   direct_transfer.h       the game's own data, sent as a client's
//   ticket.h                proof that this game has let a player in
//   safe_mode.h             when somebody else seems to play on an account
//   sensitive_operations.h  whether a player must be verified first
//   anti_cheat_versions.h   older forms, for games that were built with them
//   text_check_versions.h   the same for the text check
//
// The other ways in:
//
//   server_api.h            records of a fixed size, and packets that the game fetches
//   antibot_interface.h     one C++ object
//   host_languages.h        Go and JavaScript
//   module.h                for who builds a processing module; with module_text_check.h
//
// What holds for all functions:
//
// Results   0 is success. Unless it says otherwise, 1 means that an argument was missing or wrong,
//           and any other number that the call failed. Functions that return a table return null
//           instead. Why, stands in the log: C:\TEMP\kyt_sdk.log (see Files).
// Threads   Any thread may call any function at any time, also from inside a callback.
//           Callbacks come one after the other, on the library's thread, or on the game's own if
//           it chose a start with a proc function. No lock is held meanwhile, but the next
//           callback waits: hand long work to another thread.
//           The one exception is send_data_to_client_ (anti_cheat.h): it can also come inside
//           recv_data_from_client, on each thread that calls that, beside other callbacks.
// Stack     Every function, proc() too, works on a stack of 64 KiB, as a coroutine may have.
// Trouble   A call that finds no memory or no descriptor fails, and works again when they are
//           back. A start takes ten seconds at most, the release one if no callback holds it up.
// Processes A game that forks, or becomes a daemon, starts the library afterwards. In a child of a
//           process in which it runs, the library does nothing, and all calls fail. A process
//           may end without a release: a callback that is under way then gets a second.
// Unloading The library stays in the process, and keeps the callbacks that it was given. A module
//           of the game that is unloaded (dlclose) leaves its callbacks behind, and the next call
//           of one crashes: release the library first, or keep them in code that stays.
// Ownership What the game passes stays the game's, and is read during the call only. What a
//           callback gets is good until it returns: copy what you keep. Tables of functions
//           stay good until the process ends.
// Texts     They end with a NUL and are UTF-8, unless it says otherwise. Null is an empty text.
// Records   Set all members that you don't use to 0. Their layout never changes.
// Files     C:\TEMP is the folder TEMP below the drive root: the folder in the variable
//           KYT_SDK_ROOT, or else .kyt_sdk in the home folder of the process's user. Settings
//           stand in C:\TEMP\kytsdk_cfg\kyt_sdk_conf.xml and keys in C:\kytsdk_keys.txt; the
//           page OPERATING.md, beside the README, tells of all files.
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
