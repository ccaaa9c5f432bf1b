// The object of include/kyt_sdk/antibot_interface.h.
#include <new>
#include <vector>

#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/bounded_text.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/interface/anti_cheat/players.h"
#include "derivuz/kyt_sdk/interface/object/busi_object.h"
#include "derivuz/kyt_sdk/interface/object/dp_proto_adapter.h"
#include "derivuz/kyt_sdk/interface/start/start.h"

using namespace kyt_sdk_impl;

namespace {

using KytSdkDpProtoAdapter::Packet;

constexpr StartWay kAsObject = {9, StartWay::kGame, StartWay::kFromFile};

// Games get these two values as results, so they must stay as they are.
constexpr int32_t kWrongArgument = -1;
constexpr int32_t kNoRoomForDpHead = -3;

// The game's calls name a player by uin and world alone. The game id comes from the framework each
// time, so login, packets and logout mean the same account as long as that id stays the same.
AccountRecord player(uint32_t uin, int32_t world_id) {
  return KytSdkAccountAdapter::make_uin_account(uin, KytSdkFramework::get_game_id(), world_id);
}

// Without an info, the player is logged in without a name.
int32_t log_in(const AccountRecord& account, const AntibotPlayerInfo* info) {
  // One byte longer than the field, since a name may fill the field to its end without a NUL. The
  // sizeof doesn't evaluate `info`, so a null pointer does no harm here.
  char name[sizeof(info->name) + 1];
  if (info) {
    QOL_LIB::bounded_strcpy(name, info->name);
    SDK_LOG(kLogDebug, "player name: %s, user id: %d, client ip: 0", name, info->user_id);
  }
  KytSdkAddUserExInfo user = {KytSdkAccountAdapter::to_public(account), 0, info ? name : nullptr,
                              nullptr};
  return kyt_sdk_add_user_ex(&user);
}

// Stores the user id under the uin and returns the key that the game gets for the player. The
// result is kNoKey before the library has started, when there is no store yet, and also if the
// store doesn't take the player.
int32_t remember(uint32_t uin, int32_t user_id) {
  if (!user_status()) {
    SDK_LOG_LIMITED(kLogError, "AntibotUserStatusMgr is not init");
    return AntibotUserStatusMgr::kNoKey;
  }
  const int32_t uikey = user_status()->add(uin, user_id);
  if (uikey == AntibotUserStatusMgr::kNoKey) {
    SDK_LOG_LIMITED(kLogError, "fail to add user to cache");
  } else {
    SDK_LOG(kLogDebug, "uin: %u, uikey: %d, userid: %d", uin, uikey, user_id);
  }
  return uikey;
}

// The structure points into the packet, so the packet's bytes must stay in place until the call
// has returned.
int32_t send_up(const AccountRecord& account, Packet packet) {
  KytSdkRecvDataInfo data = {KytSdkAccountAdapter::to_public(account),
                             static_cast<uint32_t>(packet.size()), packet.data(), nullptr};
  return kyt_sdk_recv_data_from_client(&data);
}

// Builds a second packet, the head followed by the client's bytes, and sends that instead. The
// game's buffer is const and stays as it was.
int32_t send_up_behind_dp_head(const AccountRecord& account, Packet packet) {
  struct Spare : std::vector<uint8_t> {};
  // thread_own() is told nothing but a type. Since Spare is local to this function, no other code
  // can ask for the same vector and overwrite the packet while it is being sent.
  Spare& headed = QOL_LIB::thread_own<Spare>();  // keeps its memory for the next packet
  if (!KytSdkDpProtoAdapter::add_dp_pkg_head(packet, &headed)) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to add dp head");
    return kNoRoomForDpHead;
  }
  return send_up(account, headed);
}

}  // namespace

// Has no fields of its own: the game's object, the players' user ids and the game id are kept
// elsewhere in the library, so each operation looks them up again. Initialize() must come first,
// as there is no store of players before it. The operations that reach into the library run inside
// at_edge() or at_edge_or(); the rest log at most, and return a constant.
class AntibotInterface final : public IAntibotInterface {
 public:
  int32_t Initialize(IAntibotBusi* busi, const char* ipc_path_name) override {
    if (!busi) return kWrongArgument;
    return at_edge([&] {
      SDK_LOG(kLogInfo, "busi=%p, ipc_path_name=%s", static_cast<void*>(busi),
              or_empty(ipc_path_name));
      // This is set before the start, so that the object is in place as soon as the library runs.
      // A later Initialize() replaces it, also if the library runs already.
      set_busi_object(busi);
      const int32_t started = start(kAsObject, 0, "");
      // runs_after() decides whether to go on, and not a comparison with 0. So `started` is kept
      // and handed to the game at the end, unless InitializeCommon() reports a failure of its own.
      if (!runs_after(started)) {
        SDK_LOG(kLogError, "fail to init kyt_sdk, ret: %d", started);
        return started;
      }
      const int32_t result = InitializeCommon();
      return result != 0 ? result : started;
    });
  }

  int32_t AddClient(int32_t channel_id, int32_t world_id, uint32_t uin, uint32_t client_version,
                    const AntibotPlayerInfo* info) override {
    return at_edge_or(AntibotUserStatusMgr::kNoKey, [&] {
      SDK_LOG(kLogDebug, "channel_id=%d, uin=%u, world_id:%d, cli_ver=%u", channel_id, uin,
              world_id, client_version);
      // This comes before the login: the backend's answer may reach Proc() on another thread at
      // once, and must find the player's user id.
      const int32_t uikey = remember(uin, info ? info->user_id : AntibotUserStatusMgr::kNoUserId);
      // The result of the login is logged but not returned. So a good key doesn't prove that the
      // login went well, and kNoKey doesn't mean that it was left out.
      const int32_t result = log_in(player(uin, world_id), info);
      SDK_LOG(kLogDebug, "channel_id=%d, uin=%u, world_id:%d, cli_ver=%u, ret=%d", channel_id, uin,
              world_id, client_version, result);
      return uikey;
    });
  }

