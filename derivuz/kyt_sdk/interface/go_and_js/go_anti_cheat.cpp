// The functions with which a game in Go reports its players, and passes on the packets of their
// clients (include/kyt_sdk/host_languages.h).
#include "derivuz/kyt_sdk/interface/go_and_js/go_game.h"

using namespace kyt_sdk_impl;

namespace {

// Each function packs its flat arguments into the record of the anti-cheat table, and call() adds
// the extension and forwards it. go_kytsdk_init_anti_interf() has to succeed first, since call()
// returns kHostCallFailed while there is no table. Packets from clients go in through
// recv_data_from_client, but those that the library wants to send to a client end in the callback
// here.
constinit KeptTable<KytSdkAntiInterf> anti{"anti interf", "anti interface"};

int32_t kyt_sdk_send_data_to_client_go(const KytSdkAntiSendDataInfo*) {
  SDK_LOG_LIMITED(kLogError, "send anti data fail,go support not open!");
  return drop_for_go();
}

// Adds the extension to the record, and calls a function of the table with it.
template <class Function, class Record>
int32_t call(Function KytSdkAntiInterf::*member, Record record, const void* ext_data,
             uint32_t ext_data_len, const char* function = calling_function()) {
  const KytSdkAntiInterf* const table = anti.get(function);
  if (!table) return kHostCallFailed;
  KytSdkUserExtData extension;
  // An extension that can't be filled in ends the call before the table sees the player.
  if (!fill_extension(ext_data, ext_data_len, &extension)) return kInvalidCall;
  // `record` is a copy, and `extension` is local, so the pointer is valid only until the table's
  // function returns.
  record.user_ext_data_ = &extension;
  return (table->*member)(&record);
}

}  // namespace

int32_t go_kytsdk_init_anti_interf() {
  const KytSdkAntiInitInfo callbacks = {kyt_sdk_send_data_to_client_go};
  return anti.keep(kyt_sdk_get_anti_interf(&callbacks));
}

int32_t go_kytsdk_anti_add_user(KYT_SDK_GO_PLAYER, uint64_t client_ip, const char* role_name,
                                const void* ext_data, uint32_t ext_data_len) {
  // The nullptr is the place of the extension, which call() fills in.
  const KytSdkAddUserExInfo player = {GO_PLAYER_ACCOUNT, client_ip, role_name, nullptr};
  return call(&KytSdkAntiInterf::add_user, player, ext_data, ext_data_len);
}

int32_t go_kytsdk_anti_tick_user(KYT_SDK_GO_PLAYER, uint64_t client_ip, const char* role_name,
                                 const void* ext_data, uint32_t ext_data_len) {
  // The same record as for adding a player. Only the table's function differs.
  const KytSdkAddUserExInfo player = {GO_PLAYER_ACCOUNT, client_ip, role_name, nullptr};
  return call(&KytSdkAntiInterf::tick_user, player, ext_data, ext_data_len);
}

int32_t go_kytsdk_recv_anti_data(KYT_SDK_GO_PLAYER, uint32_t anti_data_len, const void* anti_data,
                                 const void* ext_data, uint32_t ext_data_len) {
  const KytSdkRecvDataInfo packet = {GO_PLAYER_ACCOUNT, anti_data_len,
                                     static_cast<const uint8_t*>(anti_data), nullptr};
  return call(&KytSdkAntiInterf::recv_data_from_client, packet, ext_data, ext_data_len);
}

int32_t go_kytsdk_anti_del_user(KYT_SDK_GO_PLAYER, const void* ext_data, uint32_t ext_data_len) {
  const KytSdkDelUserInfo player = {GO_PLAYER_ACCOUNT, nullptr};
  return call(&KytSdkAntiInterf::del_user, player, ext_data, ext_data_len);
}
