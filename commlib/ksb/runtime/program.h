// The steps that ksbc makes of a record's fields, so that packing needn't look at every field.
//
// A record in memory has no gaps, and its bytes on the wire stand in the same order. Neighbouring
// numbers, also those of nested records, are therefore one run: the room for a run is checked once,
// and only the order of the bytes within each number changes.
#pragma once

#include <cstdint>

#include "commlib/ksb/runtime/table.h"

namespace ksb {

// A piece of a run: numbers of one width, or a block of bytes that is packed whole or not at all.
struct Stretch {
  uint32_t width;  // of a number: 1, 2, 4 or 8; 0 for a block
  uint32_t bytes;
};

// What an Op does. Its `offset` is the place in the record of the part that it handles, unless the
// step says something else. name_of() in ksbc's table_writer.cpp lists the steps in the same order.
enum class Step : uint8_t {
  // Packing and unpacking.
  run,      // `size` bytes of fixed width, cut into `count` stretches
  text,     // a text of capacity `size`
  bytes,    // an array of bytes
  rows,     // an array whose elements are runs of `size` bytes, cut into `count` stretches
  each,     // an array of texts (`record` is null) or records, `size` bytes each in memory
  record,   // a record with steps of its own
  choose,   // the member of the union `record` that the number at `by` selects
  since,    // the next `count` steps are there from `version` on. They fill `size` bytes in memory.
  sized,    // the next `count` steps make a part. Its length stands `size` bytes before the part on
            // the wire, and at `by` in the record.
  message,  // the steps that follow make a message. Its version is `size` bytes wide and stands at
            // `offset` on the wire, counted from the message's start. Its length is `bound` bytes
            // wide and stands at `by`. A width of 0 means that the message doesn't have the field.
            // `version` is the message's current version.

  // Constructing, which also uses `record`.
  clear,        // sets `size` bytes to 0
  set_number,   // sets a number of `size` bytes to `value`
  set_text,     // copies `text`
  empty_texts,  // makes `bound` texts of capacity `size` empty
  build_each,   // constructs `bound` records of `size` bytes
};

struct Op {
  Step step;
  Kind kind = Kind::u8;  // of the number at `by`
  bool counted = false;  // the number at `by` says how many elements are in use; else all `bound`
  uint8_t version = 0;
  uint16_t count = 0;
  uint32_t offset = 0;
  uint32_t size = 0;
  uint32_t bound = 1;
  uint32_t by = 0;
  union {
    const RecordTable* record = nullptr;
    const Stretch* stretches;
    const char* text;
    uint64_t value;
  };
};

}  // namespace ksb
