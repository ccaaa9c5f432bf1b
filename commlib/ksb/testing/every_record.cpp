#include "commlib/ksb/testing/every_record.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "commlib/ksb/runtime/access.h"
#include "commlib/ksb/runtime/program.h"
#include "commlib/ksb/runtime/xml/config_record.h"
#include "commlib/ksb/testing/plain_bytes.h"
#include "commlib/ksb/testing/random_record.h"

namespace ksb {
namespace {

using Bytes = std::vector<uint8_t>;

// How many random records a test needs until each union in the record has had all its members. The
// unions inside a member don't count: the tests of that member's own record select from them.
uint32_t rounds(const RecordTable& table) {
  uint32_t most = 8;
  for (const Field& field : std::span(table.fields, table.field_count)) {
    if (field.kind == Kind::one_of) most = std::max(most, field.record->case_count + 1u);
    if (field.kind == Kind::record) most = std::max(most, rounds(*field.record));
  }
  return most;
}

// More bytes than any record takes here, packed, printed or as XML: only a few elements of its
// arrays are in use.
constexpr size_t kRoom = 1 << 20;

// A record in a block of exactly its size, so that a sanitiser notices every access beyond it.
class Specimen {
 public:
  explicit Specimen(const RecordTable& table) : table_(table), memory_(new char[table.size]) {
    std::fill_n(memory_.get(), table.size, '\xee');
    ksb::construct(table, memory_.get(), 0);
  }

  char* get() { return memory_.get(); }

  int32_t pack(Bytes& bytes, uint32_t version) {
    size_t used = 0;
    const int32_t result =
        pack_to_buffer(table_, get(), 0, bytes.data(), bytes.size(), &used, version);
    bytes.resize(used);
    return result;
  }

  int32_t unpack(const Bytes& bytes, uint32_t version, size_t* used = nullptr) {
    const uint8_t nothing = 0;
    const void* data = bytes.empty() ? &nothing : bytes.data();
    return unpack_from_buffer(table_, get(), 0, data, bytes.size(), used, version);
  }

  // Prints into the first `size` bytes of the text.
  int32_t print(char* text, size_t size, size_t* used = nullptr) const {
    return visualize_to_buffer(table_, memory_.get(), 0, text, size, used, 0, '\n');
  }

  int32_t print() const {
    static char text[kRoom];
    return print(text, sizeof text);
  }

