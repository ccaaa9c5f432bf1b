/*
 * Holds the getters that start parts of the anti-cheat feature and hand the game a table of
 * functions. A getter first activates the plugins its table needs, the channel for client packets,
 * the online status or both, and returns the table only if that worked; otherwise it logs the
 * reason and returns null. The tables are constants that outlive the call, so the game may keep
 * the pointer. The getters do their work inside at_edge().
 */
#include "derivuz/kyt_sdk/interface/anti_cheat/anti_cheat.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/anti_cheat/game_channel.h"
#include "derivuz/kyt_sdk/interface/anti_cheat/players.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"

namespace kyt_sdk_impl {

// Stops at the first plugin that fails, so the online status isn't tried if the channel can't
// start. `function` is passed on so that the log names the getter and not this helper.
bool init_anti_cheat(SendToGame send_data_to_client, const void* game_callback,
                     const char* function) {
  if (const int32_t result = kyt_sdk_gs_channel_init(send_data_to_client); result != 0) {
    SDK_LOG_AS_LIMITED(kLogError, function, "gs channel init fail, ret: %d", result);
    return false;
  }
  if (const int32_t result = kyt_sdk_osa_init(); result != 0) {
    SDK_LOG_AS_LIMITED(kLogError, function, "online status aware init fail, ret: %d", result);
    return false;
  }
  SDK_LOG_AS(kLogInfo, function, "[CheckPoint], init_anti successful, send_data_to_client_=%p",
             game_callback);
  return true;
}

namespace {

// Shared by the getters whose tables need both plugins; the type of the table is the only
// difference. It returns the address of `table`, so the caller must pass an object that lives on,
// never a temporary.
template <class Table>
const Table* anti_init(const KytSdkAntiInitInfo* callbacks, const Table& table,
                       const char* function) {
  if (!callbacks || !callbacks->send_data_to_client_) {
    SDK_LOG_AS_LIMITED(kLogError, function, "init anti interface fail, invalid args");
    return nullptr;
  }
  const SendToGame send = callbacks->send_data_to_client_;
  return init_anti_cheat(send, reinterpret_cast<const void*>(send), function) ? &table : nullptr;
}

// Shared by kyt_sdk_get_anti_senior_interf() and kyt_sdk_get_osa_inf(), so both return the same
// address. It has no function for packets from clients.
constexpr KytSdkOsaInterf kOnlineStatus = {kyt_sdk_add_user_ex, kyt_sdk_del_user,
                                           kyt_sdk_tick_user};

}  // namespace

const KytSdkAntiInterf* kyt_sdk_anti_init(const KytSdkAntiInitInfo* callbacks) {
  // Must be static, because its address goes to the game.
  static constexpr KytSdkAntiInterf table = {kyt_sdk_add_user_ex, kyt_sdk_del_user,
                                             kyt_sdk_recv_data_from_client, kyt_sdk_tick_user};
  return anti_init(callbacks, table, "kyt_sdk_impl::kyt_sdk_anti_init");
}

}  // namespace kyt_sdk_impl

using namespace kyt_sdk_impl;

const KytSdkAntiInterf* kyt_sdk_get_anti_interf(const KytSdkAntiInitInfo* callbacks) {
  return at_edge([&] { return kyt_sdk_anti_init(callbacks); });
}

const KytSdkAntiInterfV5* kyt_sdk_get_anti_interf_v5(const KytSdkAntiInitInfo* callbacks) {
  // Differs from the table of kyt_sdk_anti_init() in the first function, which is the v1 form of
  // adding a user.
  static constexpr KytSdkAntiInterfV5 table = {kyt_sdk_add_user_v1, kyt_sdk_del_user,
                                               kyt_sdk_recv_data_from_client, kyt_sdk_tick_user};
  return at_edge([&] { return anti_init(callbacks, table, "kyt_sdk_impl::kyt_sdk_anti_init_v5"); });
}

const KytSdkOsaInterf* kyt_sdk_get_anti_senior_interf() {
  // These games get no packets for their clients: this callback throws them away.
  constexpr KytSdkAntiInitInfo callbacks = {
      .send_data_to_client_ = [](const KytSdkAntiSendDataInfo*) -> int32_t { return 0; }};
  // `callbacks` may be a local variable: anti_init() takes the function pointer out of it and
  // passes on just that.
  return at_edge([&] {
    const KytSdkOsaInterf* const table =
        anti_init(&callbacks, kOnlineStatus, "kyt_sdk_impl::kyt_sdk_anti_senior_init");
    // Comes in addition to the line that anti_init() or init_anti_cheat() has logged with the
    // exact reason.
    if (!table) SDK_LOG_LIMITED(kLogError, "fail to init sdk for anti_interf");
    return table;
  });
}

// Needs no callback, since it leaves the channel alone and activates just the online status.
const KytSdkOsaInterf* kyt_sdk_get_osa_inf() {
  return at_edge([]() -> const KytSdkOsaInterf* {
    if (const int32_t result = kyt_sdk_osa_init(); result != 0) {
      SDK_LOG_LIMITED(kLogError, "online status aware init fail, ret=%d", result);
      return nullptr;
    }
    SDK_LOG(kLogInfo, "[CheckPoint], init osa plugin successful");
    return &kOnlineStatus;
  });
}

const KytSdkGsChannelInterf* kyt_sdk_get_gs_channel_inf(const KytSdkAntiInitInfo* callbacks) {
  static constexpr KytSdkGsChannelInterf table = {kyt_sdk_recv_data_from_client};
  // The return type is spelled out because the lambda returns both a pointer and nullptr, from
  // which no common type could be deduced.
  return at_edge([&]() -> const KytSdkGsChannelInterf* {
    if (!callbacks || !callbacks->send_data_to_client_) {
      SDK_LOG_LIMITED(kLogError, "gs channel invalid init arg");
      return nullptr;
    }
    // Called directly, not through init_anti_cheat(), which would activate the online status as
    // well.
    const int32_t result = kyt_sdk_gs_channel_init(callbacks->send_data_to_client_);
    if (result == 0) return &table;
    SDK_LOG_LIMITED(kLogError, "gs channel init fail, ret=%d", result);
    return nullptr;
  });
}
