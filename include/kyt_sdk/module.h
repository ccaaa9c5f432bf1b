// Processing modules. This header is for who builds one; a game needs nothing of it.
//
// A module is a shared library that takes over one feature. The backend sends it, and replaces it
// while the game runs. It shows one function, and is not linked against libkyt_sdk.so:
//
//   class Pbc : public kytsdk_so::KytsdkSoInf {
//     int32_t init(const char* config_path, kytsdk_so::KytsdkFactoryInf* sdk) override;
//     int32_t on_client_msg(void* message) override;
//     int32_t fini() override;
//   };
//
//   kytsdk_so::KytsdkSoInf* init_so() {
//     static Pbc pbc;
//     return &pbc;
//   }
//
// Build it with `c++ -shared -fPIC -fvisibility=hidden $(pkg-config --cflags kyt_sdk)`;
// examples/module/ has two whole ones. An entry of so_config_ in kyt_sdk_conf.xml names its file,
// its own configuration file, and the feature:
//
//   name_            on_client_msg() gets     its result            without the module
//   "uic"            UicClientMsg             0: taken              the built-in check judges
//   "pbc"            PbcPluginMsg             0: taken              the data is dropped
//   "light_feature"  LightFeaturePluginMsg    0: the buffer is set  the request fails
//   "uidc"           UidcCheckCategoryReq     the category, a byte  the game's proposal stands
//
// Life       init_so, init, plugin_init, any number of messages, fini. When the file changes, that
//            version ends and the next one begins: nothing in memory passes from one to the next.
// Settings   Of the files that the backend sends, some may come into force before the others have
//            arrived. Who sends a module that needs new settings puts both into one .zip.
// Threads    Messages come on the game's threads and on the library's, many at once, on stacks of
//            as little as 64 KiB. During init, update_conf and fini there is none: the feature is
//            without its module then, so be quick.
// Verdicts   A game counts on its callbacks coming one after the other, on one thread: the one that
//            calls on_server_msg, update_conf and fini. Give a text's verdict from those.
// Ownership  What a call gets is good until it returns, unless it says otherwise.
// Exceptions One that leaves init counts as a refusal; one that leaves a message, as if there were
//            no module.
// Statics    fini comes before they are destroyed, also when the game just exits. That holds for
//            those that are made by the end of the first message; make none later.
// Linking    The contract is the platform's C++ ABI, with its std::string and std::vector: nothing
//            here ever moves. Each version is loaded from a copy in memory, so it finds no
//            libraries beside its file. Hide all symbols but init_so: else the system may keep an
//            old version for good, and give its static objects to the new one.
#ifndef KYT_SDK_MODULE_H
#define KYT_SDK_MODULE_H

#ifndef __cplusplus
#error "This header is for C++."
#endif

#include <string>
#include <vector>

#include "light_feature.h"
#include "module_text_check.h"
#include "pbc.h"

namespace kytsdk_so {

// What the library does for a module
// ----------------------------------
// Any thread may use these, from init until fini returns. They stay the library's.

class KytsdkDataInf {
 public:
  virtual ~KytsdkDataInf() = default;

  // Sends up to 65327 bytes about a player to a service of the backend, through the data proxy
  // (20039) or the business proxy (20040). 0 when they are on their way; 50431260 without a player
  // or data, when there is no room, and before the link is up, as in the init at the game's start.
  virtual int32_t send_data_to_svr(const KytSdkAccount* account, uint32_t command,
                                   uint16_t data_len, const uint8_t* data, uint16_t server_type,
                                   uint16_t proxy_type) = 0;

  // Not supported: -1.
  virtual int32_t send_anti_data_to_client(const KytSdkAccount* account, uint16_t data_len,
                                           const uint8_t* data) = 0;
};

class KytsdkBillInf {
 public:
  virtual ~KytsdkBillInf() = default;

  // One line among the library's bills, with up to 64 integers and 4 strings of 512 characters.
  // `account` and `text` may be null.
  virtual void write_bill(const KytSdkAccount* account, int32_t log_type, const char* text,
                          const std::vector<int32_t>& integers,
                          const std::vector<std::string>& strings) = 0;
};

// Lines for the library's log, as printf() takes them.
class KytsdkLogInf {
 public:
  virtual ~KytsdkLogInf() = default;

