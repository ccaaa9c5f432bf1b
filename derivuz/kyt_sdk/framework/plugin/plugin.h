// IKytSdkPlugin: a feature of the library, such as carrying anti-cheat packets.
//
// There is one object of each plugin. It is built when the library is loaded, and never destroyed.
// It does nothing until the game asks for its feature, which activates the plugin:
//
//   game ──▶ interface/ ──▶ on_client_msg() ──▶ link ──▶ backend
//   game ◀── callback() ◀── on_server_msg() ◀── proc pass ◀── backend
//
// The functions run on these threads:
// - on_client_msg(): on any thread, several at once
// - init(): on the thread that asks for the feature
// - stop(): on the thread that releases the library, or on one that asks for the feature too late
// - finish(): on the thread that ends the process
// - all others: on the thread that drives the proc loop
#pragma once

#include <atomic>
#include <cstdint>

#include "commlib/comm/protocol/account.ksb.h"

class Comm_App_Frame;

namespace kyt_sdk_impl {

// The plugins are in plugins/ and uic/. An id above KytSdkPluginMgr::kLargestId would be refused.
enum class KytSdkPluginId : uint32_t {
  kChannel = 1,         // hands the game what kProtoProc has for players' clients
  kUserControl = 2,     // tells the backend who is online, and the game whom to punish
  kProtoProc = 3,       // carries anti-cheat packets between players' clients and the backend
  kUserInputCheck = 4,  // checks texts
  kPbc = 5,             // hands data to the module "pbc"
  kDataQuery = 6,
  kDataTrans = 7,     // sends data to a business service behind the backend
  kLightFeature = 8,  // gets a small block of data for a player's client from a module
  kEventLog = 9,
  kDirectTrans = 10,  // sends data in the form of a client's packages
  kUserProfile = 11,
  kSelfCheck = 13,  // tells whether texts can be checked without the backend
  kPictureCheck = 14,
  kSafeMode = 17,
  kSecoptVerify = 18,  // asks the backend about sensitive operations
  kGameSession = 19,
  kTicket = 20,
};

// A frame from the backend, checked and in host order, and the player whom it names: an empty
// record if it names none. Both are valid until on_server_msg() returns.
struct ServerMsgFrame {
  const Comm_App_Frame* frame;
  const AccountRecord* account;
};

class IKytSdkPlugin {
 public:
  // The function that the plugin calls back, of the game or of interface/. It takes a record that
  // the plugin defines, and returns 0 when all went well.
  using Callback = int32_t (*)(void* record);

  // Registers the plugin with the plugin manager.
  explicit IKytSdkPlugin(KytSdkPluginId id);
  virtual ~IKytSdkPlugin() = default;
  IKytSdkPlugin(const IKytSdkPlugin&) = delete;
  IKytSdkPlugin& operator=(const IKytSdkPlugin&) = delete;

  // Called at each activation, so perhaps several times.
  virtual int32_t init(void* argument) = 0;

  // The plugin's header declares the type of `message`.
  virtual int32_t on_client_msg(void* message) = 0;
  virtual int32_t on_server_msg(const ServerMsgFrame& message) = 0;

  virtual int32_t update_conf() { return 0; }  // the configuration was replaced
  virtual void proc() {}
  virtual int32_t stop() { return 0; }  // the library is released
  virtual int32_t finish() = 0;         // the process ends: called by plugins/all_plugins.cpp

  KytSdkPluginId id() const { return id_; }

  bool is_inited() const { return inited_; }
  void set_inited() { inited_ = true; }
  void set_finished() { inited_ = false; }

  // A null callback changes nothing.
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
