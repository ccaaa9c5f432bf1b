// What it costs for every packet to be counted, to skip a log line that is switched off, and to
// read a setting. Counting stands beside what people would write instead: an ordered map behind a
// mutex.
#include <benchmark/benchmark.h>

#include <map>
#include <mutex>
#include <tuple>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

namespace {

using namespace kyt_sdk_impl;

// Packets are counted under a few ids, and each id by a few commands.
constexpr uint32_t kCommands = 8;

void count_a_frame(benchmark::State& state) {
  uint32_t command = 0;
  for (auto _ : state) count(KytSdkStatId::kFramesQueued, 300001 + command++ % kCommands);
}

void count_in_a_locked_map(benchmark::State& state) {
  static std::mutex mutex;
  static std::map<std::tuple<KytSdkStatId, uint32_t, uint32_t>, uint64_t> counts;
  uint32_t command = 0;
  for (auto _ : state) {
    const std::lock_guard guard(mutex);
    ++counts[{KytSdkStatId::kFramesQueued, 0, 300001 + command++ % kCommands}];
  }
}

void suppressed_sdk_line(benchmark::State& state) {
  for (auto _ : state) SDK_LOG(kLogDebug, "received buf len: %d", state.thread_index());
}

void read_a_setting(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(KytSdkFramework::if_echo_anti_data());
}

BENCHMARK(count_a_frame)->Threads(1)->Threads(8)->UseRealTime();
BENCHMARK(count_in_a_locked_map)->Threads(1)->Threads(8)->UseRealTime();
BENCHMARK(suppressed_sdk_line)->Threads(1)->Threads(8)->UseRealTime();
BENCHMARK(read_a_setting)->Threads(1)->Threads(8)->UseRealTime();

}  // namespace
