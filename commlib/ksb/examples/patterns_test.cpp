// The bytes and texts of each pattern, as literals. In a record's initialiser, the first {} is the
// record's base class, which has no data.
#include <gtest/gtest.h>

#include <cstring>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

#include "commlib/ksb/examples/patterns.ksb.h"
#include "commlib/ksb/runtime/buffers.h"
#include "commlib/ksb/runtime/result.h"

namespace {

// Each byte adds two digits and a space, and the last space is cut off again: {1, 3} gives "01
// 03". An empty vector is handled apart, as size() - 1 would wrap round there.
std::string hex(const std::vector<uint8_t>& bytes) {
  std::string text;
  char digits[4];
  for (const uint8_t byte : bytes) {
    std::snprintf(digits, sizeof digits, "%02x ", byte);
    text += digits;
  }
  return text.substr(0, text.empty() ? 0 : text.size() - 1);
}

// The reverse of hex(). It splits at white space, so the digits of each byte must stand apart from
// the next. std::stoi throws on a word that is no number.
std::vector<uint8_t> bytes(const std::string& hex) {
  std::istringstream in(hex);
  std::vector<uint8_t> bytes;
  for (std::string digits; in >> digits;) bytes.push_back(std::stoi(digits, nullptr, 16));
  return bytes;
}

// Returns the packed bytes as "01 03 09". After a failure, the result stands before them: "-7: 01".
template <class Record>
std::string packed(void (*fill)(Record&), uint32_t version = 0) {
  Record record{};
  // The defaults must be set before fill() runs, or they would replace what it stores. A row that
  // fills in nothing therefore shows the defaults.
  record.construct();
  fill(record);
  std::vector<uint8_t> out(200);
  size_t used = 0;
  const int32_t result = record.pack_to_buffer(out.data(), out.size(), &used, version);
  // `used` counts the bytes after a failure, too. Cutting the output to it shows what was written
  // before the failing field, as in "-7: 01 03 09".
  out.resize(used);
  return result ? std::to_string(result) + ": " + hex(out) : hex(out);
}

// The '|' stands where a line would end, so an expected text can be one literal. The result
// becomes a std::string before the local array goes out of scope.
template <class Record>
std::string printed(const Record& record) {
  char text[1000];
  return record.to_string(text, sizeof text, nullptr, 0, '|');
}

// Returns the text of the unpacked record. After a failure, it returns the result and how many
// bytes were read: "-7 after 3".
template <class Record>
std::string unpacked(const std::string& hex) {
  Record record{};
  const std::vector<uint8_t> in = bytes(hex);
  size_t used = 0;
  const int32_t result = record.unpack_from_buffer(in.data(), in.size(), &used);
  if (result) return std::to_string(result) + " after " + std::to_string(used);
  return printed(record);
}

// Callers copy records as plain bytes.
static_assert(std::is_trivially_copyable_v<Package>);

struct Row {
  const char* behaviour;
  std::string got;
  const char* expected;
};

// EXPECT_EQ goes on after a failure, so one run reports each failing row by its behaviour. The
// records of all rows are packed or unpacked before the first comparison.
void check(std::initializer_list<Row> rows) {
  for (const Row& row : rows) EXPECT_EQ(row.got, row.expected) << row.behaviour;
}

TEST(Patterns, PackToTheseBytes) {
  // A text goes out as four bytes of length, its characters and a NUL, and the length counts the
  // NUL: "a" becomes 00 00 00 02 61 00. The array name_ has 5 bytes, so "abcde" keeps four
  // characters and its length is 5.
  check({
      {"an empty text is a length of 1 and a NUL", packed<Texts>([](Texts&) {}),
       "00 00 00 01 00 00 00 00 01 00 00 00 00 01 00"},
      {"a text that fills its array loses its last character",
       packed<Texts>([](Texts& r) { std::memcpy(r.name_, "abcde", 5); }),
       "00 00 00 05 61 62 63 64 00 00 00 00 01 00 00 00 00 01 00"},
      {"one count serves two arrays", packed<SharedCount>([](SharedCount& r) {
         // The count goes out once, as 02. Then 1 and 2 take two bytes each, and 3 and 4 take four
         // bytes each.
         r = {{}, 2, {1, 2}, {3, 4}};
       }),
       "02 00 01 00 02 00 00 00 03 00 00 00 04"},
      {"two counts stand before two arrays", packed<TwoCounts>([](TwoCounts& r) {
         r = {{}, 1, 2, {9}, {1, 2}};
       }),
       "01 02 09 00 01 00 02"},
      {"a count above its bound fails where its array is reached",
       packed<TwoCounts>([](TwoCounts& r) {
         // The second count, 3, is above its bound, but it is checked only when its array is
         // reached. By then both counts and the 9 of the first array are written.
         r = {{}, 1, 3, {9}, {}};
       }),
       "-7: 01 03 09"},
      {"the same with a field between the count and the array",
       packed<CountApart>([](CountApart& r) {
         r = {{}, 4, 5, {}};
       }),
       "-7: 00 04 05"},
      {"a signed count can be negative", packed<CountApart>([](CountApart& r) { r.len_ = -1; }),
       "-6: ff ff 00"},
      {"records of an array follow each other", packed<Points>([](Points& r) {
         r.cnt_ = 2;
         r.points_[0] = {{}, 1, 2};
         r.points_[1] = {{}, 3, 4};
       }),
       "00 02 01 00 02 03 00 04"},
      {"shared fields can stand at the beginning", packed<StampedPoint>([](StampedPoint& r) {
         // The shared fields are direct members of the record, so 1 and 2 need no braces of their
         // own, while the point does.
         r = {{}, 1, 2, {{}, 3, 4}};
       }),
       "00 00 00 01 02 03 00 04"},
      {"shared fields can stand in the middle", packed<PointWithStamp>([](PointWithStamp& r) {
         r = {{}, 3, 1, 2, 4};
       }),
       "03 00 00 00 01 02 00 04"},
      {"texts of an array each have their length", packed<Names>([](Names& r) {
         r.cnt_ = 2;
         std::strcpy(r.names_[0], "a");
         r.names_[1][0] = '\0';
       }),
       "02 00 00 00 02 61 00 00 00 00 01 00"},
      {"a count of 0 leaves an optional record out", packed<MaybePoint>([](MaybePoint& r) {
         // The point holds 1 and 2, but with a count of 0 neither is written, and the 9 follows
         // the count at once.
         r = {{}, 0, {{}, 1, 2}, 9};
       }),
       "00 09"},
      {"a count of 1 packs an optional record", packed<MaybePoint>([](MaybePoint& r) {
         r = {{}, 1, {{}, 1, 2}, 9};
       }),
       "01 01 00 02 09"},
      {"a count of 2 is refused for an optional record",
       packed<MaybePoint>([](MaybePoint& r) { r.has_ = 2; }), "-7: 02"},
      {"a union goes out as its selected member", packed<Drawn>([](Drawn& r) {
         // select_shape() sets the selector and returns the union, so the bytes begin with 03. The
         // 00 after it is time_, which stands between the selector and the union.
         r.select_shape(3).point_ = {{}, 1, 2};
       }),
       "03 00 01 00 02"},
      {"a union's member may be a number",
       packed<Drawn>([](Drawn& r) { r.select_shape(6).radius_ = 7; }), "06 00 00 00 00 07"},
      {"a union's member may be bytes",
       packed<Drawn>([](Drawn& r) { r.select_shape(7).raw_[1] = 8; }), "07 00 00 08"},
      {"a union's member may be a text, which has its default",
       packed<Drawn>([](Drawn& r) { r.select_shape(8); }), "08 00 00 00 00 02 3f 00"},
      {"a selector without a member packs nothing", packed<Drawn>([](Drawn& r) { r.type_ = 1; }),
       "01 00"},
      {"a member for 'any' is packed whatever the selector is",
       packed<Piece>([](Piece& r) { r.select_body(77).piece_.x_ = 1; }), "4d 01 00 00"},
  });
}

TEST(Patterns, FillInVersionsAndSizes) {
  const auto grown = [](Grown& r) { r = {{}, 1, 2, 3}; };
  // The version and the size of 99 must not reach the output, since packing fills in both. The
  // head is assigned first: its last value, 0, is the selector, and would undo select_shape(6) if
  // it came later.
  const auto package = [](Package& r) {
    r.head_ = {{}, 99, 99, 0};
    r.select_shape(6).radius_ = 1;
    r.grown_ = {{}, 1, 2, 3};
  };
  // Grown packs its middle number, of two bytes, only from version 2 on. The size of a Package
  // counts the whole message with its head: 2 + 2 + 1 + 4 + 4 = 13, or 0d, and 11, or 0b, in
  // version 1.
  check({
      {"version 0 is the current one", packed<Grown>(grown), "01 00 02 03"},
      {"an older version leaves out what came later", packed<Grown>(grown, 1), "01 03"},
      {"a later one is the current one", packed<Grown>(grown, 9), "01 00 02 03"},
      {"a message tells its version and its size", packed<Package>(package),
       "00 02 00 0d 06 00 00 00 01 01 00 02 03"},
      {"a message tells an older version, too", packed<Package>(package, 1),
       "00 01 00 0b 06 00 00 00 01 01 03"},
      {"a message's version may stand behind other fields", packed<LateVersion>([](LateVersion& r) {
         r = {{}, 5, 99};
       }),
       "00 00 00 05 00 01"},
      {"a head that is a message gets the version of its package",
       packed<CheckedPackage>([](CheckedPackage& r) { r.head_.version_ = 9; }),
       "00 00 02 00 09 00 00 00 00"},
      {"a size counts the part behind it", packed<Measured>([](Measured& r) {
         // The 500 is replaced by the size of name_ alone: one byte of count, four of length and
         // one NUL make 6. The 9 behind it is not counted.
         r.len_ = 500;
         r.name_.cnt_ = 1;
         r.end_ = 9;
       }),
       "00 06 01 00 00 00 01 00 09"},
      {"a size counts a part of fixed width, also inside another record",
       packed<HoldsMeasured>([](HoldsMeasured& r) { r.inner_.len_ = 500; }),
       "00 05 00 00 00 00 00"},
      {"a size in the head counts the body only",
       packed<MeasuredBody>([](MeasuredBody& r) { r.select_body(2).point_.x_ = 1; }),
       "02 00 00 00 03 01 00 00"},
      {"a body without a member has the size 0", packed<MeasuredBody>([](MeasuredBody& r) {
         // The selector 1 names no member, so nothing follows the head, and the 77 is replaced by
         // 0.
         r.head_ = {{}, 1, 77};
       }),
       "01 00 00 00 00"},
  });
}

// The number after "after" shows when a rule is checked. A text's length is judged before its
// characters are read, so one count byte and four length bytes give 5; a wrong NUL shows only once
// the characters are consumed. A message's version and size are checked before its first field is
// consumed, hence "after 0", or 1 if a byte stands before the message.
TEST(Patterns, UnpackOrSayWhyNot) {
  // Version 0 means the current one when packing, but is refused in the input. An announced size
  // is refused if it exceeds the bytes that are left, such as 3 with two left. One that is too
  // small is accepted: with a size of 0, name_ is still read.
  check({
      {"a text", unpacked<Names>("01 00 00 00 02 61 00"), "[cnt_]: 0x01|[names_][0]: a|"},
      {"a text's length beyond the input", unpacked<Names>("01 00 00 00 09 61 00"), "-2 after 5"},
      {"a text longer than its array", unpacked<Names>("01 00 00 00 05 61 61 61 61 00"),
       "-3 after 5"},
      {"a text without a length", unpacked<Names>("01 00 00 00 00"), "-4 after 5"},
      {"a text without its NUL", unpacked<Names>("01 00 00 00 02 61 61"), "-5 after 7"},
      {"a text with a NUL inside", unpacked<Names>("01 00 00 00 03 61 00 00"), "-5 after 8"},
      {"a count above its bound", unpacked<CountApart>("00 04 05 01 01 01 01"), "-7 after 3"},
      {"a union's member by the selector that was just read", unpacked<Drawn>("06 01 00 00 00 09"),
       "[type_]: 0x06|[time_]: 0x01|[shape_]|    [radius_]: 9|"},
      {"a message", unpacked<Package>("00 01 00 07 01 04 05"),
       "[head_]|    [version_]: 1|    [len_]: 7|    [cmd_]: 0x01|[shape_]|"
       "[grown_]|    [a_]: 0x04|    [b_]: 0|    [c_]: 0x05|"},
      {"a message too short for its size", unpacked<Package>("00 01 00"), "-2 after 0"},
      {"a message larger than the input", unpacked<Package>("00 01 00 08 01 04 05"), "-2 after 0"},
      {"a message of a later version", unpacked<Package>("00 03 00 07 01 04 05"), "-20 after 0"},
      {"a message of version 0", unpacked<Package>("00 00 00 07 01 04 05"), "-20 after 0"},
      {"a message inside a record checks itself", unpacked<HoldsMessage>("07 00 00 00 05 00 02"),
       "-20 after 1"},
      {"a head alone knows version 1", unpacked<CheckedHead>("00 00 02 00 05"), "-20 after 0"},
      {"its package knows version 2", unpacked<CheckedPackage>("00 00 02 00 09 01 00 02 03"),
       "[head_]|    [proto_]: 0x00|    [version_]: 2|    [len_]: 9|"
       "[grown_]|    [a_]: 0x01|    [b_]: 2|    [c_]: 0x03|"},
      {"a part announced longer than the input", unpacked<Measured>("00 03 00 00"), "-2 after 2"},
      {"a fixed part announced longer than the input",
       unpacked<HoldsMeasured>("00 09 00 00 00 00 00"), "-2 after 2"},
      {"a part announced shorter than it is", unpacked<Measured>("00 00 00 09"),
       "[len_]: 0|[name_]|    [cnt_]: 0x00|[end_]: 0x09|"},
  });
}

// Kinds print differently: a signed byte is widened with its sign before it is printed in hex, so
// -128 becomes 0xffffff80, while wider numbers print in decimal. The fields plain_ and plains_
// show that bytes can print in decimal, too.
TEST(Patterns, PrintEachFieldOnALine) {
  Formats formats{{},        10, -128,      65535,       -2,     UINT64_MAX,
                  INT64_MIN, 10, {10, 255}, {127, -128}, {-1, 2}};
  EXPECT_EQ(printed(formats),
            "[u8_]: 0x0a|[i8_]: 0xffffff80|[u16_]: 65535|[i16_]: -2|"
            "[u64_]: 18446744073709551615|[i64_]: -9223372036854775808|[plain_]: 10|"
            "[plains_][0 : 1]: 10 255|[signed_][0 : 1]: 0x7f 0xffffff80|[numbers_][0 : 1]: -1 2|");

  auto points = std::make_unique<Points>();
  points->cnt_ = 1;
  EXPECT_EQ(printed(*points), "[cnt_]: 1|[points_][0]|    [x_]: 0x00|    [y_]: 0|");
  // The brackets hold the first and the last index in use, so an array with a count of 0 prints [0
  // : -1] and no values.
  EXPECT_EQ(printed(CountApart{}), "[len_]: 0|[key_]: 0x00|[data_][0 : -1]:|");
  EXPECT_EQ(printed(MaybePoint{{}, 1, {}, 0}),
            "[has_]: 0x01|[point_]|    [x_]: 0x00|    [y_]: 0|[end_]: 0x00|");
}

// Nobody may read beyond the array of a text that lacks its NUL.
TEST(Patterns, KeepTheirTextsWithinTheirArrays) {
  // No NUL is left in name_, so printing has to stop at the array's end, after five characters.
  Texts texts{};
  std::memset(texts.name_, 'x', sizeof texts.name_);
  EXPECT_EQ(printed(texts), "[name_]: xxxxx|[tags_][0]: |[tags_][1]: |");

  // The length 5 fits the array, but the fifth byte is 65 and not a NUL. Unpacking reports this
  // and still leaves a NUL in the last place, so the array holds "abcd".
  const std::vector<uint8_t> unended = bytes("00 00 00 05 61 62 63 64 65");
  EXPECT_EQ(texts.unpack_from_buffer(unended.data(), unended.size(), nullptr),
            ksb::kTextUnterminated);
  EXPECT_STREQ(texts.name_, "abcd");
}

TEST(Patterns, PrintAsMuchAsFits) {
  const MaybePoint point{{}, 1, {}, 0};
  const std::string whole = printed(point);
  // The text needs one byte more than its characters, for the NUL. Only the last size of the loop
  // is enough; a size of whole.size() still gives kOutputFull.
  for (size_t size = 1; size <= whole.size() + 1; ++size) {
    std::vector<char> text(size);
    size_t used = 0;
    const int32_t result = point.visualize_to_buffer(text.data(), size, &used, 0, '|');
    EXPECT_EQ(result, size > whole.size() ? ksb::kOk : ksb::kOutputFull) << size;
    // to_string() returns text and no result code, so a cut text is recognised only by being a
    // beginning of the whole one.
    const std::string cut = point.to_string(text.data(), size, &used, 0, '|');
    EXPECT_EQ(cut, whole.substr(0, cut.size())) << size;
  }
  // Without a buffer, to_string() returns an empty text rather than null, so callers can print it
  // directly.
  EXPECT_STREQ(point.to_string(nullptr, 10), "");
  EXPECT_EQ(point.visualize_to_buffer(nullptr, 10, nullptr), ksb::kNoBuffer);
}

TEST(Patterns, ConstructTheirDefaults) {
  Defaults record;
  // The bytes of 0xee make sure that each value printed below comes from construct() and not from
  // memory that happened to be zero.
  std::memset(static_cast<void*>(&record), 0xee, sizeof record);
  EXPECT_EQ(record.construct(), 0);
  // Only elements in use are printed. Raising the count after construct() shows that both elements
  // of items_ already have their defaults.
  record.cnt_ = 2;
  EXPECT_EQ(printed(record),
            "[info_]: {}|[flag_]: 0xffffffff|[plat_]: 16|"
            "[item_][0]|    [first_]: 0x01|    [rest_]: 0x00|"
            "[item_][1]|    [first_]: 0x01|    [rest_]: 0x00|[cnt_]: 0x02|"
            "[items_][0]|    [first_]: 0x01|    [rest_]: 0x00|"
            "[items_][1]|    [first_]: 0x01|    [rest_]: 0x00|");

  Drawn drawn;  // its selector's default, 0, names a member
  // The member that the default selector names must be constructed along with the record.
  // Otherwise name_ would still begin with 0xee and not be empty.
  std::memset(static_cast<void*>(&drawn), 0xee, sizeof drawn);
  drawn.construct();
  EXPECT_STREQ(drawn.shape_.nothing_.name_, "");
}

TEST(Patterns, RefuseToWorkOnNothing) {
  Point point{};
  // The 7 is a mark: a call that is refused for want of a buffer must leave `used` as it was.
  size_t used = 7;
  EXPECT_EQ(point.pack_to_buffer(nullptr, 10, &used), ksb::kNoBuffer);
  EXPECT_EQ(point.unpack_from_buffer(nullptr, 10, &used), ksb::kNoBuffer);
  EXPECT_EQ(used, 7u);
  KsbWriteBuf out;
  EXPECT_EQ(ksb::pack(Point::ksb_table, nullptr, 0, out, 0), ksb::kNullPointer);
}

TEST(Patterns, RefuseAMessageThatItsLengthFieldCannotHold) {
  auto package = std::make_unique<LongPackage>();
  package->construct();
  // 70000 bytes hold either message, so the kOutputFull below comes from the length field and not
  // from the buffer. A count of 65530 makes 65536 bytes, one more than 16 bits can tell.
  std::vector<uint8_t> out(70000);
  package->count_ = 65529;  // 65535 bytes with the two numbers before them
  EXPECT_EQ(package->pack_to_buffer(out.data(), out.size(), nullptr), 0);
  package->count_ = 65530;
  EXPECT_EQ(package->pack_to_buffer(out.data(), out.size(), nullptr), ksb::kOutputFull);
}

}  // namespace
