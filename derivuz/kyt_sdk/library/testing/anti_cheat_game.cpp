// A game server that was built for one of the anti-cheat tables:
//
//   anti_cheat_game GETTER BACKEND
//
// Ann logs in, sends a packet through each function that takes packets, waits for what the backend
// sends, and leaves. The output says what the functions returned and what the callbacks got:
//
//   add:0 recv:0 down:Ann/5 del:0
#include <kyt_sdk/anti_cheat_versions.h>
#include <kyt_sdk/kyt_sdk.h>

#include <chrono>
#include <cstdio>
#include <cstring>
#include <functional>
#include <map>
#include <string>
#include <thread>
#include <type_traits>

namespace {

// The packet begins with a NUL, so its length is taken as sizeof(kPacket) - 1; strlen() would give
// 0.
constexpr char kPacket[] = "\0\0\0\1\0\x16\0\0\0\7\0\0\0\0\0\0\0\0\0\0up";

// game_of() sets a flag for each callback that it registers, the callback clears it, and play()
// waits until both are false. They are plain bools, so the callbacks must run on the thread that
// calls proc().
bool expects_packet = false;
bool expects_punishment = false;

// Returns a record about Ann. The tables have different records: each member that a record has gets
// the same value in all of them.
template <class Record>
Record record_of_ann() {
  constexpr KytSdkAccount kAnn = {"Ann", KYT_SDK_ACCOUNT_OPENID, 7, 4, 5, 0, 6, {}};
  const auto* const packet = reinterpret_cast<const uint8_t*>(kPacket);
  Record record;
  // Members that aren't set below hold nonsense: the library must not read them.
  memset(static_cast<void*>(&record), 0x55, sizeof(record));
  // The length is 3, so the name is Ann; if the library looked for the NUL instead, the longer
  // name could show in the output. Here and below, `if constexpr` drops the members that this type
  // of record lacks.
  if constexpr (requires { record.openid; }) record.openid = {"Ann, without an end", 3};
  if constexpr (requires { record.plat_id; }) record.plat_id = 7;
  if constexpr (requires { record.world_id; }) record.world_id = 5;
  if constexpr (requires { record.role_id; }) record.role_id = 6;
  if constexpr (requires { record.account; }) record.account = kAnn;
  if constexpr (requires { record.account_; }) record.account_ = kAnn;
  if constexpr (requires { record.client_ip; }) record.client_ip = 8;
  if constexpr (requires { record.client_ip_; }) record.client_ip_ = 8;
  if constexpr (requires { record.role_name; }) record.role_name = "Ann the Brave";
  if constexpr (requires { record.role_name_; }) record.role_name_ = "Ann the Brave";
  if constexpr (requires { record.anti_data; }) record.anti_data = packet;
  if constexpr (requires { record.anti_data_; }) record.anti_data_ = packet;
  if constexpr (requires { record.anti_data_len; }) record.anti_data_len = sizeof(kPacket) - 1;
  if constexpr (requires { record.anti_data_len_; }) record.anti_data_len_ = sizeof(kPacket) - 1;
  return record;
}

// Record may be const, as the table's function declares it. The const is removed for the local
// record, because that has to be filled in first.
template <class Record>
void call(const char* name, int32_t (*function)(Record*)) {
  auto record = record_of_ann<std::remove_const_t<Record>>();
  printf("%s:%d ", name, function(&record));
}

// This is made anew for the packet type of each table's callback. The data needn't end in a NUL,
// so it is printed by its length. A packet without a world gives "down:Ann" instead of
// "down:Ann/5".
template <class Packet>
int32_t send_to_client(const Packet* packet) {
  expects_packet = false;
  const uint32_t length = packet->anti_data_len;
  printf("%.*s:", static_cast<int>(length), reinterpret_cast<const char*>(packet->anti_data));
  if constexpr (requires { packet->account; }) {
    const KytSdkAccount account = packet->account;
    printf("%s/%u ", account.account_, account.world_id_);
  } else {
    printf("%.*s", packet->openid.openid_len, packet->openid.openid);
    if constexpr (requires { packet->world_id; }) printf("/%u", packet->world_id);
    printf(" ");
  }
  return 0;
}

int32_t punish(const KytSdkPunishInfo* order) {
  expects_punishment = false;
  printf("punish:%s/%u ", order->account.account_, order->punish_mode);
  return 0;
}

// Logs in before it sends anything. A step whose function the table lacks is left out, so the
// output differs from table to table.
template <class Table>
void log_in_and_send(const Table& table) {
  if constexpr (requires { table.add_user; }) call("add", table.add_user);
  if constexpr (requires { table.tick_user; }) call("tick", table.tick_user);
  if constexpr (requires { table.constant_0; })
    printf("constants:%d,%d ", table.constant_0("?"), table.constant_1("?"));
  if constexpr (requires { table.recv_data_from_client; })
    call("recv", table.recv_data_from_client);
  if constexpr (requires { table.decrypt_pkg; }) call("decrypt", table.decrypt_pkg);
}

using Proc = int32_t (*)();

template <class Table>
bool play(const Table* table, Proc proc) {
  if (!table) return false;
  // Some tables contain another one as `v1`. It takes its turn first, and Ann leaves it first,
  // too, so `del` can appear twice.
  if constexpr (requires { table->v1; }) log_in_and_send(table->v1);
  log_in_and_send(*table);
  // These are at most 10000 rounds with a sleep of 1 ms, so at least ten seconds. If a callback
  // still hasn't come, Ann leaves all the same: play() returns true, and only the output lacks
  // `down` or `punish`.
  for (int i = 0; i < 10000 && (expects_packet || expects_punishment); ++i) {
    proc();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  if constexpr (requires { table->v1; }) call("del", table->v1.del_user);
  if constexpr (requires { table->del_user; }) call("del", table->del_user);
  return true;
}

template <class Table, class Callbacks>
std::function<bool(Proc)> game_of(const Table* (*getter)(const Callbacks*)) {
  return [=](Proc proc) {
    Callbacks callbacks = {};
    callbacks.send_data_to_client_ = send_to_client;
    expects_packet = true;
    if constexpr (requires { callbacks.punish_user_; }) {
      callbacks.punish_user_ = punish;
      expects_punishment = true;
    }
    return play(getter(&callbacks), proc);
  };
}

// For getters that take no callbacks. Both flags stay false, so play() doesn't wait and never
// calls proc().
template <class Table>
std::function<bool(Proc)> game_of(const Table* (*getter)()) {
  return [=](Proc proc) { return play(getter(), proc); };
}

#define GAME(getter) \
  { #getter, game_of(kyt_sdk_get_##getter) }
// No getter runs while the map is built: main() calls only the one that the command line names.
const std::map<std::string, std::function<bool(Proc)>> kGames = {
    GAME(anti_interf),    GAME(anti_interf_v5),    GAME(anti_senior_interf), GAME(osa_inf),
    GAME(gs_channel_inf), GAME(anti_interf_v0),    GAME(anti_interf_ex),     GAME(anti_interf_ex2),
    GAME(anti_interf_v3), GAME(anti_interf_v3_ex), GAME(anti_interf_v4),     GAME(anti_interf_v1),
    GAME(anti_interf_v6),
};

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) return 2;
  const KytSdkInitInfo info = {nullptr, 1234, "token"};
  const KytSdkProxyDomainInfo domains = {arguments[2], arguments[2], nullptr, nullptr};
  const KytSdkCommInterf* const library = kyt_sdk_init_with_domain_and_proc_interf(&info, &domains);
  // If the library hasn't started, no getter is called. A null table gives 3, too, whereas an
  // unknown name makes at() throw.
  if (!library || !kGames.at(arguments[1])(library->proc)) return 3;
  return kyt_sdk_release_busi_interf();
}
