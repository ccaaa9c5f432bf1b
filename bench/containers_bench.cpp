// The containers beside what people would use instead. Each benchmark runs the peer on the same
// data.
#include <benchmark/benchmark.h>
#include <zlib.h>

#include <algorithm>
#include <boost/lockfree/spsc_queue.hpp>
#include <chrono>
#include <cstring>
#include <functional>
#include <random>
#include <thread>
#include <unordered_map>
#include <vector>

#include "bench/seconds.h"
#include "commlib/qollib/hash/crc.h"
#include "commlib/qollib/memory/shm_dequechunk.h"
#include "commlib/qollib/memory/shm_hashtable_expire.h"

namespace {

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

void ring_between_two_threads(benchmark::State& state) {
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
BENCHMARK(ring_between_two_threads)->Iterations(20)->Unit(benchmark::kMillisecond);

struct User {
  uint32_t uin;
  int32_t key;
  int32_t id;
};
struct UserUin {
  uint32_t operator()(const User& user) const { return user.uin; }
};
struct UserLeft {
  bool operator()(const User&) const { return true; }
};
using Users = QOL_LIB::shm_hashtable_expire<User, uint32_t, QOL_LIB::smem_hash<uint32_t>, UserUin,
                                            std::equal_to<uint32_t>, UserLeft>;

// 61,000 players in a table for 100,000, which has room for 101,051: the sizes of tables are
// primes. Each round looks all players up, and then lets every tenth player leave and come back.
void expiring_table_at_sixty_per_cent(benchmark::State& state) {
  std::vector<User> players;
  std::mt19937 random(1);
  for (int i = 0; i < 61000; ++i) players.push_back({static_cast<uint32_t>(random()), i, -1});

  std::vector<uint64_t> block(Users::alloc_size(100000) / 8 + 1);
  const auto table = Users::initialize(100000, block.data());
  std::unordered_map<uint32_t, User> map(100000);
  for (const User& player : players) {
    table->insert(player, 1);
    map.emplace(player.uin, player);
  }
  std::shuffle(players.begin(), players.end(), random);

  double find = 0, find_map = 0, change = 0, change_map = 0;
  for (auto _ : state) {
    find += seconds([&] {
      for (const User& player : players) benchmark::DoNotOptimize(table->find(player.uin)->id);
    });
    find_map += seconds([&] {
      for (const User& player : players) benchmark::DoNotOptimize(map.find(player.uin)->second.id);
    });
    change += seconds([&] {
      for (size_t i = 0; i < players.size(); i += 10) table->erase(players[i].uin);
      for (size_t i = 0; i < players.size(); i += 10) table->insert(players[i], 1);
    });
    change_map += seconds([&] {
      for (size_t i = 0; i < players.size(); i += 10) map.erase(players[i].uin);
      for (size_t i = 0; i < players.size(); i += 10) map.emplace(players[i].uin, players[i]);
    });
  }
  state.counters["find_ahead"] = find_map / find;
  state.counters["change_ahead"] = change_map / change;
  state.counters["find_ns"] = find * 1e9 / players.size() / state.iterations();
  const size_t changed = players.size() / 10;
  state.counters["change_ns"] = change * 1e9 / changed / state.iterations();
}
BENCHMARK(expiring_table_at_sixty_per_cent)->Iterations(100)->Unit(benchmark::kMillisecond);

void crc32_of_a_packet(benchmark::State& state) {
  constexpr int kPackets = 1000;
  const std::vector<Bytef> packet(300, 'x');
  double ours = 0, peer = 0;
  for (auto _ : state) {
    ours += seconds([&] {
      for (int i = 0; i < kPackets; ++i) {
        benchmark::DoNotOptimize(QOL_LIB::crc32(~0u, packet.data(), packet.size()));
      }
    });
    peer += seconds([&] {
      for (int i = 0; i < kPackets; ++i) {
        benchmark::DoNotOptimize(::crc32(0, packet.data(), packet.size()));
      }
    });
  }
  state.counters["ahead"] = peer / ours;
  state.counters["ns_per_packet"] = ours * 1e9 / kPackets / state.iterations();
}
BENCHMARK(crc32_of_a_packet)->Iterations(1000);

}  // namespace