  virtual void log_trace(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
  virtual void log_debug(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
  virtual void log_info(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
  virtual void log_error(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
  virtual void log_fatal(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
};

// Counters that go to the backend with the library's own, and start again from 0 with each report.
// 0, or -1 when there is no room for one more.
class KytsdkMonitorInf {
 public:
  virtual ~KytsdkMonitorInf() = default;

  // A negative delta subtracts.
  virtual int32_t add_stat(uint32_t item_id, uint32_t game_id, int32_t sub_id, int32_t delta) = 0;
  virtual int32_t add_stat_one(uint32_t item_id, uint32_t game_id, int32_t sub_id) = 0;
  virtual int32_t set_stat(uint32_t item_id, uint32_t game_id, int32_t sub_id, uint32_t value) = 0;
};

class KytsdkFactoryInf {
 public:
  virtual ~KytsdkFactoryInf() = default;

  virtual KytsdkDataInf* get_data() = 0;
  virtual KytsdkBillInf* get_bill() = 0;
  virtual KytsdkLogInf* get_log() = 0;
  virtual KytsdkMonitorInf* get_monitor() = 0;
};

// What a module is handed
// -----------------------

struct KYT_SDK_PACKED LightFeaturePluginMsg {
  enum Type : uint32_t { kGetFeature = 2 };

  const KytSdkLightFeatureUserInfo* user_info;
  const char* client_version;  // never null
  const KytSdkUserExtData* user_ext_data;
  Type msg_type;
  LightFeatureBuf* feature_buf;  // to be filled, within the lengths that it comes with
};

struct KYT_SDK_PACKED PbcPluginMsg {
  enum Type : uint32_t { kProtoData = 0, kPlaintextLog = 1 };

  Type msg_type;
  const void* record;  // the game's KytSdkPbcProtoData or KytSdkPbcPlaintextLog, and its data
};

// What the game knows of a player and of something that the player wrote.
struct KYT_SDK_PACKED UidcCheckCategoryReq {
  uint32_t check_ret;  // the category that the game proposes
  uint32_t evil_type;
  const char* evil_desc;
  uint32_t unused;
  uint32_t scene_id;
  uint32_t data_len;
  const char* data;     // the player's profile
  uint64_t for_module;  // the game's own
};

struct KYT_SDK_PACKED FrameAddress {
  uint16_t service_type;
  uint32_t service_id;
};

// The head of a frame from the backend, in host order. The frame's data follows without a gap.
struct KYT_SDK_PACKED FrameHead {
  uint32_t frame_len;  // of head and data
  uint32_t options;
  uint32_t command;
  uint32_t uin;
  FrameAddress sender;
  FrameAddress receiver;
  FrameAddress proxy;
  uint32_t transaction_id;
  uint32_t backfill_transaction_id;
  uint32_t process_handler;
  uint32_t sender_ip;
};

struct ServerMsgFrame {
  const FrameHead* frame;
  const KytSdkAccount* account;  // the player whom it names; all 0 for none
};

// What a module is
// ----------------
// Each function returns 0 when all went well. The library never deletes the object.

class KytsdkSoInf {
 public:
  virtual ~KytsdkSoInf() = default;

  // The game has asked for the feature, now or before this version came. Only "uic" gets data,
  // which it may keep: see module_text_check.h.
  virtual int32_t plugin_init(void* /*init_data*/) { return 0; }

  // `config_path` is that of the module's own file, as fopen() takes it; empty if none is named.
  // A module that refuses gets fini and nothing else.
  virtual int32_t init(const char* config_path, KytsdkFactoryInf* sdk) = 0;

  // Once, and last. Give the verdicts that you owe, and end your threads: the code goes next.
  virtual int32_t fini() = 0;

  // Only "uic" gets any: the commands 25000014, 20140064, 28000002 and 300016.
  virtual int32_t on_server_msg(const ServerMsgFrame* /*message*/) { return 0; }

  virtual int32_t on_client_msg(void* message) = 0;

  virtual int32_t reserved() { return 0; }  // never called

  // The backend has replaced files, perhaps this one. A module that refuses stays in use.
  virtual int32_t update_conf(const char* /*config_path*/) { return 0; }
};

}  // namespace kytsdk_so

KYT_SDK_BEGIN_DECLARATIONS

// The module defines it. Null is a refusal.
kytsdk_so::KytsdkSoInf* init_so();

KYT_SDK_END_DECLARATIONS

#endif
