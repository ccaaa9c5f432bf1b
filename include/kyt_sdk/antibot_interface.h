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
//   antibot->AddClient(0, world_id, her_uin, 0, &ann);
//   antibot->OnRecvBufferFromClient(0, world_id, her_uin, packet, packet_size);
//   antibot->Proc();                       // in every frame
//   antibot->DeleteClient(0, world_id, her_uin);
//
// What kyt_sdk.h says of results, threads, processes, ownership and files holds here too. To stop
// the library, call kyt_sdk_release_busi_interf().
//
// Games find the operations by their order, so none ever moves, and no destructor is virtual.
#ifndef KYT_SDK_ANTIBOT_INTERFACE_H
#define KYT_SDK_ANTIBOT_INTERFACE_H

#ifndef __cplusplus
#error "This header is for C++."
#endif

#include "start.h"

struct AntibotPlayerInfo {
  char name[64];    // needs no NUL when it fills the array
  int32_t user_id;  // by which the game wants to hear of the player; -1 for the uin
};

struct AntibotPunishInfo {
  uint32_t game_id;
  uint32_t punish_time;
  uint32_t reserved[3];  // zeros
  uint32_t punish_info_len;
  const uint8_t* punish_info;  // as in punishment.h
};

// The game's side. Its operations run inside Proc(), and the first also inside
// OnRecvBufferFromClient(), when the library answers a client itself.
//
// `user_id` is the one that came with AddClient(). It is the uin for a player who has none, has
// left, or has sent nothing for a day. Give no user id that is another player's uin, or the one
// gets what comes late for the other.
class IAntibotBusi {
 public:
  // Send the data exactly as it is. A result below 0 means that this failed.
  virtual int32_t SendToClient(uint32_t reserved, uint32_t game_id, int32_t world_id,
                               uint32_t user_id, const char* data, uint16_t length) = 0;

  // Returns 0 when the player was punished. The backend hears whether that is so. `reason` may be
  // null.
  virtual int32_t PunishUser(uint32_t game_id, int32_t world_id, uint32_t user_id,
                             uint32_t punish_mode, const AntibotPunishInfo* info,
                             const char* reason) = 0;

 protected:
  ~IAntibotBusi() = default;
};

// The library's side. Channel ids and client versions only go to the log.
class IAntibotInterface {
 public:
  // Starts the library. Game id, token and proxies come from the operator's file
  // (start_by_file.h); the path is not used. `busi` must live until the release.
  //
  // Returns 0 or KYT_SDK_BACKEND_UNREACHABLE when the library runs, -1 without `busi`, or why it
  // could not start. Another call replaces `busi`, and the players stay. Where the game gave a
  // callback for packets or punishments before, through another header, that stays in force.
  virtual int32_t Initialize(IAntibotBusi* busi, const char* ipc_path_name) = 0;

  // The player has logged in. `info` may be null. Returns a key from 1 to 101051, which is the same
  // for as long as the player stays; or -1 when so many are here, and before Initialize().
  virtual int32_t AddClient(int32_t channel_id, int32_t world_id, uint32_t uin,
                            uint32_t client_version, const AntibotPlayerInfo* info) = 0;

  virtual int32_t DeleteClient(int32_t channel_id, int32_t world_id, uint32_t uin) = 0;

  // A packet of the player's protection module, exactly as it came. Returns -1 for one of less than
  // 4 bytes, -2 for one that ends inside its head, -3 or 3 for one that is too long, and 3 when it
  // could not be sent.
  //
  // Most packets get a head of 5 bytes here. That comes off again before they leave only with the
  // setting is_detect_up_proto_type_ on: without it, the backend gets the head too.
  virtual int32_t OnRecvBufferFromClient(int32_t channel_id, int32_t world_id, uint32_t uin,
                                         const char* buffer, uint16_t buffer_size) = 0;

  // Call it every few milliseconds, always on the same thread. Returns 0.
  virtual int32_t Proc() = 0;

  // The rest is for games that have always called it, and does no work.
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

// The one object. It is never null, and lives until the process ends.
IAntibotInterface* GetAntiBotInterfaceAll(void);

KYT_SDK_END_DECLARATIONS

#endif
