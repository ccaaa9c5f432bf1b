#include "commlib/ksb/testing/plain_bytes.h"

#include <cstring>
#include <span>

#include "commlib/ksb/runtime/access.h"

namespace ksb {
namespace {

using Bytes = std::vector<uint8_t>;

void add_number(uint64_t value, uint32_t width, Bytes& bytes) {
  while (width-- > 0) bytes.push_back(static_cast<uint8_t>(value >> (8 * width)));
}

void add_record(const RecordTable& table, const char* record, Bytes& bytes);

void add_element(const Field& field, const char* element, Bytes& bytes) {
  if (field.kind == Kind::record) {
    add_record(*field.record, element, bytes);
  } else if (field.kind == Kind::text) {
    const auto length = static_cast<uint32_t>(std::strlen(element) + 1);
    add_number(length, 4, bytes);
    bytes.insert(bytes.end(), element, element + length);
  } else {
    add_number(load_bits(element, {0, field.kind}), field.size, bytes);
  }
}

void add_elements(const Field& field, const char* elements, uint64_t count, Bytes& bytes) {
  for (uint64_t i = 0; i < count; ++i) add_element(field, elements + i * field.size, bytes);
}

// The member that the selector names, or null.
const Field* member(const RecordTable& one_of, uint64_t selector) {
  for (const Case& each : std::span(one_of.cases, one_of.case_count)) {
    if (each.first <= selector && selector <= each.last) return &one_of.fields[each.field];
  }
  return nullptr;
}

void add_record(const RecordTable& table, const char* record, Bytes& bytes) {
  for (const Field& field : std::span(table.fields, table.field_count)) {
    const char* place = record + field.offset;
    if (field.kind == Kind::one_of) {
      const Field* chosen = member(*field.record, load_bits(record, field.selector));
      if (chosen) add_elements(*chosen, place, chosen->capacity, bytes);
    } else {
      const bool is_counted = field.shape == Shape::counted || field.shape == Shape::optional;
      add_elements(field, place, is_counted ? load_bits(record, field.count) : field.capacity,
                   bytes);
    }
  }
}

}  // namespace

std::vector<uint8_t> plain_bytes(const RecordTable& table, const char* record) {
  Bytes bytes;
  add_record(table, record, bytes);
  return bytes;
}

}  // namespace ksb
