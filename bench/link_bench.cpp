// Packets of 300 bytes on their way from the game's threads to a proxy, and back, beside a writer
// that only sends the same bytes. The CPU column counts the time of all threads, also those of the
// proxy's stand-in. On a busy machine it is more reliable than the time that has passed.
#include <benchmark/benchmark.h>

#include <string>
#include <thread>
#include <vector>

#include "bench/link_rig.h"
#include "derivuz/kyt_sdk/link/io_helper.h"

namespace {

using namespace kyt_sdk_impl;
using namespace link_rig;

// The argument is the number of threads.
void send_through_the_link(benchmark::State& state) {
  linked_peer();
  for (auto _ : state) flood(static_cast<size_t>(state.range(0)), send_to_link);
  state.SetItemsProcessed(static_cast<int64_t>(state.iterations() * kFrames));
}
BENCHMARK(send_through_the_link)->Arg(1)->Arg(8)->Arg(16)->MeasureProcessCPUTime()->UseRealTime();

// The argument is the number of frames in one system call.
void write_the_same_bytes(benchmark::State& state) {
  BareWriter& writer = bare_writer();
  const auto together = static_cast<size_t>(state.range(0));
  std::string frames;
  for (size_t i = 0; i < together; ++i) frames += writer.frame();
  const Peer& peer = linked_peer();
  for (auto _ : state) {
    const size_t goal = peer.frames() + kFrames;
    for (size_t i = 0; i < kFrames; i += together) writer.write(frames);
    peer.wait_for(goal);
  }
  state.SetItemsProcessed(static_cast<int64_t>(state.iterations() * kFrames));
}
BENCHMARK(write_the_same_bytes)->Arg(1)->Arg(100)->MeasureProcessCPUTime()->UseRealTime();

void time_through_the_link(benchmark::State& state) { take_times(state, send_to_link); }
BENCHMARK(time_through_the_link)->Arg(1)->Arg(8)->Arg(16)->Iterations(1)->UseRealTime();

void time_of_the_writer(benchmark::State& state) { take_times(state, write_to_socket); }
BENCHMARK(time_of_the_writer)->Arg(1)->Arg(8)->Arg(16)->Iterations(1)->UseRealTime();

// Sends packets to the peer, which sends them back, and takes them out of the receive pipe.
void send_and_receive(benchmark::State& state) {
  constexpr size_t kUnderWay = 4096;  // packets at once: the pipes have room for them all
  Peer& peer = linked_peer();
  peer.echoes = true;
  std::vector<uint8_t> buffer(65536);
  const AccountRecord account = player(1);
  size_t sent = 0;
  for (size_t received = 0; auto _ : state) {
    for (; sent < received + kUnderWay; ++sent) send_to_link(account);
    AccountRecord named;
    int32_t result = 0;
    while (!KytSdkIOHelper::get_recv_appframe(buffer.data(), 65536, &named, &result))
      std::this_thread::yield();
    ++received;
  }
  state.SetItemsProcessed(static_cast<int64_t>(state.iterations()));
  for (size_t left = kUnderWay - 1; left > 0;) {
    AccountRecord named;
    int32_t result = 0;
    if (KytSdkIOHelper::get_recv_appframe(buffer.data(), 65536, &named, &result)) --left;
  }
  peer.echoes = false;
}
BENCHMARK(send_and_receive)->UseRealTime();

}  // namespace
