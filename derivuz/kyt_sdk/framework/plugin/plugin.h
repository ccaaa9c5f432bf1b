// IKytSdkPlugin: a feature of the library, such as carrying anti-cheat packets.
//
// There is one object of each plugin, built when the library is loaded and never
// destroyed. It does nothing until the game asks for its feature, which activates it:
//
//   game ──▶ interface/ ──▶ on_client_msg() ──▶ link ──▶ backend
//   game ◀── callback() ◀── on_server_msg() ◀── proc pass ◀── backend
//
// on_client_msg() runs on whatever thread the game calls from, several at once; init()
// and stop() on those that ask for the feature and for the release, and finish() on the one that
// ends the process. All else runs on the thread that drives proc().
#pragma once

#include <atomic>
#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

class Comm_App_Frame;

namespace kyt_sdk_impl {

enum class KytSdkPluginId : uint32_t {
  kChannel = 1,
  kUserControl = 2,
  kProtoProc = 3,
  kUserInputCheck = 4,
  kPbc = 5,
  kDataQuery = 6,
  kDataTrans = 7,
  kLightFeature = 8,
  kEventLog = 9,
  kDirectTrans = 10,
  kUserProfile = 11,
  kSelfCheck = 13,
  kPictureCheck = 14,
  kSafeMode = 17,
  kSecoptVerify = 18,
  kGameSession = 19,
  kTicket = 20,
};

// A frame from the backend, checked and in host order, and the player that it names.
// Both are good until on_server_msg() returns.
struct ServerMsgFrame {
  const Comm_App_Frame* frame;
  const AccountRecord* account;
};

class IKytSdkPlugin {
 public:
  // The game's function, or the interface's, that the plugin calls back. It takes a
  // record of the plugin's own and answers 0 when all went well.
  using Callback = int32_t (*)(void* record);

  // Registers the plugin with the plugin manager.
  explicit IKytSdkPlugin(KytSdkPluginId id);
  virtual ~IKytSdkPlugin() = default;
  IKytSdkPlugin(const IKytSdkPlugin&) = delete;
  IKytSdkPlugin& operator=(const IKytSdkPlugin&) = delete;

  // Called at every activation; a plugin that has been here before answers 0.
  virtual int32_t init(void* argument) = 0;

  // The plugin's header declares what `message` is.
  virtual int32_t on_client_msg(void* message) = 0;
  virtual int32_t on_server_msg(const ServerMsgFrame& message) = 0;

  virtual int32_t update_conf() { return 0; }  // the configuration was replaced
  virtual void proc() {}
  virtual int32_t stop() { return 0; }  // the library is released
  virtual int32_t finish() = 0;         // the process ends

  KytSdkPluginId id() const { return id_; }

  bool is_inited() const { return inited_; }
  void set_inited() { inited_ = true; }
  void set_finished() { inited_ = false; }

  // A null callback leaves the stored one.
  Callback callback() const { return callback_; }
  void set_callback(Callback callback) {
    if (callback) callback_ = callback;
  }

 private:
  const KytSdkPluginId id_;
  std::atomic<Callback> callback_{nullptr};
  std::atomic<bool> inited_{false};
};

}  // namespace kyt_sdk_impl
