// The native methods for players and their packets.
#include "derivuz/kyt_sdk/interface/anti_cheat/anti_cheat.h"

#include "derivuz/kyt_sdk/interface/java/sdk/family.h"

namespace kyt_sdk_impl::java {
namespace {

// The number is the index into Family::classes, so two callbacks of one family must not share it.
constexpr Callback kOnPacket = {"AntiSendDataToClient", 0};

int32_t init_anti(const SdkCall& call) {
  // This must come before kyt_sdk_anti_init(). A packet that the library sends before the object
  // and the classes are set would end in tell_game() with kNoGameFunction.
  call.prepare(kOnPacket, call.family.package.packet, call.family.package);
  const KytSdkAntiInitInfo callbacks = {
      call.callback<send_data_to_client_java, KytSdkAntiSendDataInfo>()};
  return call.family.anti.keep(kyt_sdk_anti_init(&callbacks), call.name);
}

// Reads the player of a request, and hands it to `pass_on`, which reads the other fields and calls
// the table. `what` names the request in the log.
template <class PassOn>
int32_t with_player(const SdkCall& call, jobject request, const char* what, PassOn pass_on) {
  // Without a kept table, the call fails before the request is read.
  const KytSdkAntiInterf* const anti = call.family.anti.get(call.name);
  if (!anti) return kHostCallFailed;
  FieldReader fields(call.env, request);
  const auto player = call.player_in(fields, what);
  return player ? pass_on(*anti, *player, fields) : kHostCallFailed;
}

// `member` selects the function of the table, so that adding and ticking a player read the same
// fields.
template <auto member>
int32_t report_online(const KytSdkAntiInterf& anti, const KytSdkAccount& player,
                      FieldReader& fields) {
  const uint64_t client_ip = fields.long_number("client_ip");
  const Copy role_name = fields.text("role_name");
  // `user` only points to the text of role_name, which lives until this function returns. The
  // reader is checked after this, just before the call.
  KytSdkAddUserExInfo user = {player, client_ip, role_name.c_str(), nullptr};
  return fields.ok() ? (anti.*member)(&user) : kHostCallFailed;
}

int32_t add_user(const SdkCall& call, jobject request) {
  return with_player(call, request, "add_user", report_online<&KytSdkAntiInterf::add_user>);
}

int32_t tick_user(const SdkCall& call, jobject request) {
  return with_player(call, request, "tick_user", report_online<&KytSdkAntiInterf::tick_user>);
}

// Needs no field besides the player, so the reader goes unused.
int32_t del_user(const SdkCall& call, jobject request) {
  return with_player(call, request, "del_user", [](auto& anti, auto& player, FieldReader&) {
    const KytSdkDelUserInfo user = {player, nullptr};
    return anti.del_user(&user) == 0 ? 0 : kHostCallFailed;  // one result for all failures
  });
}

int32_t recv_data(const SdkCall& call, jobject request) {
  return with_player(call, request, "recv_anti_data", [&](auto& anti, auto& player, auto& fields) {
    const Copy data = fields.bytes("anti_data");
    // Checked before the length, so that a failed read isn't logged as an empty packet. Both cases
    // return kHostCallFailed.
    if (!fields.ok()) return kHostCallFailed;
    if (data.length == 0) {
      SDK_LOG_AS_LIMITED(kLogError, call.name, "invalid anti data info, anti_data=%p, len=0",
                         static_cast<const void*>(data.is_null ? nullptr : data.c_str()));
      return kHostCallFailed;
    }
    // The cast loses nothing, since a Java array has at most 2^31 - 1 elements. The packet points
    // into `data`, which must outlive the call below.
    KytSdkRecvDataInfo packet = {player, static_cast<uint32_t>(data.length),
                                 reinterpret_cast<const uint8_t*>(data.c_str()), nullptr};
    return anti.recv_data_from_client(&packet);
  });
}

}  // namespace

// The table reaches this through SdkCall::relay, which has already refused a null record and
// picked the family. A packet without data is refused before the VM is used, so the game's method
// isn't called for it.
int32_t send_data_to_client_java(Family& family, const KytSdkAntiSendDataInfo& packet) {
  if (!packet.anti_data || packet.anti_data_len == 0) {
    SDK_LOG_LIMITED(kLogError, "invalid args, anti_data=%p",
                    static_cast<const void*>(packet.anti_data));
    return kInvalidCall;
  }
  return tell_game(family, kOnPacket, packet.account, [&](FieldWriter& fields) {
    fields.bytes("anti_data", packet.anti_data, packet.anti_data_len)
        .bytes("user_ext_data", nullptr, 0);  // an empty array: packets have no such data
  });
}

// Each line makes two exports, here Java_kytsdk_jni_KytSdk_AntiInterfInit and
// Java_yufsdk_jni_YufSdk_AntiInterfInit. The names after the function stand for the Java objects
// that the method takes, so their number must match the function's parameters.
SDK_NATIVE(AntiInterfInit, init_anti)
SDK_NATIVE(AntiAddUser, add_user, player)
SDK_NATIVE(AntiTickUser, tick_user, player)
SDK_NATIVE(AntiDelUser, del_user, player)
SDK_NATIVE(AntiRecvDataFromClient, recv_data, packet)

}  // namespace kyt_sdk_impl::java
