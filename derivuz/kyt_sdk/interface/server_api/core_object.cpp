// The two core objects of include/kyt_sdk/server_api.h. Their functions report each call to the
// integration checker, and then call the anti-cheat table that other games get.
//
// Any thread of the game may call them, also while another thread starts the library. Apart from
// the arrays of get_packet_v1(), the threads share only the pointer `anti`. A thread that finds it
// null starts the anti-cheat feature and sets the pointer. Two threads may do so at once: the
// feature starts only once, and has only one table.
#include <atomic>
#include <mutex>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/interface/anti_cheat/anti_cheat.h"
#include "derivuz/kyt_sdk/interface/anti_cheat/game_channel.h"
#include "derivuz/kyt_sdk/interface/at_edge.h"
#include "derivuz/kyt_sdk/interface/server_api/game_records.h"
#include "derivuz/kyt_sdk/interface/server_api/waiting_packets.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/checker/server_calls.h"

namespace kyt_sdk_impl {
namespace {

namespace checker = KytSdkIntegrateCheckTool;

std::atomic<const KytSdkAntiInterf*> anti{nullptr};  // null until the feature has started

void start_anti_cheat() {
  constexpr KytSdkAntiInitInfo callbacks = {yuf_sdk_server_send_data_to_client};
  const auto* const table = at_edge([&] {
    // This callback takes no lock of the game, so packets needn't wait for a pass.
    const int32_t result = kyt_sdk_gs_channel_init(callbacks.send_data_to_client_, true);
    return result == 0 ? kyt_sdk_anti_init(&callbacks) : nullptr;
  });
  if (table) anti = table;
}

// Returns whether the anti-cheat feature has started. A game asks for its core object only once,
// perhaps before it starts the library, or while there is no memory for the feature. So each call
// of the object tries again to start the feature.
bool has_anti_table() {
  if (!anti && KytSdkFramework::if_init_succ()) start_anti_cheat();
  return anti;
}

// The two versions have different records for a player. These functions return the record that has
// the text in an array.
const YufSdkAccount& in_arrays(const YufSdkAccount& player) { return player; }
YufSdkAccount in_arrays(const YufSdkAccountV1& player) {
  return KytSdkAccountAdapter::set_account_from_fields(player);
}

template <class Account, class AddInfo>
int32_t add_player(const Account* given, const AddInfo* info) {
  if (!has_anti_table() || !given || !info) return kBadRecord;
  return at_edge([&] {
    const YufSdkAccount& player = in_arrays(*given);
    char role_name[sizeof(YufSdkPlayerAddInfo::role_name)] = "";
    if (const char* const text = info->role_name) QOL_LIB::bounded_strcpy(role_name, text);
    checker::on_yuf_sdk_server_add_player(player, role_name);
    KytSdkAddUserExInfo user = {account_of(player), 0, role_name, nullptr};
    return anti.load()->add_user(&user);
  });
}

template <class Account>
int32_t keep_alive_player(const Account* given) {
  if (!has_anti_table() || !given) return kBadRecord;
  return at_edge([&] {
    const YufSdkAccount& player = in_arrays(*given);
    checker::on_yuf_sdk_server_keep_alive_player(player);
    const KytSdkAddUserExInfo user = {account_of(player), 0, nullptr, nullptr};
    return anti.load()->tick_user(&user);
  });
}

template <class Account>
int32_t delete_player(const Account* given) {
  if (!has_anti_table() || !given) return kBadRecord;
  return at_edge([&] {
    const YufSdkAccount& player = in_arrays(*given);
    checker::on_yuf_sdk_server_delete_player(player);
    const KytSdkDelUserInfo user = {account_of(player), nullptr};
    return anti.load()->del_user(&user);
  });
}

int32_t send_packet(const YufSdkAccount& player, const uint8_t* bytes, uint32_t length) {
  return at_edge([&] {
    checker::on_yuf_sdk_server_send_packet(player, bytes, length);
    KytSdkRecvDataInfo packet = {account_of(player), length, bytes, nullptr};
    if (length <= YUF_SDK_MAX_PACKET_LEN) return anti.load()->recv_data_from_client(&packet);
    SDK_LOG_PLAYER_LIMITED(kLogError, KytSdkAccountAdapter::from_public(packet.account_),
                           "packet is too long, packet_len_: %d", length);
    return kBadRecord;
  });
}

int32_t on_packet_received(const YufSdkServerPacket* packet) {
  if (!has_anti_table() || !packet) return kBadRecord;
  return send_packet(packet->account, packet->packet, packet->packet_len);
}

int32_t on_packet_received_v1(const YufSdkServerPacketV1* packet) {
  if (!has_anti_table() || !packet || !packet->account || !packet->packet) return kBadRecord;
  // send_packet() would refuse such a packet, too, but only after a report of its first 2048 bytes.
  // The other version's record always has that many. Here, a wrong length would make the report
  // read behind the game's memory.
  if (packet->packet_len > YUF_SDK_MAX_PACKET_LEN) return kBadRecord;
  return send_packet(in_arrays(*packet->account), packet->packet, packet->packet_len);
}

int32_t get_packet(YufSdkServerPacketList* list) {
  if (!list) return kBadRecord;
  list->packet_cnt = 0;  // a game that overlooks a failure must not send the last packets again
  if (!has_anti_table()) return kBadRecord;
  return at_edge([&] {
    yuf_sdk_server_get_packet(list);
    checker::on_yuf_sdk_server_get_packet({list->packets, list->packet_cnt});
    return 0;
  });
}

int32_t get_packet_v1(YufSdkServerPacketListV1* list) {
  static YufSdkServerPacketList fetched;
  static YufSdkAccountV1 accounts[YUF_SDK_MAX_PACKET_CNT];
  static YufSdkServerPacketV1 packets[YUF_SDK_MAX_PACKET_CNT];
  static std::mutex mutex;  // guards the arrays above

  if (!list) return kBadRecord;
  *list = {0, packets};
  return at_edge([&] {
    const std::lock_guard guard(mutex);
    get_packet(&fetched);
    for (uint32_t i = 0; i < fetched.packet_cnt; ++i) {
      const YufSdkServerPacket& packet = fetched.packets[i];
      const YufSdkAccount& player = packet.account;
      accounts[i] = {player.account, player.account_type, player.plat_id, player.game_id,
                     player.world_id};
      packets[i] = {&accounts[i], packet.packet_len, packet.packet};
    }
    list->packet_cnt = fetched.packet_cnt;
    return 0;
  });
}

}  // namespace
}  // namespace kyt_sdk_impl

using namespace kyt_sdk_impl;

const YufSdkServerAntiCheatCore* __yuf_sdk_server_get_anti_cheat_core_object() {
  static constexpr YufSdkServerAntiCheatCore core = {add_player, keep_alive_player, delete_player,
                                                     on_packet_received, get_packet};
  start_anti_cheat();
  return &core;
}

const YufSdkServerAntiCheatCoreV1* __yuf_sdk_server_get_anti_cheat_core_object_v1() {
  static constexpr YufSdkServerAntiCheatCoreV1 core = {add_player, keep_alive_player, delete_player,
                                                       on_packet_received_v1, get_packet_v1};
  start_anti_cheat();
  return &core;
}

const YufSdkServerAntiCheatCore* __wezo_sdk_server_get_anti_cheat_core_object() {
  return __yuf_sdk_server_get_anti_cheat_core_object();
}
