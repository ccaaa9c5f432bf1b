// Packing, unpacking and printing records, beside protobuf and a bare memcpy of the same bytes.
//
// Protobuf is used as a careful programmer would: its messages are reused, or allocated in an
// arena.
#include <benchmark/benchmark.h>
#include <google/protobuf/arena.h>

#include <cstring>
#include <memory>
#include <string>
#include <vector>

#include "bench/records.pb.h"
#include "commlib/comm/protocol/account.ksb.h"
#include "derivuz/kyt_sdk/protocol/anti_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/config_query.ksb.h"
#include "derivuz/kyt_sdk/protocol/statistics.ksb.h"

namespace {

// Each record and its twin hold the same values.
void fill(AccountRecord& record, peer::AccountRecord& twin) {
  std::strcpy(record.account_id_.account_, "player-0123456789-abcdefghij");
  record.account_id_.account_type_ = 2;
  record.plat_id_ = 1;
  record.game_id_ = 100200;
  record.world_id_ = 17;
  record.channel_id_ = 5;
  record.role_id_ = 1234567890123;
  twin.mutable_account_id()->set_account(record.account_id_.account_);
  twin.mutable_account_id()->set_account_type(2);
  twin.set_plat_id(1);
  twin.set_game_id(100200);
  twin.set_world_id(17);
  twin.set_channel_id(5);
  twin.set_role_id(1234567890123);
  // Protobuf writes nothing for a field that isn't set, so the twin gets these bytes explicitly to
  // carry the same load.
  twin.set_reserve_buf(std::string(11, '\0'));
}

// A client's packet.
void fill(AntiDataRecord& record, peer::AntiDataRecord& twin) {
  std::strcpy(record.common_msg_, "login");
  // The length, the memset and the twin's string must all say 512, or the two sides would carry
  // different amounts of data.
  record.data_len_ = 512;
  std::memset(record.data_, 0x5a, 512);
  twin.set_common_msg("login");
  twin.set_data(std::string(512, 0x5a));
}

// Many small records of fixed width.
void fill(FeatureValueReport& record, peer::FeatureValueReport& twin) {
  record.report_time_ = 1700000000;
  record.count_ = 100;
  // Only the twin is given a version here. The record keeps what construct() left there, and the
  // two match only if that is 1.
  twin.set_version(1);
  twin.set_report_time(1700000000);
  for (uint32_t i = 0; i < 100; ++i) {
    // The values follow the order in which the members are declared, and the first member keeps
    // its default. For i = 2 the item gets 9013, 100200, 2 and 2000006.
    record.item_[i] = {{}, 9011 + i, 100200, i, i * uint64_t{1000003}};
    auto* item = twin.add_item();
    item->set_feature_id(9011 + i);
    item->set_app_id(100200);
    item->set_classify_id(i);
    item->set_feature_value(i * uint64_t{1000003});
  }
}

// Many records with texts.
void fill(ConfigQueryRsp& record, peer::ConfigQueryRsp& twin) {
  record.echo_id_ = 1700000000;
  record.cfg_file_cnt_ = 40;
  twin.set_echo_id(1700000000);
  for (uint32_t i = 0; i < 40; ++i) {
    CfgFileInfo& file = record.cfg_file_info_[i];
    std::strcpy(file.file_name_, "vocabulary.txt");
    std::strcpy(file.file_id_, "0123456789abcdef");
    std::strcpy(file.url_, "http://files.example.com/a/b/c");
    auto* item = twin.add_cfg_file_info();
    // Read back from the record, so the texts of the two sides can't drift apart when one is
    // edited.
    item->set_file_name(file.file_name_);
    item->set_file_id(file.file_id_);
    item->set_url(file.url_);
  }
}

// Prepares all that a benchmark needs before its timed loop starts: a filled record, its twin, and
// the packed form of each. The order matters: construct() comes before fill, which sets only some
// of the members, and packing comes last.
template <class Record, class Twin>
struct Pair {
  Pair() {
    record->construct();
    fill(*record, twin);
    // pack_protobuf writes into this buffer too, so it has to hold either form.
    packed.resize(sizeof(Record) + 1024);
    record->pack_to_buffer(packed.data(), packed.size(), &size);
    twin_packed = twin.SerializeAsString();
  }
  std::unique_ptr<Record> record = std::make_unique<Record>();
  std::vector<char> packed;
  // The bytes in use at the front of `packed`. Unpacking and copying go by this, not by the size
  // of the buffer.
  size_t size = 0;
  Twin twin;
  std::string twin_packed;
};

template <class Record, class Twin>
void pack(benchmark::State& state) {
  Pair<Record, Twin> pair;
  for (auto _ : state) {
    size_t used = 0;
    pair.record->pack_to_buffer(pair.packed.data(), pair.packed.size(), &used);
    // Nobody reads the buffer, so without these two calls the compiler could drop the writes that
    // are to be measured.
    benchmark::DoNotOptimize(pair.packed.data());
    benchmark::ClobberMemory();
  }
}

template <class Record, class Twin>
void pack_protobuf(benchmark::State& state) {
  Pair<Record, Twin> pair;
  for (auto _ : state) {
    // Protobuf works out the message's size before it writes, so that pass is part of the measured
    // time.
    pair.twin.SerializeToArray(pair.packed.data(), static_cast<int>(pair.packed.size()));
    benchmark::DoNotOptimize(pair.packed.data());
    benchmark::ClobberMemory();
  }
}

// The lower bound for packing and unpacking: it moves as many bytes as the packed record has,
// without looking at them.
template <class Record, class Twin>
void copy_memory(benchmark::State& state) {
  Pair<Record, Twin> pair;
  std::vector<char> copy(pair.size);
  for (auto _ : state) {
    std::memcpy(copy.data(), pair.packed.data(), pair.size);
    benchmark::DoNotOptimize(copy.data());
    benchmark::ClobberMemory();
  }
}

template <class Record, class Twin>
void unpack(benchmark::State& state) {
  Pair<Record, Twin> pair;
  for (auto _ : state) {
    size_t used = 0;
    // Unpacks into the record that the bytes came from, so each round writes the same values over
    // memory already in use.
    pair.record->unpack_from_buffer(pair.packed.data(), pair.size, &used);
    benchmark::DoNotOptimize(pair.record.get());
    benchmark::ClobberMemory();
  }
}

template <class Record, class Twin>
void unpack_protobuf(benchmark::State& state) {
  Pair<Record, Twin> pair;
  for (auto _ : state) {
    // Parsing clears the message first but keeps its memory, so later rounds can do without most
    // allocations.
    pair.twin.ParseFromString(pair.twin_packed);
    benchmark::DoNotOptimize(&pair.twin);
  }
}

template <class Record, class Twin>
void unpack_protobuf_arena(benchmark::State& state) {
  Pair<Record, Twin> pair;
  // Declared before the arena, so that it is destroyed after it. The arena doesn't own its initial
  // block.
  std::vector<char> block(1 << 16);
  google::protobuf::ArenaOptions options;
  options.initial_block = block.data();
  options.initial_block_size = block.size();
  google::protobuf::Arena arena(options);
  for (auto _ : state) {
    Twin* twin = google::protobuf::Arena::CreateMessage<Twin>(&arena);
    twin->ParseFromString(pair.twin_packed);
    benchmark::DoNotOptimize(twin);
    // Ends the life of the twin but keeps the initial block for the next round. Without it the
    // arena would grow with every iteration.
    arena.Reset();
  }
}

template <class Record, class Twin>
void print(benchmark::State& state) {
  Pair<Record, Twin> pair;
  std::vector<char> text(1 << 16);
  for (auto _ : state) {
    // Prints into one buffer that is reused, while DebugString below returns a new string each
    // time.
    benchmark::DoNotOptimize(pair.record->to_string(text.data(), text.size()));
  }
}

template <class Record, class Twin>
void print_protobuf(benchmark::State& state) {
  Pair<Record, Twin> pair;
  for (auto _ : state) benchmark::DoNotOptimize(pair.twin.DebugString());
}

// Measures the cost of setting a record to its defaults, which has no counterpart for protobuf
// here. From the second round on, the record already holds them.
template <class Record, class Twin>
void construct(benchmark::State& state) {
  Pair<Record, Twin> pair;
  for (auto _ : state) {
    pair.record->construct();
    benchmark::DoNotOptimize(pair.record.get());
    benchmark::ClobberMemory();
  }
}

// Pairs a record with the message of the same name in namespace peer. The last line has no
// semicolon because the place of use adds it.
#define MEASURE(Record)                                   \
  BENCHMARK(pack<Record, peer::Record>);                  \
  BENCHMARK(pack_protobuf<Record, peer::Record>);         \
  BENCHMARK(unpack<Record, peer::Record>);                \
  BENCHMARK(unpack_protobuf<Record, peer::Record>);       \
  BENCHMARK(unpack_protobuf_arena<Record, peer::Record>); \
  BENCHMARK(copy_memory<Record, peer::Record>);           \
  BENCHMARK(print<Record, peer::Record>);                 \
  BENCHMARK(print_protobuf<Record, peer::Record>);        \
  BENCHMARK(construct<Record, peer::Record>)

// Nine benchmarks for each type. Another type needs a fill overload above and a protobuf message
// of the same name.
MEASURE(AccountRecord);
MEASURE(AntiDataRecord);
MEASURE(FeatureValueReport);
MEASURE(ConfigQueryRsp);

}  // namespace
