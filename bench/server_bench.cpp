// What a server on the framework does for every frame, beside what people would use instead.
#include <benchmark/benchmark.h>
#include <prometheus/family.h>
#include <prometheus/registry.h>
#include <sys/socket.h>

#include <cstring>
#include <thread>

#include "bench/seconds.h"
#include "commlib/comm/protocol/brak_config.ksb.h"
#include "commlib/comm/server/statistics/stat_monitor.h"
#include "commlib/comm/server/transport/bus_pipe.h"
#include "testing/files/temp_root.h"
#include "testing/process/child_process.h"

namespace {

constexpr int kFrames = 200000;
// The whole length of a frame, counted from its first byte: the socket sends exactly this many
// bytes from there.
constexpr uint32_t kFrameLength = 300;

// Hands kFrames frames to another process. The time begins when the first frame arrives there.
template <typename Push, typename Pop>
double between_processes(Push push, Pop pop) {
  const auto frame = Comm_App_Frame::create(65536);
  *frame = Comm_App_Frame(7, kFrameLength);
  const ChildProcess sender([&] {
    // Sends one frame more than kFrames. The receiver takes that one before its clock starts, so
    // starting the process isn't measured.
    for (int i = 0; i <= kFrames; ++i) {
      while (!push(frame.get())) std::this_thread::yield();
    }
    return 0;
  });
  // Polls and yields instead of sleeping, as the sender does when a push fails, so both transports
  // are driven in the same way.
  const auto receive = [&] {
    while (!pop(frame.get())) std::this_thread::yield();
  };
  receive();
  return seconds([&] {
    for (int i = 0; i < kFrames; ++i) receive();
  });
}

// Takes frames from the bus with the function that servers use. It also counts the frames, and
// looks now and then whether the bus file has been replaced.
void bus_between_two_processes(benchmark::State& state) {
  const TempRoot root;
  // Needed before the first frame is taken, because taking frames from the bus also counts them.
  Comm_Stat_Monitor::instance().init_stat_file({1, 1});
  const auto config = std::make_unique<brak_config>();
  config->construct();
  config->comm_cfg.recv_pipe_len = config->comm_cfg.send_pipe_len = 4 << 20;
  config->self_cfg.self_svr_info.svr_type = config->self_cfg.self_svr_info.svr_id = 1;
  config->self_cfg.use_posix_brak_pipe = 1;
  Brak_MMAP_BusPipe bus;
  int sockets[2];
  // Stops at the first step that fails. The bus and the sockets are ready before any sender
  // process starts, so both sides share them.
  if (bus.getpara_from_brakcfg(*config) != 0 || bus.init_by_cfg(65536, 1, BusStart::kAnew) != 0 ||
      socketpair(AF_UNIX, SOCK_STREAM, 0, sockets) != 0) {
    return state.SkipWithError("no bus or no sockets");
  }

  double ours = 0, peer = 0;
  for (auto _ : state) {
    // The sender pushes into the receive pipe, the one that pop_front_recvpipe empties, so a
    // single bus object serves both processes.
    ours += between_processes(
        [&](Comm_App_Frame* frame) { return bus.push_back_bus(bus.kReceivePipe, frame) == 0; },
        [&](Comm_App_Frame* frame) { return bus.pop_front_recvpipe(frame) == 0; });
    peer += between_processes(
        [&](Comm_App_Frame* frame) { return send(sockets[0], frame, kFrameLength, 0) > 0; },
        [&](Comm_App_Frame* frame) {
          // A stream socket keeps no borders between frames. MSG_WAITALL waits for all 300 bytes,
          // so that one call takes one frame.
          return recv(sockets[1], frame, kFrameLength, MSG_WAITALL) > 0;
        });
  }
  // The seconds of all rounds, spread over their frames: 0.02 s for one round of 200000 frames
  // gives 100 ns.
  state.counters["ns_per_frame"] = ours * 1e9 / kFrames / state.iterations();
  state.counters["ahead_of_unix_socket"] = peer / ours;
  for (const int socket : sockets) close(socket);
  // The instance would outlive this function, while the temporary folder goes away at its end.
  Comm_Stat_Monitor::delete_instance();
}
BENCHMARK(bus_between_two_processes)->Iterations(5)->UseRealTime()->Unit(benchmark::kMillisecond);

void cut_and_join_ten_megabytes(benchmark::State& state) {
  // Takes each piece as the sender cuts it and gives it straight to the joiner, so cutting and
  // joining run in one call on one thread. `whole` stays null until the joiner has a complete
  // frame.
  struct Receiver : FrameSink {
    int32_t push_back_sendpipe(const Comm_App_Frame& piece, MessageExtras) override {
      return joiner.add_recv_cache(piece, &whole);
    }
    PieceJoiner joiner;
    Comm_App_Frame* whole = nullptr;
  } receiver;
  const std::vector<uint8_t> data(10000000, 'x');
  // Filled in advance, so that the memcpy below writes to memory that has been touched before.
  std::vector<uint8_t> copy = data;
  Comm_Big_AppFrame_Mgr sender;
  const auto send = [&] { sender.post_buf_to_msgqueue(Comm_App_Frame(7), data, receiver); };
  // A trial outside the measured time. It shows that the pieces do join into a whole; the timed
  // rounds don't check this again.
  send();
  if (!receiver.whole) return state.SkipWithError("nothing arrives");

  double ours = 0, limit = 0;
  for (auto _ : state) {
    ours += seconds(send);
    limit +=
        seconds([&] { benchmark::DoNotOptimize(memcpy(copy.data(), data.data(), data.size())); });
  }
  // 0.5 means that cutting and joining take twice as long as one plain copy of the same data.
  state.counters["share_of_memcpy"] = limit / ours;
}
BENCHMARK(cut_and_join_ten_megabytes)->Unit(benchmark::kMillisecond);

// The peer gets its labels ready made, so that only the counting is compared.
void count_a_known_key(benchmark::State& state) {
  constexpr uint32_t kKeys = 100;
  const TempRoot root;
  Comm_Stat_Monitor monitor;
  if (monitor.init_stat_file({1, 1}) != 0) return state.SkipWithError("no stat file");
  auto* family = monitor.build_counter_family("frames", "", {}, {"game", "cmd"});
  prometheus::Registry registry;
  auto& peer_family = prometheus::BuildCounter().Name("frames").Register(registry);
  std::vector<prometheus::Labels> labels;
  std::vector<comm::metrics::Texts> values;
  // Creates every key in all three counters beforehand, so the timed loops only find and raise
  // existing ones.
  for (uint32_t key = 0; key < kKeys; ++key) {
    labels.push_back({{"game", "1"}, {"cmd", std::to_string(key)}});
    values.push_back({"1", std::to_string(key)});
    monitor.increase_one(9101, 1, key);
    family->Add(values[key]);
    peer_family.Add(labels[key]);
  }
  const auto each_key = [](auto count) {
    return seconds([&] {
      // 10000 counts in a round, 100 for each key. The keys take turns, so no two counts in a row
      // hit the same one.
      for (uint32_t i = 0; i < 100 * kKeys; ++i) count(i % kKeys);
    });
  };

  double statistic = 0, metric = 0, peer = 0;
  for (auto _ : state) {
    statistic += each_key([&](uint32_t key) { monitor.increase_one(9101, 1, key); });
    // Add is called for each count, so the search by label values is part of the time, here and
    // for the peer.
    metric += each_key([&](uint32_t key) { family->Add(values[key]).Increment(); });
    peer += each_key([&](uint32_t key) { peer_family.Add(labels[key]).Increment(); });
  }
  // The peer's time divided by ours: above 1 our counter is the faster one.
  state.counters["statistic_ahead"] = peer / statistic;
  state.counters["metric_ahead"] = peer / metric;
}
BENCHMARK(count_a_known_key)->Unit(benchmark::kMillisecond);

}  // namespace
