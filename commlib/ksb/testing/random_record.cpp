#include "commlib/ksb/testing/random_record.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "commlib/ksb/runtime/access.h"

namespace ksb {

uint64_t highest(Kind kind) { return UINT64_MAX >> (64 - 8 * width(kind)) >> is_signed(kind); }

void RandomRecord::fill(const RecordTable& table, char* record) {
  // Counts and selectors are numbers, too, often in a head. So all numbers are filled first; then
  // the counts and selectors get values that are legal.
  const auto fields = std::span(table.fields, table.field_count);
  for (const Field& field : fields) {
    if (field.shape != Shape::single && field.shape != Shape::fixed) continue;
    for (uint32_t i = 0; i < field.capacity; ++i) {
      fill_element(field, record + field.offset + size_t{i} * field.size);
    }
  }
  for (const Field& field : fields) {
    if (field.kind == Kind::one_of) choose_member(field, record);
    if (field.shape != Shape::counted && field.shape != Shape::optional) continue;
    const uint32_t count = choose_count(fields, field, record);
    for (uint32_t i = 0; i < count; ++i) {
      fill_element(field, record + field.offset + size_t{i} * field.size);
    }
  }
}

void RandomRecord::fill_element(const Field& field, char* element) {
  if (field.kind == Kind::record) return fill(*field.record, element);
  if (field.kind == Kind::one_of) return;
  if (field.kind < Kind::text) {
    const uint64_t half = random_();
    return store_bits(element, {0, field.kind}, half << 32 | half);
  }
  if (field.config) return fill_xml_text(field, element);
  const uint32_t length = up_to(std::min(field.size - 1, 20u));
  std::generate_n(element, length, [&] { return static_cast<char>(1 + up_to(254)); });
  element[length] = '\0';
}

// XML keeps no blanks around a text, and an empty one reads as its default.
void RandomRecord::fill_xml_text(const Field& field, char* element) {
  constexpr std::string_view kLetters = "a<b>&'\"\xe4";
  const uint32_t length = 1 + up_to(std::min(field.size - 2, 20u));
  std::generate_n(element, length, [&] { return kLetters[up_to(kLetters.size() - 1)]; });
  element[length] = '\0';
}

// Chooses 3 elements at most. Several arrays can share a count: each of them must choose the same
// number, and have room for it.
uint32_t RandomRecord::choose_count(std::span<const Field> fields, const Field& field,
                                    char* record) {
  uint32_t most = 3;
  for (const Field& other : fields) {
    const bool is_counted = other.shape == Shape::counted || other.shape == Shape::optional;
    if (is_counted && other.count.offset == field.count.offset)
      most = std::min(most, other.capacity);
  }
  const uint32_t count = (seed_ + field.count.offset) % (most + 1);
  store_bits(record, field.count, count);
  return count;
}

// Each seed selects the next member of the union. After the last member comes a random selector,
// which mostly names none.
void RandomRecord::choose_member(const Field& field, char* record) {
  const RecordTable& one_of = *field.record;
  const uint32_t turn = seed_ % (one_of.case_count + 1);
  uint64_t selector = random_();
  if (turn < one_of.case_count) {
    const Case& chosen = one_of.cases[turn];
    selector = chosen.first + up_to(std::min<uint64_t>(chosen.last - chosen.first, 1000));
  }
  store_bits(record, field.selector, selector);
  const Case* selected = find_case(one_of, load_bits(record, field.selector));
  if (!selected) return;
  const Field& member = one_of.fields[selected->field];
  for (uint32_t i = 0; i < member.capacity; ++i) {
    fill_element(member, record + field.offset + size_t{i} * member.size);
  }
}

}  // namespace ksb
