// What the check of a chat line costs, beside Hyperscan.
//
// The column load_ms tells how long it takes to load the vocabulary, and MB how much memory it
// needs.
//
// A check must also find words whose letters are set apart or written in another way. So our check
// searches a line four times, in four "looks" (uic/engine/looks.h). "hyperscan" does the same with
// Hyperscan, but only counts the hits, while our check also decides which of them is a dirty word.
// "hyperscan_plain" searches the line once, as it is, and so finds only plain words.
#include <benchmark/benchmark.h>
#include <hs/hs.h>
#include <malloc.h>

#include <map>
#include <memory>
#include <mutex>
#include <numeric>
#include <string>
#include <vector>

#include "bench/chat.h"
#include "bench/seconds.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/engine/engine_in_force.h"
#include "derivuz/kyt_sdk/uic/engine/looks.h"

namespace {

using namespace kyt_sdk_impl;

// What one run works with: the words, the lines of chat, and both engines.
struct Subject : Chat {
  explicit Subject(size_t word_count);

  struct Cost {
    double milliseconds, megabytes;
  };
  EngineInForce engine;
  Cost engine_cost;
  hs_database_t* hyperscan;
  Cost hyperscan_cost;
};

template <typename Load>
Subject::Cost measure_load(Load load) {
  const auto in_use = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
  const size_t memory = in_use();
  const double milliseconds = 1e3 * seconds(load);
  return {milliseconds, static_cast<double>(in_use() - memory) / 1e6};
}

hs_database_t* compile(const std::vector<std::string>& words) {
  std::vector<const char*> texts;
  std::vector<size_t> lengths;
  std::vector<unsigned> flags(words.size(), HS_FLAG_CASELESS), ids(words.size());
  std::iota(ids.begin(), ids.end(), 0);  // with equal ids, the compilation takes minutes
  for (const std::string& word : words) {
    texts.push_back(word.data());
    lengths.push_back(word.size());
  }
  hs_database_t* database = nullptr;
  hs_compile_error_t* error = nullptr;
  hs_compile_lit_multi(texts.data(), flags.data(), ids.data(), lengths.data(), words.size(),
                       HS_MODE_BLOCK, nullptr, &database, &error);
  return database;
}

Subject::Subject(size_t word_count) : Chat(word_count) {
  engine_cost = measure_load([&] {
    engine.replace(std::make_shared<UicMydirty>(std::make_shared<Vocabulary>(vocabulary),
                                                std::make_shared<SpecialCharacters>(),
                                                UicCheckSettings()));
  });
  hyperscan_cost = measure_load([&] { hyperscan = compile(words); });
}

const Subject& subject(size_t words) {
  static std::mutex mutex;
  static std::map<size_t, std::unique_ptr<Subject>> subjects;
  const std::lock_guard guard(mutex);
  auto& subject = subjects[words];
  if (!subject) subject = std::make_unique<Subject>(words);
  return *subject;
}

struct Scratch {
  explicit Scratch(const hs_database_t* database) { hs_alloc_scratch(database, &scratch); }
  ~Scratch() { hs_free_scratch(scratch); }
  hs_scratch_t* scratch = nullptr;
};

int count_hit(unsigned, unsigned long long, unsigned long long, unsigned, void* hits) {
  ++*static_cast<int*>(hits);
  return 0;
}

template <typename Look>
void search_look(const hs_database_t* database, hs_scratch_t* scratch, std::u16string_view text,
                 Look look, int* hits) {
  char seen[3 * UnitRoom<char16_t>::kOnStack];
  size_t size = 0;
  for (const char16_t unit : text) {
    const char16_t character = look(unit);
    if (character >= 0x80) {  // the lines contain no character of two or four bytes
      seen[size++] = static_cast<char>(0xE0 | character >> 12);
      seen[size++] = static_cast<char>(0x80 | (character >> 6 & 0x3F));
      seen[size++] = static_cast<char>(0x80 | (character & 0x3F));
    } else if (character != 0) {
      seen[size++] = static_cast<char>(character);
    }
  }
  if (size > 0) hs_scan(database, seen, size, 0, scratch, count_hit, hits);
}

void check_by_hyperscan(const hs_database_t* database, hs_scratch_t* scratch,
                        const SpecialCharacters& special_characters, const std::string& line) {
  int hits = 0;
  hs_scan(database, line.data(), line.size(), 0, scratch, count_hit, &hits);
  UserText text;
  text.read(TextEncoding::kUtf8, line.data(), line.size());
  search_look(database, scratch, text.units(), LookAtLetters(), &hits);
  search_look(database, scratch, text.units(), LookAtChinese(), &hits);
  search_look(database, scratch, text.units(), LookAtMixture{special_characters}, &hits);
  benchmark::DoNotOptimize(hits);
}

void check_by_engine(const Subject& subject, const std::string& line) {
  char text[2048];
  line.copy(text, line.size());
  text[line.size()] = 0;
  benchmark::DoNotOptimize(subject.engine.get()->uic_check({.if_replace = true}, text));
}

void report(benchmark::State& state, const Subject::Cost& cost) {
  if (state.thread_index() != 0) return;
  state.counters["load_ms"] = cost.milliseconds;
  state.counters["MB"] = cost.megabytes;
}

void check(benchmark::State& state) {
  const Subject& with = subject(state.range(0));
  size_t line = state.thread_index() * 100;
  for (auto _ : state) check_by_engine(with, with.lines[line++ % with.lines.size()]);
  report(state, with.engine_cost);
}

void hyperscan(benchmark::State& state) {
  const Subject& with = subject(state.range(0));
  const Scratch scratch(with.hyperscan);
  const SpecialCharacters special_characters;
  size_t line = state.thread_index() * 100;
  for (auto _ : state) {
    check_by_hyperscan(with.hyperscan, scratch.scratch, special_characters,
                       with.lines[line++ % with.lines.size()]);
  }
  report(state, with.hyperscan_cost);
}

void hyperscan_plain(benchmark::State& state) {
  const Subject& with = subject(state.range(0));
  const Scratch scratch(with.hyperscan);
  size_t line = state.thread_index() * 100;
  int hits = 0;
  for (auto _ : state) {
    const std::string& text = with.lines[line++ % with.lines.size()];
    hs_scan(with.hyperscan, text.data(), text.size(), 0, scratch.scratch, count_hit, &hits);
  }
  benchmark::DoNotOptimize(hits);
}

void check_worst_text(benchmark::State& state) {
  const Subject& with = subject(state.range(0));
  for (auto _ : state) check_by_engine(with, with.worst_text);
}

void hyperscan_worst_text(benchmark::State& state) {
  const Subject& with = subject(state.range(0));
  const Scratch scratch(with.hyperscan);
  const SpecialCharacters special_characters;
  for (auto _ : state) {
    check_by_hyperscan(with.hyperscan, scratch.scratch, special_characters, with.worst_text);
  }
}

void sizes(benchmark::internal::Benchmark* benchmark) {
  benchmark->Arg(1000)->Arg(50000)->Arg(200000);
}
BENCHMARK(check)->Apply(sizes)->Threads(1)->Threads(8);
BENCHMARK(hyperscan)->Apply(sizes)->Threads(1)->Threads(8);
BENCHMARK(hyperscan_plain)->Apply(sizes)->Threads(1)->Threads(8);
BENCHMARK(check_worst_text)->Apply(sizes);
BENCHMARK(hyperscan_worst_text)->Apply(sizes);

}  // namespace
