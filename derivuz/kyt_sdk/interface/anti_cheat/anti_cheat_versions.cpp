// The exports of include/kyt_sdk/anti_cheat_versions.h.
//
// Each version has a struct below that describes it. The records of the versions differ in their
// members, so the templates test which members a record has, and use these.
#include "include/kyt_sdk/anti_cheat_versions.h"

#include <atomic>
#include <cstring>
#include <optional>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/interface/anti_cheat/anti_cheat.h"
#include "derivuz/kyt_sdk/interface/anti_cheat/players.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "include/kyt_sdk/punishment.h"

using namespace kyt_sdk_impl;

namespace {

// What a version has unless it says otherwise. kName is the version's name in the log.
//
// `Self` is there so that each version has its own `send_to_game`: without it, versions 3 and 4
// would share one, since their packets have the same type.
template <class Self, class Packet>
struct Version {
  using SendData = Packet;
  static constexpr auto set_account = KytSdkAccountAdapter::set_account;

  // The callback that the game gave last. It is set before the plugins are activated, so it is
  // never null when a packet comes.
  static inline std::atomic<int32_t (*)(const Packet* packet)> send_to_game{nullptr};
};

struct V0 : Version<V0, KytSdkSendDataInfoV0> {
  static constexpr char kName[] = "v0";
};
struct Ex : Version<Ex, KytSdkSendDataInfoEx> {
  static constexpr char kName[] = "v1";  // not kyt_sdk_get_anti_interf_v1(), which is V6
};
struct Ex2 : Version<Ex2, KytSdkSendDataInfoEx2> {
  static constexpr char kName[] = "v2";
};
struct V3 : Version<V3, KytSdkSendDataInfoV3> {
  static constexpr char kName[] = "v3";
};
struct V3Ex : V3 {  // has the same callback as V3, but also knows players on PCs
  static constexpr char kName[] = "v3_ex";
  static constexpr auto set_account = KytSdkAccountAdapter::set_account_ex;
};
struct V4 : Version<V4, KytSdkSendDataInfoV3> {
  static constexpr char kName[] = "v4";
};
struct V6 : Version<V6, KytSdkSendDataInfoV6> {  // versions 1 and 6, with accounts, not openids
  static constexpr char kName[] = "v6";
};

// Returns the player whom the record names. Returns nothing for null, or if the openid is wrong.
template <class V, class Record>
std::optional<KytSdkAccount> account_of(const Record* record, const char* operation) {
  if (!record) return {};
  if constexpr (requires { record->account; }) {
    return record->account;
  } else {
    uint8_t plat_id = 0;
    uint32_t world_id = 0;
    uint64_t role_id = 0;
    if constexpr (requires { record->plat_id; }) plat_id = record->plat_id;
    if constexpr (requires { record->role_id; }) {
      world_id = record->world_id;  // the records of ex have a world, too, but it isn't used
      role_id = record->role_id;
    }
    AccountRecord account;
    const int32_t result = V::set_account(record->openid, KytSdkFramework::get_game_id(), plat_id,
                                          world_id, role_id, &account);
    if (result == 0) return KytSdkAccountAdapter::to_public(account);
    SDK_LOG_BARE_LIMITED(kLogError, "[kyt_sdk_impl::kyt_sdk_%s_%s] fail to fill account, ret: %d",
                         operation, V::kName, result);
    return {};
  }
}

template <class V, class Record>
int32_t add_user(const Record* record) {
  return at_edge([&]() -> int32_t {
    const auto account = account_of<V>(record, "add_user");
    if (!account) return kInvalidCall;
    KytSdkAddUserExInfo player = {*account, record->client_ip, record->role_name, nullptr};
    return kyt_sdk_add_user_ex(&player);
  });
}

template <class V, class Record>
int32_t tick_user(const Record* record) {
  return at_edge([&]() -> int32_t {
    const auto account = account_of<V>(record, "tick_user");
    if (!account) return kInvalidCall;
    const KytSdkAddUserExInfo player = {*account, record->client_ip, record->role_name, nullptr};
    return kyt_sdk_tick_user(&player);
  });
}

template <class V, class Record>
int32_t del_user(const Record* record) {
  return at_edge([&]() -> int32_t {
    const auto account = account_of<V>(record, "del_user");
    if (!account) return kInvalidCall;
    const KytSdkDelUserInfo player = {*account, nullptr};
    return kyt_sdk_del_user(&player);
  });
}

template <class V, class Record>
int32_t recv_data_from_client(const Record* record) {
  return at_edge([&]() -> int32_t {
    const auto account = account_of<V>(record, "recv_data_from_client");
    if (!account) return kInvalidCall;
    KytSdkRecvDataInfo packet = {*account, record->anti_data_len, record->anti_data, nullptr};
    return kyt_sdk_recv_data_from_client(&packet);
  });
}

template <int32_t kAnswer>
int32_t constant(const void*) {
  return kAnswer;
}

// Deciphers nothing: it does what recv_data_from_client() does, but always returns 1, as
// include/kyt_sdk/anti_cheat_versions.h promises.
template <class V, class Record>
int32_t decrypt_pkg(const Record* record) {
  return at_edge_or(1, [&] {
    if (!record) {
      SDK_LOG_BARE_LIMITED(
          kLogError, "[kyt_sdk_impl::kyt_sdk_decrypt_pkg_%s] invalid param, decrypt_pkg_info=(nil)",
          V::kName);
    }
    recv_data_from_client<V>(record);
    return 1;
  });
}

// Two members of these tables, constant_0 and constant_1, do nothing but return their number.
template <class V, class Table>
constexpr Table kTable = {add_user<V>, del_user<V>,    recv_data_from_client<V>,
                          constant<0>, decrypt_pkg<V>, constant<1>};

// Gives the game a packet for a client, in the version's own record.
template <class V>
int32_t send_data_to_client(const KytSdkAntiSendDataInfo* data) {
  typename V::SendData packet = {};
  if constexpr (requires { packet.account; }) {
    packet.account = data->account;
  } else {
    const char* const openid = data->account.account_;
    packet.openid = {openid, static_cast<uint8_t>(strlen(openid))};
  }
  if constexpr (requires { packet.plat_id; })
    packet.plat_id = static_cast<uint8_t>(data->account.plat_id_);
  if constexpr (requires { packet.role_id; }) {
    packet.world_id = data->account.world_id_;
    packet.role_id = data->account.role_id_;
  }
  packet.anti_data_len = static_cast<uint16_t>(data->anti_data_len);
  packet.anti_data = data->anti_data;
  return V::send_to_game.load()(&packet);
}

// Activates the plugins behind `table`, and returns it. Returns null if a callback is missing or a
// plugin can't be activated.
template <class V, class InitInfo, class Table>
const Table* get_interf(const InitInfo* callbacks, const Table& table,
                        const char* function = calling_function()) {
  const auto get = [&]() -> const Table* {
    if constexpr (requires { callbacks->punish_user_; }) {
      if (!callbacks || !callbacks->punish_user_ || !callbacks->send_data_to_client_) {
        SDK_LOG_AS_LIMITED(kLogError, function, "init anti interface error: invalid arg");
        return nullptr;
      }
    }
    if (!callbacks || !callbacks->send_data_to_client_) {
      SDK_LOG_AS_LIMITED(kLogError, function, "invalid args, init_data=%p",
                         static_cast<const void*>(callbacks));
      return nullptr;
    }
    V::send_to_game = callbacks->send_data_to_client_;
    const auto callback = reinterpret_cast<const void*>(callbacks->send_data_to_client_);
    if (!init_anti_cheat(send_data_to_client<V>, callback, function)) return nullptr;
    if constexpr (requires { callbacks->punish_user_; }) {
      const KytSdkPunishInitInfo punishment = {callbacks->punish_user_};
      if (kyt_sdk_init_punish_inf(&punishment) != 0) return nullptr;
    }
    return &table;
  };
  return at_edge(get, function);
}

constexpr KytSdkAntiInterfV6 kTableV6 = {
    .v1 = {add_user<V6>, kyt_sdk_del_user, constant<0>, decrypt_pkg<V6>, constant<1>, constant<0>},
    .tick_user = kyt_sdk_tick_user,
};

}  // namespace

