// The constant table that ksbc writes for each record: what a record is made of.
//
// Printing, XML and the tests walk `fields`; packing, unpacking and constructing run the short
// programs that the compiler has made of them (see program.h).
#pragma once

#include <cstdint>

namespace ksb {

struct Op;
struct RecordTable;

// Mind the order of Kind and Shape. `kind < Kind::text` means a number, and access.h works out a
// number's width and sign from its place. ksbc's lists of names have the same order: name_of() in
// table_writer.cpp, number_type() in header_writer.cpp. `one_of` is a union.
enum class Kind : uint8_t { u8, u16, u32, u64, i8, i16, i32, i64, text, record, one_of };

enum class Shape : uint8_t {
  single,
  fixed,     // an array whose elements are all in use
  counted,   // an array of which `count` says how many are in use
  optional,  // a record that is there when `count` is 1, and not when it is 0
};

// Where in its record a field finds the number that it depends on: its count or its selector.
struct NumberAt {
  uint32_t offset;
  Kind kind;
};

// What only configuration needs to know of a field.
struct ConfigField {
  const char* note;        // its description, or null
  bool tells_default;      // whether the file says "NAME's default value: ..."
  int64_t number;          // the default of a number (a u64 keeps its bits)
  const char* text;        // the default of a text; null for every other field
  const char* bound;       // an array's bound as the XML file names it: "16" or "MAX_ROUTE_NUM"
  const char* count_name;  // an array's count field
  uint32_t counts_up_to;   // for a count field: the bound of its first array; else 0
};

struct Field {
  const char* name;
  Kind kind;
  Shape shape;
  bool prints_hex;            // "0x%02x" instead of decimal
  uint32_t offset;            // of the field, or of its first element, from the record's start
  uint32_t size;              // of one element; a text's includes its NUL
  uint32_t capacity;          // elements of an array; else 1
  NumberAt count;             // counted and optional
  NumberAt selector;          // one_of
  const RecordTable* record;  // record and one_of
  const ConfigField* config;  // fields of `config` records; else null
};

// A union's member, and the selectors that choose it: from `first` to `last`.
struct Case {
  uint64_t first;
  uint64_t last;
  uint16_t field;  // the member's index in the union's `fields`
};

struct RecordTable {
  const char* name;
  uint32_t size;     // in memory
  uint16_t version;  // the current one
  const Field* fields;
  uint16_t field_count;
  const Case* cases;  // of a union, sorted by their selectors; null for a record
  uint16_t case_count;
  // For a record: its steps. For a union: one step for each field.
  const Op* wire;  // packs and unpacks; null for a `config` record
  uint16_t wire_steps;
  const Op* construct;
  uint16_t construct_steps;
};

}  // namespace ksb
