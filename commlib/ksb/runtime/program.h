// The steps that ksbc makes of a record's fields, so that packing need not look at each of them.
//
// A record in memory has no gaps, and its bytes on the wire stand in the same order. Neighbouring
// numbers, those of nested records included, are therefore one run: room for it is checked once,
// and only the order of the bytes within each number changes.
#pragma once

#include <cstdint>

#include "commlib/ksb/runtime/table.h"

namespace ksb {

// A piece of a run: numbers of one width, or a block of bytes that goes out whole or not at all.
struct Stretch {
  uint32_t width;  // of a number: 1, 2, 4 or 8; 0 for a block
  uint32_t bytes;
};

// In each step, `offset` says where in the record the part lies that it handles.
enum class Step : uint8_t {
  // On the wire.
  run,      // `size` bytes of fixed width, cut into `count` stretches
  text,     // of capacity `size`
  bytes,    // an array of bytes
  rows,     // an array whose elements are runs of `size` bytes, cut into `count` stretches
  each,     // an array of texts (`record` is null) or records, `size` bytes each in memory
  record,   // a record with steps of its own
  choose,   // the member of the union `record` that the number at `by` selects
  since,    // the next `count` steps, which fill `size` bytes, are there from `version` on
  sized,    // the next `count` steps; their length stands `size` bytes before them
  message,  // all steps that follow: the version, `size` bytes wide, stands at `offset` on the
            // wire, the length, `bound` bytes wide, at `by`; a width of 0 means there is none

  // Constructing; `record` serves here, too.
  clear,       // `size` bytes
  set_number,  // of `size` bytes to `value`
  set_text,
  empty_texts,  // `bound` texts of capacity `size`
  build_each,   // `bound` records of `size` bytes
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
