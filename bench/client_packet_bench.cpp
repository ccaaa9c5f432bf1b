// Measures how fast clients' packets of 300 bytes get from the game's call to the backend's socket,
// beside the same packets handed directly to the link, and beside a writer that sends them to that
// socket one by one.
//
// Two benchmarks are about the core object of the server API. One compares it with the table of
// functions that other games call, and one measures how long a game takes to fetch packets from it.
#include <benchmark/benchmark.h>

#include <memory>

#include "bench/link_rig.h"
#include "bench/seconds.h"
#include "commlib/ksb/runtime/byte_order.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/interface/server_api/waiting_packets.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/proto_proc_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/user_control_plugin.h"
#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/heads.ksb.h"
#include "include/kyt_sdk/anti_cheat.h"

namespace {

using namespace kyt_sdk_impl;
using namespace link_rig;

// These heads stand in front of a client's packet when it is sent to the backend. The packets that
// a benchmark hands directly to the link don't have them.
constexpr size_t kRequestHeads = sizeof(RecvDataFromSdkHead) + sizeof(CSChannelTransHead);

const KytSdkAntiInterfV5& anti_cheat() {
  static const KytSdkAntiInterfV5* const functions = [] {
    KytSdkChannelPlugin::instance();
    KytSdkUserControlPlugin::instance();
    KytSdkProtoProcPlugin::instance();
    KytSdkFramework::set_init_succ(true);
    const KytSdkAntiInitInfo callbacks = {[](const KytSdkAntiSendDataInfo*) { return 0; }};
    return kyt_sdk_get_anti_interf_v5(&callbacks);
  }();
  return *functions;
}

void send_to_table(const AccountRecord& account) {
  const Packet bytes = packet_of_now();
  KytSdkRecvDataInfo packet = {KytSdkAccountAdapter::to_public(account), sizeof(bytes),
                               bytes.data(), nullptr};
  while (anti_cheat().recv_data_from_client(&packet) != 0) wait_for_room();
}

void packets_per_second(benchmark::State& state) {
  compare_rates(state,
                {{"library", send_to_table}, {"link", send_to_link}, {"writer", write_to_socket}});
}
BENCHMARK(packets_per_second)->Arg(1)->Arg(8)->Arg(16)->Iterations(20)->UseRealTime();

void time_through_the_table(benchmark::State& state) {
  take_times(state, send_to_table, kHeadsSize + kRequestHeads);
}
BENCHMARK(time_through_the_table)->Arg(1)->Arg(8)->Arg(16)->Iterations(1)->UseRealTime();

const YufSdkServerAntiCheatCore& core() {
  linked_peer();
  anti_cheat();
  return *__yuf_sdk_server_get_anti_cheat_core_object();
}

// The arguments are the number of threads and the players' platform. Each thread uses the same
// record again and again, as a game does that receives each packet into the same memory.
void send_through_the_core_object(benchmark::State& state) {
  const auto threads = static_cast<size_t>(state.range(0));
  const auto plat_id = static_cast<uint32_t>(state.range(1));
  const auto send_to_core = [plat_id, &core = core()](const AccountRecord& account) {
    thread_local YufSdkServerPacket packet;
    packet.account = KytSdkAccountAdapter::set_account_u32_types(account);
    packet.account.plat_id = plat_id;
    packet.packet_len = sizeof(Packet);
    ksb::store(packet.packet, packet_of_now());
    while (core.on_packet_received(&packet) != 0) wait_for_room();
  };
  double table_seconds = 0, core_seconds = 0;
  for (auto _ : state) {
    table_seconds += flood(threads, send_to_table);
    core_seconds += flood(threads, send_to_core);
  }
  state.counters["core_per_second"] =
      static_cast<double>(state.iterations() * kFrames) / core_seconds;
  state.counters["core_to_table"] = table_seconds / core_seconds;
}
BENCHMARK(send_through_the_core_object)
    ->ArgsProduct({{1, 8}, {KYT_SDK_PLATFORM_MOBILE, KYT_SDK_PLATFORM_PC}})
    ->Iterations(50)
    ->UseRealTime();

// The argument is the number of packets that wait to be fetched.
void fetch_packets(benchmark::State& state) {
  const auto get_packet = core().get_packet;
  const auto list = std::make_unique<YufSdkServerPacketList>();
  const Packet bytes = packet_of_now();
  const KytSdkAntiSendDataInfo packet = {{}, sizeof(bytes), bytes.data(), nullptr};
  for (auto _ : state) {
    for (int64_t i = 0; i < state.range(0); ++i) yuf_sdk_server_send_data_to_client(&packet);
    state.SetIterationTime(seconds([&] { get_packet(list.get()); }));
  }
}
BENCHMARK(fetch_packets)->Arg(0)->Arg(YUF_SDK_MAX_PACKET_CNT)->UseManualTime();

}  // namespace
