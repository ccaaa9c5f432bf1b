// Processing modules. This header is for those who build one: a game needs nothing of it.
//
// A module is a shared library that takes over one feature of the library. The backend sends the
// module, and replaces it while the game runs. A module exports one function, and is not linked
// against libkyt_sdk.so:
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
// Build it with `c++ -shared -fPIC -fvisibility=hidden $(pkg-config --cflags kyt_sdk)`. The folder
// module/ of the examples has two whole modules (kyt_sdk.h says where it is installed). An entry of
// so_config_ in kyt_sdk_conf.xml names the module's file, its own configuration file, and the
// feature:
//
//   name_            on_client_msg() gets     its result            without the module
//   "uic"            UicClientMsg             0: taken              the built-in check judges
//   "pbc"            PbcPluginMsg             0: taken              the data is dropped
//   "light_feature"  LightFeaturePluginMsg    0: the buffer is set  the request fails
//   "uidc"           UidcCheckCategoryReq     the category, a byte  the game's proposal stands
//
// If the setting uidc_so_in_use_ is 0, a module for "uidc" gets no messages, and the game's
// proposal stands.
//
// Life       The library calls init_so, and then init. As soon as the game has asked for the
//            feature, plugin_init follows, and then on_client_msg any number of times. The last
//            call is fini. When the module's file changes, the old version ends first, and then the
//            new one begins. What the old one had in memory is gone.
// Settings   When the backend sends several files, some may come into force before the others have
//            arrived. So if a new module needs new settings, the backend has to send both in one
//            .zip.
// Threads    Messages come on threads of the game and of the library, many at once, on stacks of as
//            little as 64 KiB. No message comes during init, update_conf and fini. The feature has
//            no module at that time, so be quick.
// Verdicts   A game expects its callbacks on one thread, one after the other. The library calls
//            on_server_msg and update_conf on that thread, and also fini when it replaces or
//            withdraws the module: give the verdicts on texts there. A verdict that you give on
//            another thread reaches the game on that thread, perhaps beside another callback. When
//            the library is released, fini may come on any thread, and the game gets no more
//            verdicts.
// Ownership  What a function gets is good until it returns, unless its comment says otherwise.
// Exceptions If an exception leaves init, the library works without the module. If one leaves a
//            message, the library handles that message as if there were no module. Let none leave
//            the constructor of a global object: the system's loader would stay locked, and the
//            library and the game would hang.
// Statics    fini comes before the module's static objects are destroyed, also when the game just
//            exits. This holds for the static objects that exist when init returns, such as `pbc`
//            above. Make none later, inside a function for example: a later one may be destroyed
//            before fini.
// Linking    Module and library use the platform's C++ ABI, with its std::string and std::vector.
//            So nothing in this header ever moves. Each version is loaded from a copy in memory,
//            and finds no libraries beside its file. Hide all symbols but init_so: otherwise the
//            system may keep an old version for good, and give its static objects to the new one.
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
// Any thread may use these objects, from init until fini returns. They belong to the library.

class KytsdkDataInf {
 public:
  virtual ~KytsdkDataInf() = default;

  // Sends up to 65327 bytes about a player to a service of the backend. `proxy_type` is 20039 for
  // the data proxy, and 20040 for the business proxy. The provider has the numbers of the commands
  // and of the services (`server_type`).
  //
  // Returns 0 when the bytes are on their way. Returns 50431260 without a player or data, when
  // there is no room, and before the link to the backend exists, as in the module's init when the
  // game starts.
  virtual int32_t send_data_to_svr(const KytSdkAccount* account, uint32_t command,
                                   uint16_t data_len, const uint8_t* data, uint16_t server_type,
                                   uint16_t proxy_type) = 0;

  // Not supported: returns -1.
  virtual int32_t send_anti_data_to_client(const KytSdkAccount* account, uint16_t data_len,
                                           const uint8_t* data) = 0;
};

