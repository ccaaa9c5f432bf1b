// The library as one C++ object, for games that know their players by number and whose clients
// are PCs.
//
//   class Game : public IAntibotBusi { ... SendToClient() and PunishUser() ... } game;
//
//   IAntibotInterface* antibot = GetAntiBotInterfaceAll();
//   const int32_t result = antibot->Initialize(&game, nullptr);
//   if (result != 0 && result != KYT_SDK_BACKEND_UNREACHABLE) return 1;
//
//   const AntibotPlayerInfo ann = {"Ann the Brave", her_user_id};
//   antibot->AddClient(0, world_id, her_uin, 0, &ann);  // when Ann logs in; her uin is her number
//   antibot->OnRecvBufferFromClient(0, world_id, her_uin, packet, packet_size);  // for each packet
//   antibot->Proc();                                    // in every frame of the game
//   antibot->DeleteClient(0, world_id, her_uin);        // when she leaves
//
//   kyt_sdk_release_busi_interf();                      // when the game ends
//
// What kyt_sdk.h says of all functions holds here too.
//
// Games find the operations by their order. So no operation ever moves, and no destructor is
// virtual.
#ifndef KYT_SDK_ANTIBOT_INTERFACE_H
#define KYT_SDK_ANTIBOT_INTERFACE_H

#ifndef __cplusplus
#error "This header is for C++."
#endif

#include "start.h"

struct AntibotPlayerInfo {
  char name[64];  // needs no NUL if it fills the array

  // The number by which the library names this player to the game. If it is -1, the library takes
  // the uin.
  int32_t user_id;
};

struct AntibotPunishInfo {
  uint32_t game_id;
  uint32_t punish_time;
  uint32_t reserved[3];  // all 0
  uint32_t punish_info_len;
  const uint8_t* punish_info;  // as in punishment.h
};

// The game's side. The library calls its operations inside Proc().
//
// `user_id` is the one that came with AddClient(). If a player has no user id, has left, or has
// sent nothing for a day, it is the uin. So no player's user id may be another player's uin: if Ann
// has the uin 5 and Bob the user id 5, Bob gets the packets that still come for Ann after she has
// left.
class IAntibotBusi {
 public:
  // Sends the data to the player's client, exactly as they are. Return a number below 0 if that
  // failed.
  virtual int32_t SendToClient(uint32_t reserved, uint32_t game_id, int32_t world_id,
                               uint32_t user_id, const char* data, uint16_t length) = 0;

  // Punishes the player, as punishment.h tells. Return 0 when the order was carried out, and 1 when
  // it wasn't: the backend hears which. `reason` may be null.
  virtual int32_t PunishUser(uint32_t game_id, int32_t world_id, uint32_t user_id,
                             uint32_t punish_mode, const AntibotPunishInfo* info,
                             const char* reason) = 0;

 protected:
  ~IAntibotBusi() = default;
};

// The library's side. Channel ids and client versions only go to the log: 0 will do.
//
// This object sends no ticks. If the provider wants them, call tick_user() of kyt_sdk_get_osa_inf()
// (anti_cheat.h). The account in its record must have the uin as its text, the type
// KYT_SDK_ACCOUNT_NUMBER, the platform 3, and the world id that AddClient() got.
class IAntibotInterface {
 public:
  // Starts the library. Game id, token and proxies come from the operator's file, which
  // start_by_file.h shows. The path is not used. `busi` must live until the release.
  //
  // Returns 0 or KYT_SDK_BACKEND_UNREACHABLE when the library runs, -1 without `busi`, or why it
  // could not start. Another call replaces `busi`, and keeps the players. If the game gave a
  // callback for packets or punishments before, through another header, that callback gets them.
  virtual int32_t Initialize(IAntibotBusi* busi, const char* ipc_path_name) = 0;

  // Tells the backend that the player has logged in. `info` may be null. If the backend can't be
  // told, only the log says so.
  //
  // When a player logs in a second time, call DeleteClient() for the old session before this. A
  // later call would end the new session: the backend would hear that the player has left, and the
  // library would name the player to the game by the uin.
  //
  // Returns a key from 1 to 101051, which stays the same until the player leaves. Only operations
  // that do nothing take this key. Returns -1 before Initialize(), and when that many players are
  // here. In the second case the player has logged in all the same, and the library names the
  // player to the game by the uin.
  virtual int32_t AddClient(int32_t channel_id, int32_t world_id, uint32_t uin,
                            uint32_t client_version, const AntibotPlayerInfo* info) = 0;

  // The player has left. Returns 0, or 3 when the backend can't be told.
  virtual int32_t DeleteClient(int32_t channel_id, int32_t world_id, uint32_t uin) = 0;

  // Passes on a packet of the player's protection module, exactly as it came. Returns 0 when the
  // packet is on its way, -1 or -2 if it is too short, -3 or 3 if it is too long, and 3 also when
  // it could not be sent.
  //
  // The library puts a head of 5 bytes before most packets. The provider says whether its backend
  // wants that head. If it doesn't, the operator sets is_detect_up_proto_type_ to 1, and the
  // library takes the head off again.
  virtual int32_t OnRecvBufferFromClient(int32_t channel_id, int32_t world_id, uint32_t uin,
                                         const char* buffer, uint16_t buffer_size) = 0;

  // Call it every few milliseconds, always on the same thread. Returns 0.
  virtual int32_t Proc() = 0;

  // The operations from here on do nothing. They are there for games that call them.

  virtual int32_t Reserved5() = 0;  // these return 0
  virtual void Reserved6() = 0;
  virtual void Reserved7() = 0;
  virtual int32_t Reserved8() = 0;
  virtual int32_t Reserved9() = 0;

  virtual int32_t RecvBufferForEncrypt(uint32_t uikey) = 0;  // these return 1
  virtual int32_t RecvBufferForDecrypt(uint32_t uikey) = 0;

  virtual int32_t IsCmdInUpList(uint32_t command) = 0;  // these return 0
  virtual int32_t IsCmdInDownList(uint32_t command) = 0;
  virtual int32_t OnNotifyServer(int32_t unused, int32_t world_id, uint32_t main_id,
                                 const char* buffer, int16_t buffer_size) = 0;  // -1 without data
  virtual int32_t AntiCheatPacket(uint32_t key, int32_t command) = 0;

 protected:
  ~IAntibotInterface() = default;
};

KYT_SDK_BEGIN_DECLARATIONS

// Returns the one object, which lives until the process ends. Never returns null.
IAntibotInterface* GetAntiBotInterfaceAll(void);

KYT_SDK_END_DECLARATIONS

#endif