const KytSdkAntiInterfV0* kyt_sdk_get_anti_interf_v0(const KytSdkAntiInitInfoV0* callbacks) {
  return get_interf<V0>(callbacks, kTable<V0, KytSdkAntiInterfV0>);
}

const KytSdkAntiInterfEx* kyt_sdk_get_anti_interf_ex(const KytSdkAntiInitInfoEx* callbacks) {
  return get_interf<Ex>(callbacks, kTable<Ex, KytSdkAntiInterfEx>);
}

const KytSdkAntiInterfEx* kyt_sdk_get_anti_interf_ex2(const KytSdkAntiInitInfoEx2* callbacks) {
  return get_interf<Ex2>(callbacks, kTable<Ex2, KytSdkAntiInterfEx>);
}

const KytSdkAntiInterfV3* kyt_sdk_get_anti_interf_v3(const KytSdkAntiInitInfoV3* callbacks) {
  return get_interf<V3>(callbacks, kTable<V3, KytSdkAntiInterfV3>);
}

const KytSdkAntiInterfV3Ex* kyt_sdk_get_anti_interf_v3_ex(const KytSdkAntiInitInfoV3* callbacks) {
  static constexpr KytSdkAntiInterfV3Ex table = {
      add_user<V3Ex>, tick_user<V3Ex>,   del_user<V3Ex>, recv_data_from_client<V3Ex>,
      constant<0>,    decrypt_pkg<V3Ex>, constant<1>};
  return get_interf<V3Ex>(callbacks, table);
}

const KytSdkAntiInterfV4* kyt_sdk_get_anti_interf_v4(const KytSdkAntiInitInfoV3* callbacks) {
  return get_interf<V4>(callbacks, kTable<V4, KytSdkAntiInterfV4>);
}

const KytSdkAntiInterfV6* kyt_sdk_get_anti_interf_v6(const KytSdkAntiInitInfoV6* callbacks) {
  return get_interf<V6>(callbacks, kTableV6);
}

const KytSdkAntiInterfV1* kyt_sdk_get_anti_interf_v1(const KytSdkAntiInitInfoV6* callbacks) {
  return get_interf<V6>(callbacks, kTableV6.v1);
}
