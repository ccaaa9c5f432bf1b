// What a log line costs, beside spdlog with the same head and message. The head has no process id
// here: spdlog asks the system for it in each line, and that would cost more than all the rest.
//
// "Written" lines are in the file when the call returns; spdlog has to flush each line for that.
// "Buffered" lines wait in memory: ours until the writer thread takes them, spdlog's until the
// buffer of stdio is full.
#include <benchmark/benchmark.h>
#include <spdlog/sinks/basic_file_sink.h>
#include <spdlog/spdlog.h>

#include <memory>

#include "commlib/qollib/log/log_trace.h"
#include "testing/files/temp_root.h"

namespace {

constexpr int kLines = 400000;  // of all threads together

void suppressed_line(benchmark::State& state) {
  int evaluated = 0;
  for (auto _ : state) {
    QOL_LOG(QOL_LIB::kLogTrace, "%d", ++evaluated);
    benchmark::ClobberMemory();
  }
}
BENCHMARK(suppressed_line);

std::unique_ptr<TempRoot> root;

QOL_Trace_LogMsg our_log;

template <int kIntervalMicroseconds>
void open_ours(const benchmark::State&) {
  root = std::make_unique<TempRoot>();
  our_log.set_head_record_flags(QOL_LIB::kLogHeadUsual & ~QOL_LIB::kLogHeadProcess);
  our_log.initialize(QOL_LIB::kLogToFile, {.base_path = "C:\\ours"},
                     std::chrono::microseconds(kIntervalMicroseconds));
}

void close_ours(const benchmark::State&) {
  our_log.finalize();
  root.reset();
}

void ours(benchmark::State& state) {
  for (auto _ : state) {
    our_log.log_printf(QOL_LIB::kLogInfo, "[TAG:][link] player %u sent %d bytes to %s", 12345u, 512,
                       "10.0.0.1");
  }
}

std::shared_ptr<spdlog::logger> peer;

template <spdlog::level::level_enum kFlushFrom>
void open_spdlog(const benchmark::State&) {
  root = std::make_unique<TempRoot>();
  peer = spdlog::basic_logger_mt("peer", root->path() + "/spdlog.log");
  peer->set_pattern("%Y-%m-%d %H:%M:%S.%f[%l][TID:%t]%v");
  peer->flush_on(kFlushFrom);
}

void close_spdlog(const benchmark::State&) {
  spdlog::drop_all();
  peer.reset();
  root.reset();
}

void with_spdlog(benchmark::State& state) {
  for (auto _ : state) {
    peer->info("[TAG:][link] player {} sent {} bytes to {}", 12345u, 512, "10.0.0.1");
  }
}

void compare(const char* name, void (*open_our_log)(const benchmark::State&),
             void (*open_peer)(const benchmark::State&)) {
  for (const int threads : {1, 2, 8}) {
    for (auto* line :
         {benchmark::RegisterBenchmark((std::string(name) + "_line/ours").c_str(), ours)
              ->Setup(open_our_log)
              ->Teardown(close_ours),
          benchmark::RegisterBenchmark((std::string(name) + "_line/spdlog").c_str(), with_spdlog)
              ->Setup(open_peer)
              ->Teardown(close_spdlog)}) {
      line->Threads(threads)->Iterations(kLines / threads)->UseRealTime();
    }
  }
}

const bool registered = [] {
  compare("written", open_ours<0>, open_spdlog<spdlog::level::trace>);
  compare("buffered", open_ours<1000000>, open_spdlog<spdlog::level::off>);
  return true;
}();

}  // namespace
