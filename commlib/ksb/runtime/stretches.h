// Copies runs of numbers between a record and the wire. Only the order of the bytes within each
// number changes.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/ksb/runtime/program.h"

namespace ksb {

template <class Number>
inline void copy_numbers(uint8_t* to, const uint8_t* from, uint32_t bytes) {
  for (uint32_t i = 0; i < bytes; i += sizeof(Number)) {
    store_big_endian(to + i, load<Number>(from + i));
  }
}

inline void copy_stretch(uint8_t* to, const uint8_t* from, Stretch stretch) {
  switch (stretch.width) {
    case 1:
      if (stretch.bytes != 1) break;
      *to = *from;  // a single flag is common, and needs no call of memcpy()
      return;
    case 2:
      return copy_numbers<uint16_t>(to, from, stretch.bytes);
    case 4:
      return copy_numbers<uint32_t>(to, from, stretch.bytes);
    case 8:
      return copy_numbers<uint64_t>(to, from, stretch.bytes);
    default:
      break;
  }
  std::memcpy(to, from, stretch.bytes);
}

inline void copy_run(uint8_t* to, const uint8_t* from, const Stretch* stretches, uint32_t count) {
  for (const Stretch* stretch = stretches; stretch != stretches + count; ++stretch) {
    copy_stretch(to, from, *stretch);
    to += stretch->bytes;
    from += stretch->bytes;
  }
}

// Copies `count` runs of the step's layout, or as many whole numbers and blocks of them as fit into
// `room`. Returns how many bytes it copied.
size_t copy_runs(uint8_t* to, const uint8_t* from, size_t room, const Op& step, size_t count);

}  // namespace ksb