 private:
  const RecordTable& table_;
  std::unique_ptr<char[]> memory_;
};

Bytes packed(const RecordTable& table, Specimen& record, uint32_t version = 0) {
  Bytes bytes(std::min(2 * size_t{table.size} + 1024, kRoom));
  EXPECT_EQ(record.pack(bytes, version), kOk);
  bytes.shrink_to_fit();
  return bytes;
}

// What is packed can be unpacked, at each version.
void survives_the_round_trip(const RecordTable& table) {
  Specimen sent(table), received(table);
  for (uint32_t round = 0; round < rounds(table); ++round) {
    RandomRecord(round).fill(table, sent.get());
    for (uint32_t version = 1; version <= table.version; ++version) {
      const Bytes bytes = packed(table, sent, version);
      size_t used = 0;
      ASSERT_EQ(received.unpack(bytes, version, &used), kOk);
      ASSERT_EQ(used, bytes.size());
      ASSERT_EQ(packed(table, received, version), bytes);
      if (version == table.version) {
        ASSERT_EQ(plain_bytes(table, received.get()), bytes);
      } else {  // unpacking sets the fields of later versions to 0, whatever they were before
        Specimen fresh(table);
        ASSERT_EQ(fresh.unpack(bytes, version), kOk);
        ASSERT_EQ(packed(table, received), packed(table, fresh));
      }
    }
    ASSERT_EQ(sent.print(), kOk);
  }
}

// Packing into a buffer that is too short fails, and touches nothing behind the buffer. Unpacking
// from such a buffer fails, too.
void stays_within_its_buffer(const RecordTable& table) {
  Specimen sent(table), received(table);
  RandomRecord(1).fill(table, sent.get());
  const Bytes whole = packed(table, sent);
  const size_t step = whole.size() / 500 + 1;
  for (size_t size = 0; size < whole.size(); size += step) {
    Bytes guarded(size + 8, 0xee);
    size_t used = 0;
    ASSERT_EQ(pack_to_buffer(table, sent.get(), 0, guarded.data(), size, &used, 0), kOutputFull);
    ASSERT_LE(used, size);
    ASSERT_EQ(Bytes(guarded.begin() + size, guarded.end()), Bytes(8, 0xee)) << "at " << size;
    ASSERT_EQ(received.unpack(Bytes(whole.begin(), whole.begin() + size), 0), kInputShort)
        << "at " << size;
  }
}

// Whether packing fills in lengths or versions at its end. If packing fails before its end, the
// bytes so far have wrong ones, and can't be unpacked.
bool is_filled_in_afterwards(const RecordTable& table) {
  return std::any_of(table.wire, table.wire + table.wire_steps, [](const Op& op) {
    return op.step == Step::message || op.step == Step::sized ||
           (op.step == Step::record && is_filled_in_afterwards(*op.record));
  });
}

void prints_within_its_buffer(const RecordTable& table) {
  Specimen record(table);
  RandomRecord(1).fill(table, record.get());
  std::string whole(kRoom, '\0');
  size_t length = 0;
  ASSERT_EQ(record.print(whole.data(), whole.size(), &length), kOk);
  const size_t step = length / 500 + 1;
  for (size_t size = 0; size <= length; size += step) {
    std::string guarded(size + 8, '\xee');
    ASSERT_EQ(record.print(guarded.data(), size), kOutputFull) << "at " << size;
    ASSERT_EQ(guarded.substr(size), std::string(8, '\xee')) << "at " << size;
    ASSERT_TRUE(size == 0 || guarded.find('\0') < size) << "the text has no NUL, at " << size;
  }
}

// Packing, unpacking and printing refuse a count above its bound.
void refuses_a_count_above_its_bound(const RecordTable& table) {
  for (const Field& field : std::span(table.fields, table.field_count)) {
    const bool is_counted = field.shape == Shape::counted || field.shape == Shape::optional;
    if (!is_counted || highest(field.count.kind) <= field.capacity) continue;
    SCOPED_TRACE(field.name);
    Specimen sent(table), received(table);
    RandomRecord(1).fill(table, sent.get());
    store_bits(sent.get(), field.count, uint64_t{field.capacity} + 1);

    Bytes bytes(std::min(2 * size_t{table.size} + 1024, kRoom));
    EXPECT_EQ(sent.pack(bytes, 0), kCountTooLarge);
    if (!is_filled_in_afterwards(table)) {
      EXPECT_EQ(received.unpack(bytes, 0), kCountTooLarge);
    }
    EXPECT_EQ(sent.print(), kCountTooLarge);
  }
}

std::string saved(const RecordTable& table, Specimen& record, int32_t mode) {
  std::string xml(kRoom, '\0');
  size_t length = 0;
  EXPECT_EQ(save_to_buffer(table, record.get(), xml.data(), xml.size(), &length, mode), kOk);
  xml.resize(length);
  return xml;
}

// What is saved as XML can be loaded again, with attributes and with elements.
void survives_the_round_trip_as_xml(const RecordTable& table) {
  for (uint32_t round = 0; round < rounds(table); ++round) {
    const int32_t mode = round % 2;
    Specimen sent(table), received(table);
    RandomRecord(round).fill(table, sent.get());
    const std::string xml = saved(table, sent, mode);
    ASSERT_EQ(load_from_buffer(table, received.get(), xml.data(), xml.size(), mode), kOk) << xml;
    ASSERT_EQ(saved(table, received, mode), xml);
  }
}

struct Rule {
  const char* name;
  void (*check)(const RecordTable&);
  bool is_for_configs = false;
};

constexpr Rule kRules[] = {
    {"SurvivesTheRoundTrip", survives_the_round_trip},
    {"StaysWithinItsBuffer", stays_within_its_buffer},
    {"PrintsWithinItsBuffer", prints_within_its_buffer},
    {"RefusesACountAboveItsBound", refuses_a_count_above_its_bound},
    {"SurvivesTheRoundTripAsXml", survives_the_round_trip_as_xml, true},
};

class RuleTest : public testing::Test {
 public:
  RuleTest(Rule rule, std::span<const RecordTable* const> records)
      : rule_(rule), records_(records) {}

  void TestBody() override {
    for (const RecordTable* record : records_) {
      const bool is_config = !record->wire;
      if (is_config != rule_.is_for_configs) continue;
      SCOPED_TRACE(record->name);
      rule_.check(*record);
      if (HasFatalFailure()) return;
    }
  }

 private:
  Rule rule_;
  std::span<const RecordTable* const> records_;
};

}  // namespace

bool test_every_record(const char* file, std::span<const RecordTable* const> records) {
  for (const Rule& rule : kRules) {
    const std::string suite = std::string("EveryRecord/") + file;
    testing::RegisterTest(suite.c_str(), rule.name, nullptr, nullptr, __FILE__, __LINE__,
                          [=]() -> testing::Test* { return new RuleTest(rule, records); });
  }
  return true;
}

}  // namespace ksb