  int32_t DeleteClient(int32_t channel_id, int32_t world_id, uint32_t uin) override {
    return at_edge([&] {
      SDK_LOG(kLogDebug, "channel_id=%d, uin=%u, world_id=%d", channel_id, uin, world_id);
      // The user id is forgotten whatever the logout below returns. A callback for this player
      // that comes later names the uin in place of the user id.
      if (user_status()) user_status()->remove(uin);
      const KytSdkDelUserInfo user = {KytSdkAccountAdapter::to_public(player(uin, world_id)),
                                      nullptr};
      return kyt_sdk_del_user(&user);
    });
  }

  int32_t OnRecvBufferFromClient(int32_t channel_id, int32_t world_id, uint32_t uin,
                                 const char* buffer, uint16_t buffer_size) override {
    return at_edge([&] {
      // At least 4 bytes are needed: a packet of 3 is refused here, and one of 4 goes on to the
      // checks behind this one.
      if (!buffer || buffer_size < sizeof(uint32_t)) {
        SDK_LOG_LIMITED(kLogError, "invaid param, uin=%u, buffer=%p, buffer_size=%hu", uin,
                        static_cast<const void*>(buffer), buffer_size);
        return kWrongArgument;
      }
      SDK_LOG(kLogDebug, "channel_id=%d, uin=%u, world_id:%d, buffer_size=%hu", channel_id, uin,
              world_id, buffer_size);
      // This comes before the checks below, so a packet that they refuse still counts as a sign of
      // life. A player who stays silent for more than a day loses the stored user id.
      if (user_status()) user_status()->touch(uin);
      const AccountRecord account = player(uin, world_id);
      const Packet packet(reinterpret_cast<const uint8_t*>(buffer), buffer_size);
      bool needs_head = false;
      const int32_t result =
          KytSdkDpProtoAdapter::is_need_add_dp_head(account, packet, &needs_head);
      // `needs_head` is used only after a result of 0. Any other result goes to the game as it is,
      // and nothing is sent.
      if (result != 0) return result;
      return needs_head ? send_up_behind_dp_head(account, packet) : send_up(account, packet);
    });
  }

  // The game has to call this again and again. Work that was put off is done in here, such as the
  // echo that a packet asks for, which reaches the game's SendToClient() during this call.
  int32_t Proc() override {
    return at_edge([] { return KytSdkFramework::proc_with_lock(); });
  }

  // These five hold places in the table of virtual functions. To remove or move one would shift
  // the operations behind it, and games would call the wrong ones.
  int32_t Reserved5() override { return 0; }
  void Reserved6() override {}
  void Reserved7() override {}
  int32_t Reserved8() override { return 0; }
  int32_t Reserved9() override { return 0; }

  // The next two operations log in a form that SDK_LOG can't write.
  int32_t RecvBufferForEncrypt(uint32_t uikey) override {
    QOL_LOG(kLogDebug, "[TAG:][%s] uikey: %u", "AntibotInterface::RecvBufferForEncrypt", uikey);
    // The answer is 1 for every key, as the key isn't looked up. The same goes for
    // RecvBufferForDecrypt().
    return 1;
  }

  int32_t RecvBufferForDecrypt(uint32_t uikey) override {
    QOL_LOG(kLogDebug, "[TAG:][%s] uikey: %u", "AntibotInterface::RecvBufferForDecrypt", uikey);
    return 1;
  }

  // Consults no list: the answer is 0 for every command, as it is in IsCmdInDownList().
  int32_t IsCmdInUpList(uint32_t command) override {
    SDK_LOG(kLogDebug, "to judge up cmd: %u", command);
    return 0;
  }

  int32_t IsCmdInDownList(uint32_t command) override {
    SDK_LOG(kLogDebug, "to judge donwn cmd: %u", command);
    return 0;
  }

  int32_t OnNotifyServer(int32_t, int32_t world_id, uint32_t main_id, const char* buffer,
                         int16_t buffer_size) override {
    const void* const address = buffer;
    // The size is signed here, unlike in OnRecvBufferFromClient(), so negative sizes must be
    // refused as well as 0. One byte is enough, since the content isn't read.
    if (!buffer || buffer_size <= 0) {
      SDK_LOG_LIMITED(kLogError, "invalid param, buffer=%p, buffer_size=%hd, main_id=%u", address,
                      buffer_size, main_id);
      return kWrongArgument;
    }
    SDK_LOG(kLogDebug, "world_id=%d, buffer=%p, buffer_size=%hd, main_id=%u", world_id, address,
            buffer_size, main_id);
    return 0;
  }

  int32_t AntiCheatPacket(uint32_t key, int32_t command) override {
    SDK_LOG(kLogDebug, "key=%u, cmd=%d", key, command);
    return 0;
  }

  // Nothing calls this. It has always been the last entry in the object's table of virtual
  // functions, in which games find the operations by their order.
  virtual ~AntibotInterface() = default;
};

IAntibotInterface* GetAntiBotInterfaceAll() {
  // The object is never destroyed, as threads of the game may still call it while the process ends.
  // It lies in static memory, so that a game gets it even if there is no memory on the heap.
  alignas(AntibotInterface) static char place[sizeof(AntibotInterface)];
  // The first call makes the object. Threads that come here at the same time wait until it is
  // made, and get the same one. What is static is a mere pointer, so nothing is destroyed when the
  // process ends.
  static auto* const object = new (place) AntibotInterface;
  return object;
}
