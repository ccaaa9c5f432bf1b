// The containers beside what people would use instead. Each benchmark runs the peer on the
// same data and reports `ahead`: how many times faster ours is.
#include <benchmark/benchmark.h>

#include <boost/lockfree/spsc_queue.hpp>
#include <chrono>
#include <cstring>
#include <thread>
#include <vector>

#include "commlib/qollib/shm_dequechunk.h"

namespace {

using Clock = std::chrono::steady_clock;

// Seconds that `work` takes.
template <typename Work>
double seconds(Work work) {
  const auto start = Clock::now();
  work();
  return std::chrono::duration<double>(Clock::now() - start).count();
}

struct Frame {
  uint32_t length;
  char data[296];
};
constexpr int kFrames = 200000;
constexpr size_t kQueueBytes = 1 << 20;

// Hands kFrames frames from one thread to another.
template <typename Push, typename Pop>
double hand_over(Push push, Pop pop) {
  return seconds([&] {
    std::thread producer([&] {
      Frame frame{sizeof(Frame), {}};
      for (int i = 0; i < kFrames; ++i) {
        memcpy(frame.data, &i, sizeof(i));
        while (!push(frame)) std::this_thread::yield();
      }
    });
    Frame frame;
    for (int i = 0; i < kFrames; ++i) {
      while (!pop(frame)) std::this_thread::yield();
      benchmark::DoNotOptimize(frame);
    }
    producer.join();
  });
}

void RingBetweenTwoThreads(benchmark::State& state) {
  std::vector<uint64_t> block(QOL_LIB::shm_dequechunk::alloc_size(kQueueBytes) / 8 + 1);
  const auto ring = QOL_LIB::shm_dequechunk::initialize(kQueueBytes, sizeof(Frame), block.data());
  boost::lockfree::spsc_queue<Frame> queue(kQueueBytes / sizeof(Frame));
  double ours = 0, peer = 0;
  for (auto _ : state) {
    ours += hand_over([&](const Frame& frame) { return ring->push_back_frame(&frame); },
                      [&](Frame& frame) { return ring->pop_front(&frame); });
    peer += hand_over([&](const Frame& frame) { return queue.push(frame); },
                      [&](Frame& frame) { return queue.pop(frame); });
  }
  state.counters["ns_per_frame"] = ours * 1e9 / kFrames / state.iterations();
  state.counters["boost_spsc_ns"] = peer * 1e9 / kFrames / state.iterations();
  state.counters["ahead"] = peer / ours;
}
BENCHMARK(RingBetweenTwoThreads)->Iterations(20)->Unit(benchmark::kMillisecond);

}  // namespace
