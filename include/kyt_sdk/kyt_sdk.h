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
//   static int32_t punish(const KytSdkPunishInfo* order) {
//     return my_kick(order->account.account_);
//   }
//
//   int main(int count, char** arguments) {
//     const char* backend = count > 1 ? arguments[1] : "127.0.0.1";  // a host name or an address
//     const KytSdkProxyDomainInfo proxies = {backend, backend, backend, backend};
//     const KytSdkInitInfo game = {.game_id = 1234, .auth_token = "our token"};
//     if (kyt_sdk_init_with_domain_interf(&game, &proxies) == KYT_SDK_BACKEND_UNREACHABLE)
//       printf("No backend answers at %s. The library keeps trying\n", backend);
//     const KytSdkAntiInitInfo packet_callbacks = {to_client};
//     const KytSdkPunishInitInfo punish_callbacks = {punish};
//     const KytSdkAntiInterf* anti = kyt_sdk_get_anti_interf(&packet_callbacks);
//     if (!anti || kyt_sdk_init_punish_inf(&punish_callbacks) != 0) {
//       fprintf(stderr, "The library did not start: its log says why\n");
//       return 1;
//     }
//
//     KytSdkAddUserExInfo ann = {.account_ = {"ann", KYT_SDK_ACCOUNT_OPENID}, .role_name_ = "Ann"};
//     KytSdkRecvDataInfo packet = {ann.account_, my_packet_length, my_packet};
//     KytSdkDelUserInfo leaving = {ann.account_};
//     anti->add_user(&ann);   // when Ann logs in
//     anti->tick_user(&ann);  // every minute while she plays
//     if (anti->recv_data_from_client(&packet) == 0)  // for each packet of her protection module
//       printf("Ann's packet is on its way\n");
//     anti->del_user(&leaving);  // when she leaves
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
//   anti_cheat.h            the packets of the protection modules, and who is online
//   punishment.h            what the backend has the game do to a player
//   text_check.h            names and chat lines
//   light_feature.h         a block of data that the backend has for a client
//   pbc.h                   what the game knows of its clients, for a module that the backend sends
//   declarations.h          what the other headers need; there is nothing to use in it
//
// A game includes these if it uses them:
//
//   start_by_file.h         starts that the operator configures
//   text_check_topics.h     a text, checked topic by topic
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
//   anti_cheat_versions.h   older forms of anti_cheat.h, for games that were built with them
//   text_check_versions.h   older forms of text_check.h
//
// The other ways in:
//
//   server_api.h            records of a fixed size, and packets that the game fetches
//   antibot_interface.h     one C++ object
//   host_languages.h        Go and JavaScript, and what to mind in C#, D, LuaJIT and Python
//   module.h                for those who build a processing module; with module_text_check.h
//
// What holds for all functions:
//
// Provider  The provider runs the backend. You get the game id, the token and the backend's host
//           names from it, and the list of all numbers that the library only carries: scenes,
//           types, modes, labels. Ask for that list before you go live.
// Results   0 is success. Unless the function's header says otherwise, 1 means that an argument is
//           missing or wrong, and any other number that the call failed. A function that returns a
//           table returns null if it fails. The log says why: C:\TEMP\kyt_sdk.log (see Files).
// Callbacks Return 0 when all went well. The library logs any other number, and doesn't repeat the
//           call. With packets and punishments, the backend also hears that something went wrong.
//           Let no exception leave a callback, and no longjmp(), by which Lua reports errors: after
//           a longjmp() out of proc(), nothing comes any more. Callbacks come one after the other,
//           on a thread of the library's, or inside proc() if the game chose a start with that
//           function. No lock is held meanwhile, but the next callback waits: hand long work to
//           another thread. Where a header says that the first callback stays, a later one is never
//           called. The first one may also be the library's own: server_api.h, antibot_interface.h,
//           host_languages.h and kyt_sdk_get_anti_senior_interf() set some without asking you.
// Threads   Any thread may call any function at any time, also inside a callback. But call proc()
//           on one thread only, and nothing at all in a signal's handler: a release there would
//           wait for ever if the signal has interrupted a start or a release.
// Stack     A thread or coroutine that calls the library needs a stack of at least 64 KiB. This is
//           enough for every function, also for proc().
// Trouble   A call that finds no memory or no file descriptor fails, and works again when there are
//           some. A start takes ten seconds at most, and a release one second, unless a callback
//           keeps it waiting.
// Processes If your game forks or closes all descriptors, as daemons do, let it do that before it
//           starts the library. In a child of a process in which the library runs, its functions do
//           nothing, and fail. End such a child by _exit(): exit() can hang there, as in a child of
//           any process with threads. A process may end without a release, but should end its own
//           threads first: otherwise, they run on for up to a second while global objects are gone.
//           A callback that runs at that moment gets a second to return, and what destructors of
//           global objects then say to the library comes too late. But if SIGTERM ends the process
//           at once, the backend may not hear which players left last: handle this signal, and
//           return from main().
// Unloading A dlclose() of the library does nothing: it stays in the process, and goes on calling
//           the game's callbacks until its release. If a callback lies in a plug-in of your game,
//           release the library before you unload that plug-in. Otherwise the next call of the
//           callback crashes. A game that loads its plug-in anew at each change of the map can't do
//           that, since the library starts only once: link such a plug-in with -Wl,-z,nodelete, and
//           don't release. The plug-in then stays as it is: its variables keep their values, and a
//           new build of it has to wait for a restart of the game. Callbacks also come while the
//           plug-in is unloaded, unless the game has chosen a start with proc(). So it must not
//           free what they use.
// Ownership What you pass to a function stays yours, and is read during the call only. What a
//           callback gets is good until it returns: copy what you keep. Tables of functions stay
//           good until the process ends.
// Texts     Texts end with a NUL and are UTF-8, unless their record says otherwise. A null pointer
//           is an empty text.
// Addresses A client's IPv4 address is a number: 127.0.0.1 is 0x7F000001. Give 0 for one on IPv6.
// Records   Set all members that you don't use to 0. The layout of a record never changes.
// Files     C:\TEMP is the folder TEMP below the drive root. That root is the folder in the
//           variable KYT_SDK_ROOT, or else .kyt_sdk in the home folder of the process's user.
//           Settings stand in C:\TEMP\kytsdk_cfg\kyt_sdk_conf.xml, and keys in C:\kytsdk_keys.txt.
//           The page OPERATING.md tells the operator, who runs your servers, of all files. It is
//           installed in share/doc/kyt_sdk/, with small games to copy in examples/.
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