class KytsdkBillInf {
 public:
  virtual ~KytsdkBillInf() = default;

  // Writes a line into the bills, the library's second log, which has a line for each event. The
  // line gets up to 64 integers and 4 strings of 512 bytes. `log_type` is a number of your choice
  // that tells your lines apart. `account` and `text` may be null.
  //
  // The operator's setting bill_output_ says where bills go. By default it is 0, and nothing is
  // written.
  virtual void write_bill(const KytSdkAccount* account, int32_t log_type, const char* text,
                          const std::vector<int32_t>& integers,
                          const std::vector<std::string>& strings) = 0;
};

// Writes lines into the library's log. The arguments are those of printf().
class KytsdkLogInf {
 public:
  virtual ~KytsdkLogInf() = default;

  virtual void log_trace(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
  virtual void log_debug(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
  virtual void log_info(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
  virtual void log_error(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
  virtual void log_fatal(const char* format, ...) __attribute__((format(printf, 2, 3))) = 0;
};

// Counters that the library reports to the backend, together with the library's own counters. After
// each report they begin again at 0. Each combination of the three ids has a counter of its own:
// pass 0 for a `sub_id` that you don't need. The functions return 0, or -1 when there is no room
// for another counter.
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
  LightFeatureBuf* feature_buf;  // fill it, within the lengths that stand in it
};

struct KYT_SDK_PACKED PbcPluginMsg {
  enum Type : uint32_t { kProtoData = 0, kPlaintextLog = 1 };

  Type msg_type;
  const void* record;  // the game's KytSdkPbcProtoData or KytSdkPbcPlaintextLog, and the data
};

// What the game knows of a player and of a text that the player has written.
struct KYT_SDK_PACKED UidcCheckCategoryReq {
  uint32_t check_ret;  // the category that the game proposes
  uint32_t evil_type;
  const char* evil_desc;
  uint32_t unused;
  uint32_t scene_id;
  uint32_t data_len;
  const char* data;     // the player's profile
  uint64_t for_module;  // a number that the game passes to the module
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
  const KytSdkAccount* account;  // the player whom the frame concerns, or all 0
};

// What a module is
// ----------------
// Return 0 when all went well. The library never deletes the object.

class KytsdkSoInf {
 public:
  virtual ~KytsdkSoInf() = default;

  // The game has asked for the feature, now or before this version came. Only a module for "uic"
  // gets data here, and may keep them: see module_text_check.h.
  //
  // If plugin_init returns anything but 0, the game's getter may return null. When the game calls
  // that getter again, plugin_init may come again.
  virtual int32_t plugin_init(void* /*init_data*/) { return 0; }

  // `config_path` is the path of the module's own configuration file, as fopen() takes it, or empty
  // if the settings name no such file. If init returns anything but 0, the library calls fini, and
  // works without the module.
  virtual int32_t init(const char* config_path, KytsdkFactoryInf* sdk) = 0;

  // Comes once, as the last call. Give the verdicts that you owe (see Verdicts above), and end your
  // threads, since the library may then unload the code.
  virtual int32_t fini() = 0;

  // Only a module for "uic" gets messages of the backend: the answers about one text (the command
  // 25000014) and about several texts (20140064), and two commands that only such modules know
  // (28000002 and 300016).
  virtual int32_t on_server_msg(const ServerMsgFrame* /*message*/) { return 0; }

  virtual int32_t on_client_msg(void* message) = 0;

  virtual int32_t reserved() { return 0; }  // never called

  // The backend has replaced files, perhaps the module's configuration file. The module stays in
  // use, whatever it returns.
  virtual int32_t update_conf(const char* /*config_path*/) { return 0; }
};

}  // namespace kytsdk_so

KYT_SDK_BEGIN_DECLARATIONS

// The module defines this function. If it returns null, the library works without the module.
kytsdk_so::KytsdkSoInf* init_so();

KYT_SDK_END_DECLARATIONS

#endif
