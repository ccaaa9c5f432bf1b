// How the engine looks into a record: numbers by their kind, counts, and a union's member.
#pragma once

#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/ksb/runtime/program.h"
#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/runtime/table.h"

namespace ksb {

// A number's width in bytes, and whether the number has a sign. Both follow from the order of Kind.
constexpr uint32_t width(Kind number) { return 1u << static_cast<uint32_t>(number) % 4; }
constexpr bool is_signed(Kind number) { return number >= Kind::i8; }

// Returns the number's bits, widened with zeros: a negative number looks like a large one.
inline uint64_t load_bits(const char* record, NumberAt at) {
  const char* number = record + at.offset;
  switch (width(at.kind)) {
    case 1:
      return load<uint8_t>(number);
    case 2:
      return load<uint16_t>(number);
    case 4:
      return load<uint32_t>(number);
    default:
      return load<uint64_t>(number);
  }
}

// Calls use(0) with a 0 of the C++ type that the kind stands for.
template <class Use>
auto with_type(Kind kind, Use use) {
  switch (kind) {
    case Kind::u8:
      return use(uint8_t{});
    case Kind::u16:
      return use(uint16_t{});
    case Kind::u32:
      return use(uint32_t{});
    case Kind::i8:
      return use(int8_t{});
    case Kind::i16:
      return use(int16_t{});
    case Kind::i32:
      return use(int32_t{});
    case Kind::i64:
      return use(int64_t{});
    default:
      return use(uint64_t{});
  }
}

// Stores the number's lowest bits.
inline void store_bits(char* record, NumberAt at, uint64_t bits) {
  with_type(at.kind,
            [=](auto zero) { store(record + at.offset, static_cast<decltype(zero)>(bits)); });
}

inline bool is_negative(uint64_t bits, Kind kind) {
  return is_signed(kind) && bits >> (8 * width(kind) - 1);
}

// Reads how many elements of an array are in use. Returns 0, or what is wrong with the count. A
// negative count looks like a number above the bound: ksbc refuses a bound that is too high for
// this.
inline int32_t load_count(const char* record, NumberAt at, uint32_t bound, uint32_t* count) {
  const uint64_t bits = load_bits(record, at);
  if (bits > bound) return is_negative(bits, at.kind) ? kCountNegative : kCountTooLarge;
  *count = static_cast<uint32_t>(bits);
  return kOk;
}

// Reads the count for the array of a step. An array without a count is in use as a whole.
inline int32_t load_count(const char* record, const Op& step, uint32_t* count) {
  *count = step.bound;
  return step.counted ? load_count(record, {step.by, step.kind}, step.bound, count) : kOk;
}

// Returns the member that the selector names, or null.
inline const Case* find_case(const RecordTable& one_of, uint64_t selector) {
  const Case* first = one_of.cases;
  const Case* last = first + one_of.case_count;
  while (first != last) {
    const Case* middle = first + (last - first) / 2;
    if (selector < middle->first) {
      last = middle;
    } else if (selector > middle->last) {
      first = middle + 1;
    } else {
      return middle;
    }
  }
  return nullptr;
}

inline uint32_t effective_version(const RecordTable& table, uint32_t version) {
  return version == 0 || version > table.version ? table.version : version;
}

}  // namespace ksb
